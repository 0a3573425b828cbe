/*
 * Hosts the shared canvas page in a web view and carries messages both ways. Commands from the app
 * are injected as a script once the page has loaded, and voice states from the page are handed to
 * the parent. The load state ties this together: it holds commands back, swaps the web view for a
 * retry view after a failure, and tells the parent with null that an earlier voice state no longer
 * holds.
 */
import {
  type CanvasVoiceState,
  mobileCanvasCommandScript,
  nativeCanvasVoiceMessage,
} from '@corvane/core/canvas/pageMessages'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Failed } from '../../controls/Loaded'
import { Hint } from '../../controls/Txt'
import { defineCopy } from '../../languages/defineCopy'
import { useT } from '../../languages/useT'
import { BokoLoading } from '../../mascot/BokoLoading'
import type { WebViewHandle } from '../../platform/webView/types'
import { WebView } from '../../platform/webView/WebView'
import { useTheme } from '../../theme/useTheme'
import { isCanvasNavigation, sharedCanvasOrigin, sharedCanvasUrl } from './canvasAddress'

const useCopy = defineCopy({ en: { loading: 'Loading Canvas…' }, ru: { loading: 'Открываю Canvas…' } })

interface SharedCanvasFrameProps {
  /** Reaches the page once for each sequence, as soon as the page has loaded. */
  command?: { sequence: number; action: unknown }
  /** Gets null when there is no page whose state it could be. */
  onVoiceState?(state: CanvasVoiceState | null): void
}

/** The web app's shared canvas. */
export function SharedCanvasFrame({ command, onVoiceState }: SharedCanvasFrameProps) {
  const t = useT()
  const copy = useCopy()
  const theme = useTheme()
  const view = useRef<WebViewHandle>(null)
  // Holds the sequence last injected. It outlives a reload or a retry, so a command that was
  // already delivered is not repeated on the new page.
  const delivered = useRef<number>(null)
  const [page, setPage] = useState<'loading' | 'loaded' | 'failed'>('loading')

  // A command with sequence 3 that comes during loading waits, and goes out when `page` turns to
  // loaded. A later render with a new object but the same sequence 3 does nothing.
  useEffect(() => {
    if (page !== 'loaded' || !command || command.sequence === delivered.current || !view.current) return
    delivered.current = command.sequence
    view.current.inject(mobileCanvasCommandScript(command.action))
  }, [page, command])

  // The cleanup also runs when the parent passes another callback; the old one then gets null.
  useEffect(() => () => onVoiceState?.(null), [onVoiceState])

  // Both a new load and a failure end the page that was there, so the voice state is withdrawn
  // together with the change.
  function losePage(next: 'loading' | 'failed') {
    setPage(next)
    onVoiceState?.(null)
  }

  // This return unmounts the web view, so going back to loading mounts a new one, which starts the
  // page afresh.
  if (page === 'failed') {
    return (
      <View style={styles.centre}>
        <Failed
          text={t('sharedCanvas.error')}
          retryLabel={t('sharedCanvas.retry')}
          onRetry={() => setPage('loading')}
        />
      </View>
    )
  }
  return (
    <WebView
      ref={view}
      source={{ uri: sharedCanvasUrl() }}
      title={t('nav.sharedCanvas')}
      background={theme.bg}
      allows={({ url }) => isCanvasNavigation(url)}
      loading={
        <View style={styles.centre}>
          <BokoLoading />
          <Hint aria-live="polite">{copy.loading}</Hint>
        </View>
      }
      onLoadStart={() => losePage('loading')}
      // Android reports the end of a failed load too.
      onLoadEnd={() => setPage((now) => (now === 'failed' ? now : 'loaded'))}
      onFailure={() => losePage('failed')}
      onGone={() => losePage('failed')}
      onMessage={(text, url) => {
        // The message is judged together with the address it came from and the canvas origin. A
        // result of null is dropped here, because to the parent null means that the page is gone.
        const state = nativeCanvasVoiceMessage(text, url, sharedCanvasOrigin())
        if (state) onVoiceState?.(state)
      }}
    />
  )
}

const styles = StyleSheet.create({
  centre: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 14 },
})
