import { StyleSheet, View } from 'react-native'
import { FixedText } from '../controls/FixedText'
import { useTheme } from '../theme/useTheme'
import { Buddy } from './Buddy'
import type { BuddyMood } from './mood'
import type { BuddyState } from './states'

interface BuddyTabProps {
  state?: BuddyState
  mood?: BuddyMood
}

/** The face of the mascot's button in the dock. */
export function BuddyTab({ state = 'idle', mood = 'happy' }: BuddyTabProps) {
  const theme = useTheme()
  return (
    <View style={styles.column}>
      <View style={styles.figure}>
        <Buddy state={state} mood={mood} size={44} halo={false} />
      </View>
      <FixedText
        style={[styles.name, { color: theme.accentText, fontFamily: theme.type.weight.monoRegular }]}
      >
        BOKO
      </FixedText>
    </View>
  )
}

const styles = StyleSheet.create({
  column: { alignItems: 'center', justifyContent: 'center', gap: 3 },
  figure: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  name: { alignSelf: 'stretch', textAlign: 'center', fontSize: 10, lineHeight: 13, letterSpacing: 0.6 },
})
