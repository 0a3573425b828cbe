import { type ErrorBoundaryProps, usePathname } from 'expo-router'
import { use } from 'react'
import { Platform, Pressable, ScrollView, StyleSheet } from 'react-native'
import { Txt } from '../controls/Txt'
import { defineCopy } from '../languages/defineCopy'
import { themeOf } from '../theme/buildTheme'
import { ThemeContext } from '../theme/useTheme'

const useCopy = defineCopy({
  en: { title: 'This page has stopped', retry: 'Try again' },
  ru: { title: 'Эта страница остановилась', retry: 'Попробовать снова' },
})

/** Whether a part of the web build did not arrive; it stays missing until the page is loaded anew. */
export const isMissingPart = (error: Error) => Platform.OS === 'web' && error.name === 'AsyncRequireError'

/** Stands in for a route that failed while drawing: says where, and tries again. */
export function RouteErrorBoundary({ error, retry }: ErrorBoundaryProps) {
  // The failure may lie outside the app's providers, so this brings a theme of its own, and no `Screen`.
  const theme = use(ThemeContext) ?? themeOf('zen', 'dark')
  const copy = useCopy()
  const path = usePathname()
  return (
    <ThemeContext value={theme}>
      <ScrollView
        style={{ flex: 1, backgroundColor: theme.bg }}
        contentContainerStyle={styles.page}
        accessibilityLiveRegion="assertive"
      >
        <Txt role="heading" font="bold" size={22}>
          {copy.title}
        </Txt>
        <Txt selectable font="monoRegular" size={12} line={18} color="ink2">
          {path}
          {'\n'}
          {error.message}
        </Txt>
        <Pressable
          role="button"
          onPress={() => (isMissingPart(error) ? location.reload() : retry())}
          style={({ pressed }) => [
            styles.retry,
            { backgroundColor: theme.accent, opacity: pressed ? 0.8 : 1 },
          ]}
        >
          <Txt font="semibold" size={15} color="accentInk">
            {copy.retry}
          </Txt>
        </Pressable>
      </ScrollView>
    </ThemeContext>
  )
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, justifyContent: 'center', alignItems: 'flex-start', padding: 24, gap: 14 },
  retry: { height: 48, paddingHorizontal: 22, borderRadius: 14, justifyContent: 'center' },
})
