/*
 * Tells the person in their language that the address leads nowhere, and offers one button home.
 */
import { useRouter } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Screen } from '../controls/frame/Screen'
import { Heading, Hint } from '../controls/Txt'
import { defineCopy } from '../languages/defineCopy'

const useCopy = defineCopy({
  en: {
    title: 'Nothing here',
    note: 'This link is old or points to the wrong place.',
    home: 'Go home',
  },
  ru: {
    title: 'Здесь ничего нет',
    note: 'Ссылка устарела или ведёт не туда.',
    home: 'На главную',
  },
})

/** Shown for a path that no screen serves. */
export function NotFoundScreen() {
  const copy = useCopy()
  // The button replaces this entry instead of pushing, so going back from home does not return to
  // the dead address.
  const router = useRouter()
  return (
    <Screen>
      <View style={styles.page}>
        <Heading font="bold" size={22}>
          {copy.title}
        </Heading>
        <Hint size={14} color="ink3">
          {copy.note}
        </Hint>
        <Button variant="primary" label={copy.home} onPress={() => router.replace('/')} />
      </View>
    </Screen>
  )
}

/**
 * The page fills the screen, which lets the text and the button stand in its vertical middle.
 */
const styles = StyleSheet.create({
  page: { flex: 1, justifyContent: 'center', padding: 24, gap: 12 },
})
