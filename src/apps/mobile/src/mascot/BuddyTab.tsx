/*
 * Stacks the mascot's figure over its name, with no state of its own: without props it is idle and
 * happy. The figure of 44 stands centred in a box of 48, which leaves 2 on each side, and its halo
 * is switched off.
 */
import { StyleSheet, View } from 'react-native'
import { Txt } from '../controls/Txt'
import { Buddy } from './Buddy'
import type { BuddyMood } from './mood'
import type { BuddyState } from './states'

interface BuddyTabProps {
  state?: BuddyState
  mood?: BuddyMood
}

/** The face of the mascot's button in the dock. */
export function BuddyTab({ state = 'idle', mood = 'happy' }: BuddyTabProps) {
  return (
    <View style={styles.column}>
      <View style={styles.figure}>
        <Buddy state={state} mood={mood} size={44} halo={false} />
      </View>
      <Txt fixed font="monoRegular" size={10} line={13} color="accentText" align="center" style={styles.name}>
        BOKO
      </Txt>
    </View>
  )
}

const styles = StyleSheet.create({
  column: { alignItems: 'center', justifyContent: 'center', gap: 3 },
  figure: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  name: { alignSelf: 'stretch', letterSpacing: 0.6 },
})
