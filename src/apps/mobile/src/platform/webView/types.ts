import type { ReactNode, Ref } from 'react'

/** A navigation that a page is about to start. */
export interface PageNavigation {
  url: string
  isTopFrame: boolean
  /** "click" when the person's tap set it off; redirects and scripts are "other". */
  navigationType: 'click' | 'other'
}

export interface WebViewHandle {
  reload(): void
  goBack(): void
  /** The page hears it as a "message" event on its `document`. */
  postMessage(text: string): void
  /** Runs a script in the page. */
  inject(script: string): void
}

export interface WebViewProps {
  ref?: Ref<WebViewHandle>
  source: { uri: string } | { html: string; baseUrl: string }
  /** What the page is called for a screen reader. */
  title: string
  /** Decides every navigation after the first. The view itself never opens anything outside the app. */
  allows(navigation: PageNavigation): boolean
  /** Shows until the page has its own. */
  background?: string
  /** Covers the view until its first page has loaded. */
  loading?: ReactNode
  /** Appended to the view's own user agent. A browser does not let a frame have one. */
  agentSuffix?: string
  /** Media may play without a tap. */
  autoplay?: boolean
  onLoadStart?(): void
  onLoadEnd?(): void
  /** The page did not load; draw something else in the view's place. */
  onFailure?(): void
  /** The page itself, not one of its parts, came with a status of 400 or more. */
  onHttpError?(status: number): void
  /** What a page gave to `window.ReactNativeWebView.postMessage`. On the phone, `url` is no more than its origin. */
  onMessage?(text: string, url: string): void
  /** After every navigation. */
  onCanGoBack?(canGoBack: boolean): void
  /** The process behind the page has died. Such a view stays blank: mount a new one, by a new `key`. */
  onGone?(): void
}
