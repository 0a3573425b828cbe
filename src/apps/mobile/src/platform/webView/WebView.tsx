import { useIsFocused } from 'expo-router'
import { useEffect, useImperativeHandle, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { WebView as DeviceWebView } from 'react-native-webview'
import { shareCookies } from '../sharedCookies'
import { LoadingCover } from './LoadingCover'
import { tapWitness } from './tapWitness'
import type { WebViewProps } from './types'

/** The package hands every address outside its list to the system by itself, so the list leaves none out. */
const EVERY_ORIGIN = ['*']

/** How long a page that nobody sees any more may take for the last request that the person has made there. */
const LAST_ANSWER_MS = 10_000

/**
 * A page of the service can sign somebody in or out, while the person is there. A page on a tab stays alive when they
 * leave it.
 */
function useSharedCookies(isPage: boolean): void {
  const isOpen = useIsFocused() && isPage
  const isGone = useRef(false)
  useEffect(() => {
    isGone.current = false
    return () => {
      isGone.current = true
    }
  }, [])
  useEffect(() => {
    if (!isOpen) return
    const end = shareCookies()
    return () => {
      if (isGone.current) end()
      else setTimeout(end, LAST_ANSWER_MS)
    }
  }, [isOpen])
}

/** A web page that fills its box. It has the cookies of the app's HTTP client, and no access to local files. */
export function WebView({
  ref,
  source,
  title,
  allows,
  background,
  loading,
  agentSuffix,
  autoplay = false,
  onLoadStart,
  onLoadEnd,
  onFailure,
  onHttpError,
  onMessage,
  onCanGoBack,
  onGone,
}: WebViewProps) {
  const view = useRef<DeviceWebView>(null)
  const [taps] = useState(() => tapWitness())
  const refused = useRef<string | null>(null)
  const [hasLoaded, setHasLoaded] = useState(false)
  useSharedCookies('uri' in source)
  useImperativeHandle(ref, () => ({
    reload: () => view.current?.reload(),
    goBack: () => view.current?.goBack(),
    postMessage: (text) => view.current?.postMessage(text),
    inject: (script) => view.current?.injectJavaScript(script),
  }))

  return (
    <View
      style={styles.fill}
      onTouchStart={({ nativeEvent }) => taps.down(nativeEvent)}
      onTouchEnd={({ nativeEvent }) => taps.up(nativeEvent)}
    >
      <DeviceWebView
        ref={view}
        source={source}
        accessibilityLabel={title}
        style={{ backgroundColor: background }}
        originWhitelist={EVERY_ORIGIN}
        onShouldStartLoadWithRequest={({ url, isTopFrame }) => {
          const isAllowed = allows({
            url,
            // Android leaves it out.
            isTopFrame: isTopFrame !== false,
            navigationType: taps.takeTap() ? 'click' : 'other',
          })
          refused.current = isAllowed ? null : url
          return isAllowed
        }}
        applicationNameForUserAgent={agentSuffix}
        mediaPlaybackRequiresUserAction={!autoplay}
        domStorageEnabled
        thirdPartyCookiesEnabled
        // A link that opens a new window would bypass `allows`.
        setSupportMultipleWindows={false}
        allowFileAccess={false}
        overScrollMode="never"
        renderLoading={() => <View />}
        renderError={() => <View />}
        onLoadStart={({ nativeEvent }) => {
          // Android waits a quarter of a second for `allows`, and then opens the page all the same.
          if (nativeEvent.url === refused.current) {
            view.current?.stopLoading()
            view.current?.goBack()
            return
          }
          // A page that only rewrites its address reports a start too, and no end.
          if (nativeEvent.loading) onLoadStart?.()
        }}
        onLoad={() => {
          setHasLoaded(true)
          onLoadEnd?.()
        }}
        onError={() => onFailure?.()}
        onHttpError={({ nativeEvent }) => onHttpError?.(nativeEvent.statusCode)}
        onMessage={onMessage && (({ nativeEvent }) => onMessage(nativeEvent.data, nativeEvent.url))}
        onNavigationStateChange={({ canGoBack }) => onCanGoBack?.(canGoBack)}
        onRenderProcessGone={() => onGone?.()}
      />
      {!hasLoaded && loading != null && <LoadingCover background={background}>{loading}</LoadingCover>}
    </View>
  )
}

const styles = StyleSheet.create({ fill: { flex: 1 } })
