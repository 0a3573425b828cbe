import { useState } from 'react'
import { WebView } from '../platform/webView/WebView'
import { BrokenPicture } from './Picture'
import { svgAddress } from './svgAddress'

const pageOf = (xml: string) => `<!doctype html>
<meta name="viewport" content="width=device-width, initial-scale=1, user-scalable=no">
<img alt="" style="position: fixed; inset: 0; width: 100%; height: 100%; object-fit: contain"
  onerror="ReactNativeWebView.postMessage('broken')" src="${svgAddress(xml)}">`

/**
 * As an image in a web view. Any file may call itself an SVG, and the native renderer throws on a malformed path
 * where nothing can catch it, which ends the app.
 */
export function SvgPicture({ xml, label }: { xml: string; label: string }) {
  const [isBroken, setIsBroken] = useState(false)
  if (isBroken) return <BrokenPicture />
  const giveUp = () => setIsBroken(true)
  return (
    <WebView
      source={{ html: pageOf(xml), baseUrl: 'about:blank' }}
      title={label}
      background="transparent"
      allows={() => false}
      onMessage={giveUp}
      onFailure={giveUp}
      onGone={giveUp}
    />
  )
}
