import { POCKET_PAGE } from '@corvane/core/pocket/sandbox/protocol'
import { type ComponentType, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react'
import type { WebViewHandle } from '../webView/types'
import { WebView } from '../webView/WebView'
import { readSandboxPage } from './readSandboxPage'
import type { SandboxViewProps } from './types'

const refuse = () => false

function PocketHostView({ ref, onPageMessage, onRestart, onFailure }: SandboxViewProps) {
  const [html, setHtml] = useState<string | null>(null)
  // A web view whose process has died stays blank: each life of the page has a view of its own.
  const [life, setLife] = useState(0)
  const view = useRef<WebViewHandle | null>(null)

  const fail = useEffectEvent(onFailure)
  useEffect(() => {
    readSandboxPage().then(setHtml, (failure) => fail(failure))
  }, [])

  const restart = () => {
    setLife((before) => before + 1)
    onRestart()
  }
  useImperativeHandle(ref, () => ({
    postMessage: (text) => view.current?.postMessage(text),
    crashForTest: restart,
  }))

  if (html === null) return null
  return (
    <WebView
      key={life}
      ref={view}
      source={{ html, baseUrl: POCKET_PAGE }}
      title="PocketHost"
      allows={refuse}
      onMessage={(text) => onPageMessage(text)}
      onGone={restart}
    />
  )
}

/** The sandbox page in a web view of its own, which fills its box; null where there is none. */
export const SandboxView: ComponentType<SandboxViewProps> | null = PocketHostView
