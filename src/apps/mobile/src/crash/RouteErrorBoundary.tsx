import { type ErrorBoundaryProps, usePathname } from 'expo-router'
import { use } from 'react'
import { Platform, Pressable, ScrollView, StyleSheet, Text } from 'react-native'
import { useLang } from '../languages/language'
import { themeOf } from '../theme/buildTheme'
import { ThemeContext } from '../theme/useTheme'

const COPY = {
  en: { title: 'This page has stopped', retry: 'Try again' },
  ru: { title: 'Эта страница остановилась', retry: 'Попробовать снова' },
}

/** Whether a part of the web build did not arrive; it stays missing until the page is loaded anew. */
export const isMissingPart = (error: Error) => Platform.OS === 'web' && error.name === 'AsyncRequireError'

/** Stands in for a route that failed while drawing: says where, and tries again. */
export function RouteErrorBoundary({ error, retry }: ErrorBoundaryProps) {
  // The failure may lie outside the app's providers, so nothing here needs them.
  const theme = use(ThemeContext) ?? themeOf('zen', 'dark')
  const copy = COPY[useLang()]
  const path = usePathname()
  const { bold, semibold, monoRegular } = theme.type.weight
  return (
    <ScrollView
      style={{ flex: 1, backgroundColor: theme.bg }}
      contentContainerStyle={styles.page}
      accessibilityLiveRegion="assertive"
    >
      <Text role="heading" style={[styles.title, { color: theme.ink, fontFamily: bold }]}>
        {copy.title}
      </Text>
      <Text selectable style={[styles.place, { color: theme.ink2, fontFamily: monoRegular }]}>
        {path}
        {'\n'}
        {error.message}
      </Text>
      <Pressable
        role="button"
        onPress={() => (isMissingPart(error) ? location.reload() : retry())}
        style={({ pressed }) => [styles.retry, { backgroundColor: theme.accent, opacity: pressed ? 0.8 : 1 }]}
      >
        <Text style={[styles.retryText, { color: theme.accentInk, fontFamily: semibold }]}>{copy.retry}</Text>
      </Pressable>
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, justifyContent: 'center', alignItems: 'flex-start', padding: 24, gap: 14 },
  title: { fontSize: 22 },
  place: { fontSize: 12, lineHeight: 18 },
  retry: { height: 48, paddingHorizontal: 22, borderRadius: 14, justifyContent: 'center' },
  retryText: { fontSize: 15 },
})
