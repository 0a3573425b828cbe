import { useSegments } from 'expo-router'
import { StyleSheet, Text, View } from 'react-native'
import { AppBar } from '../controls/frame/AppBar'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { useLang } from '../languages/language'
import { type StringKey, t } from '../languages/strings'
import { Buddy } from '../mascot/Buddy'
import { useTheme } from '../theme/useTheme'
import { TABS } from './RootStack'

const COPY = { en: 'This place is not ready yet.', ru: 'Этот раздел ещё не готов.' }

/** Stands in a place whose own screen does not exist yet. */
export function NotYetScreen({ name }: { name: StringKey | { en: string; ru: string } }) {
  const theme = useTheme()
  const lang = useLang()
  const isTab = useSegments()[0] === TABS
  const title = typeof name === 'string' ? t(name, lang) : name[lang]
  return (
    <View style={[styles.page, { backgroundColor: theme.bg }]}>
      <AppBar title={title} onBack={isTab ? undefined : leaveScreen} />
      <View style={styles.middle}>
        <View aria-hidden importantForAccessibility="no-hide-descendants">
          <Buddy size={72} halo={false} blink={false} motion="still" />
        </View>
        <Text style={[styles.text, { color: theme.ink2, fontFamily: theme.type.family.sans }]}>
          {COPY[lang]}
        </Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  // A little above the middle, where the eye looks for it.
  middle: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 28,
    paddingHorizontal: 32,
    paddingBottom: 96,
  },
  text: { fontSize: 15, lineHeight: 22, textAlign: 'center' },
})
