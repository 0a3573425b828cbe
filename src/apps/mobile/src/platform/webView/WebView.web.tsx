/*
 * Shows a page of the app's own origin in an iframe, behind the same props and handle as the
 * phone's web view. When the frame has loaded, `loaded` keeps the page's document in `page` and
 * reports its status and the end of the load. The effect on `page` then listens for clicks and for
 * the page being left, and gives the page its `ReactNativeWebView` bridge. Another load brings
 * another document, so that effect starts over.
 */
import { useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react'
import { View } from 'react-native'
import { LoadingCover } from './LoadingCover'
import type { WebViewProps } from './types'

/** The frame's window; null for a page of another origin, which is also what a failed load leaves behind. */
const pageOf = (frame: HTMLIFrameElement | null) => frame?.contentDocument?.defaultView ?? null

/**
 * `canParse` comes first, because `new URL` throws on a malformed address.
 */
const isOwn = (address: string) => URL.canParse(address) && new URL(address).origin === location.origin

function statusOf(page: Window): number {
  const [entry] = page.performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  // Zero stands for a status that the browser does not tell, and `loaded` takes it for no error.
  return entry?.responseStatus ?? 0
}

/**
 * A frame, for pages of the app's own origin only: no other can be watched, so it counts as failed. Of the page's
 * navigations only its links are put to `allows`, and its history is the browser's.
 */
export function WebView({
  ref,
  source,
  title,
  allows,
  background,
  loading,
  autoplay = false,
  onLoadStart,
  onLoadEnd,
  onFailure,
  onHttpError,
  onMessage,
}: WebViewProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const [page, setPage] = useState<Document | null>(null)
  const uri = 'uri' in source && isOwn(source.uri) ? source.uri : null
  useImperativeHandle(ref, () => ({
    reload: () => pageOf(frame.current)?.location.reload(),
    goBack: () => pageOf(frame.current)?.history.back(),
    postMessage: (data) => page?.dispatchEvent(new MessageEvent('message', { data })),
    inject: (script) => pageOf(frame.current)?.eval(script),
  }))

  // Effect events call the callbacks of the latest render, so new functions from the parent do not
  // run the effects again.
  const started = useEffectEvent(() => onLoadStart?.())
  const failed = useEffectEvent(() => onFailure?.())
  const heard = useEffectEvent((text: string, url: string) => onMessage?.(text, url))
  const clicked = useEffectEvent((event: MouseEvent) => {
    // The click may land on something inside the link, so the nearest anchor around it counts.
    const url = (event.target as Element).closest?.<HTMLAnchorElement>('a[href]')?.href
    if (!url || event.defaultPrevented) return
    if (!allows({ url, isTopFrame: true, navigationType: 'click' })) event.preventDefault()
  })

  useEffect(() => {
    if (uri) started()
    else failed()
  }, [uri])

  useEffect(() => {
    const inside = page?.defaultView
    if (!page || !inside) return
    // The controller itself serves as the listener options through its `signal`, so one `abort`
    // removes both listeners.
    const listening = new AbortController()
    inside.addEventListener('click', (event) => clicked(event), listening)
    inside.addEventListener('pagehide', () => started(), listening)
    Object.assign(inside, { ReactNativeWebView: { postMessage: (text: string) => heard(text, page.URL) } })
    return () => listening.abort()
  }, [page])

  function loaded(): void {
    const inside = pageOf(frame.current)
    if (!inside) {
      onFailure?.()
      return
    }
    setPage(inside.document)
    if (statusOf(inside) >= 400) onHttpError?.(statusOf(inside))
    onLoadEnd?.()
  }

  return (
    <View style={{ flex: 1, backgroundColor: background }}>
      {uri && (
        <iframe
          ref={frame}
          src={uri}
          title={title}
          allow={autoplay ? 'autoplay' : undefined}
          onLoad={loaded}
          style={{ flex: 1, width: '100%', minHeight: 0, border: 0 }}
        />
      )}
      {!page && loading != null && <LoadingCover background={background}>{loading}</LoadingCover>}
    </View>
  )
}
