import { useEffect, useImperativeHandle, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { WebView as DeviceWebView } from 'react-native-webview'
import { shareCookies } from '../sharedCookies'
import { LoadingCover } from './LoadingCover'
import { tapWitness } from './tapWitness'
import type { WebViewProps } from './types'

/** The package hands every address outside its list to the system by itself, so the list leaves none out. */
const EVERY_ORIGIN = ['*']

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
  const [hasLoaded, setHasLoaded] = useState(false)
  // A page of the service can sign somebody in or out.
  const isPage = 'uri' in source
  useEffect(() => (isPage ? shareCookies() : undefined), [isPage])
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
        onShouldStartLoadWithRequest={({ url, isTopFrame }) =>
          // Android leaves `isTopFrame` out.
          allows({
            url,
            isTopFrame: isTopFrame !== false,
            navigationType: taps.takeTap() ? 'click' : 'other',
          })
        }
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
