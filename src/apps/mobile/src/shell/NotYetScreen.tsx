/*
 * Fills a place with its title, a motionless buddy and a short note, framed as a tab or as a plain
 * screen according to where it is opened.
 */
import { useSegments } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { Screen } from '../controls/frame/Screen'
import { Hint } from '../controls/Txt'
import { defineCopy } from '../languages/defineCopy'
import { useLang } from '../languages/language'
import { type StringKey, t } from '../languages/strings'
import { Buddy } from '../mascot/Buddy'
import { TABS } from './RootStack'

const useCopy = defineCopy({
  en: { note: 'This place is not ready yet.' },
  ru: { note: 'Этот раздел ещё не готов.' },
})

/** Stands in a place whose own screen does not exist yet. */
export function NotYetScreen({ name }: { name: StringKey | { en: string; ru: string } }) {
  const copy = useCopy()
  const lang = useLang()
  // Segments keep the name of the route group, which the path leaves out, so the first one tells
  // whether the tabs hold this screen.
  const isTab = useSegments()[0] === TABS
  // A string is a key into the shared texts; an object brings its own wording for both languages.
  const title = typeof name === 'string' ? t(name, lang) : name[lang]
  return (
    <Screen kind={isTab ? 'tab' : 'screen'} title={title}>
      <View style={styles.middle}>
        <View aria-hidden importantForAccessibility="no-hide-descendants">
          <Buddy size={72} halo={false} blink={false} motion="still" />
        </View>
        <Hint size={15} line={22} align="center">
          {copy.note}
        </Hint>
      </View>
    </Screen>
  )
}

/**
 * The bottom padding of 96 raises the centred content by 48.
 */
const styles = StyleSheet.create({
  // A little above the middle, where the eye looks for it.
  middle: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 28,
    paddingHorizontal: 32,
    paddingBottom: 96,
  },
})
