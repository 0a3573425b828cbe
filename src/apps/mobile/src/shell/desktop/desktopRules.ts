import type { ResolvedLayout } from '../../controls/frame/layoutPref'
import { APP_BASE_URL, currentAppOrigin } from '../../service/origins'

export const DESKTOP_PATH = '/desktop'

interface Situation {
  layout: ResolvedLayout
  signedIn: boolean
  mode: 'cookie' | 'token' | null
  /** False in the web build. */
  native: boolean
  pathname: string
  /** The desktop was shown before in this run. */
  entered: boolean
}

/**
 * Only a cookie session reaches the web app: a token stays in the phone app. Elsewhere than at the home, the desktop
 * would take the place of a screen in use, with all that is written there.
 */
export const shouldEnterDesktop = ({
  layout,
  signedIn,
  mode,
  native,
  pathname,
  entered,
}: Situation): boolean =>
  layout === 'desktop' && native && !entered && signedIn && mode === 'cookie' && pathname === '/'

export const desktopUrl = (base = APP_BASE_URL, fallback = currentAppOrigin()): string =>
  new URL('/', base || fallback).href

export const desktopAgent = (version: string): string => `CorvaneApp/${version || '0'} (desktop)`

const OUTSIDE_PROTOCOLS = ['https:', 'http:', 'mailto:', 'tel:']

/** Where an address that the web app goes to is opened. */
export function desktopNavigation(url: string, root = desktopUrl()): 'inside' | 'outside' | 'block' {
  if (url === 'about:blank' || /^(about:srcdoc|blob:|data:)/.test(url)) return 'inside'
  if (!URL.canParse(url)) return 'block'
  const { origin, protocol } = new URL(url)
  if (origin === new URL(root).origin) return 'inside'
  return OUTSIDE_PROTOCOLS.includes(protocol) ? 'outside' : 'block'
}
