import { useEffect, useImperativeHandle } from 'react'
import type { WebViewProps } from '../platform/webView/types'

const handle = { reload: jest.fn(), goBack: jest.fn(), postMessage: jest.fn(), inject: jest.fn() }

/** The web view that was drawn last: call its `props` to play the page, and look at what it was told. */
export const fakeWebView = { ...handle, props: null as WebViewProps | null, mounts: 0 }

function note(props: WebViewProps | null): void {
  fakeWebView.props = props
}

function countMount(): void {
  fakeWebView.mounts += 1
}

export function WebView(props: WebViewProps) {
  useImperativeHandle(props.ref, () => handle)
  useEffect(countMount, [])
  useEffect(() => {
    note(props)
    return () => note(null)
  })
  return props.loading
}

export function resetWebView(): void {
  fakeWebView.mounts = 0
  for (const call of Object.values(handle)) call.mockReset()
}
