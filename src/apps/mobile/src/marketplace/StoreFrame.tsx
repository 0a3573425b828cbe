/*
 * Shows the store in a web view and decides by `storeRequestAction` what becomes of each
 * navigation it is asked about. A load that fails and a view that is gone set the same flag, which
 * swaps the web view for a message with a retry button.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Button } from '../controls/Button'
import { Spinner } from '../controls/Spinner'
import { Hint } from '../controls/Txt'
import { defineCopy } from '../languages/defineCopy'
import { openOutside } from '../platform/links'
import type { WebViewProps } from '../platform/webView/types'
import { WebView } from '../platform/webView/WebView'
import { useTheme } from '../theme/useTheme'
import { storeRequestAction, storeUrl } from './storeNavigation'

const useCopy = defineCopy({
  en: { failed: 'Could not open BokoStore. Check your connection.', retry: 'Retry' },
  ru: { failed: 'Не удалось открыть BokoStore. Проверь соединение.', retry: 'Повторить' },
})

const allows: WebViewProps['allows'] = (request) => {
  const action = storeRequestAction(request)
  // The answer is due at once, so nothing waits for the opening, and a failed one is swallowed
  // rather than left as an unhandled rejection.
  if (action === 'external') openOutside(request.url).catch(() => undefined)
  return action === 'allow'
}

/** The store's page. After a failure a new web view takes the place of the old. */
export function StoreFrame() {
  const theme = useTheme()
  const copy = useCopy()
  const [hasFailed, setFailed] = useState(false)
  // This branch holds no web view, so the old one is unmounted; clearing the flag mounts another,
  // which starts at `storeUrl()` again.
  if (hasFailed) {
    return (
      <View style={styles.failure}>
        <Hint role="alert" align="center">
          {copy.failed}
        </Hint>
        <Button label={copy.retry} onPress={() => setFailed(false)} style={styles.retry} />
      </View>
    )
  }
  return (
    <WebView
      title="BokoStore"
      source={{ uri: storeUrl() }}
      background={theme.bg}
      loading={<Spinner color={theme.ink3} />}
      allows={allows}
      onFailure={() => setFailed(true)}
      onGone={() => setFailed(true)}
    />
  )
}

const styles = StyleSheet.create({
  failure: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 24, gap: 16 },
  retry: { alignSelf: 'center', minWidth: 160 },
})
