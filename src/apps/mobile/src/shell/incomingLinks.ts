import { extractExpoPathFromURL } from 'expo-router/build/fork/extractPathFromURL'
import { getUrlWithReactNavigationConcessions } from 'expo-router/build/fork/getStateFromPath-forks'
import { isInAppPath, links } from '../controls/frame/links'
import { pairRouteFor } from '../pairing/pairLink'
import { settings } from '../platform/settings'

const APP_SCHEMES = new Set(['corvane:', 'corvane-mobile:', 'corvane-dev:', 'corvane-staging:'])

const hostOf = (origin: string) => new URL(origin).host
const { appOrigins, mobileHosts } = settings
const APP_HOSTS = new Set([
  ...[appOrigins.prod, appOrigins.staging, appOrigins.dev].map(hostOf),
  ...[mobileHosts.prod, mobileHosts.staging, mobileHosts.dev],
])

/** The host of the link with which the system's share sheet opens the app (`expo-sharing`). */
const SHARE_HOST = 'expo-sharing'

const SAVED_TEXT_MAX = 32_000

/** This screen opens the microphone at once, which only a touch in the app may do. */
const LISTEN = 'listen/'

/** The path that a link from outside the app opens; a link that is none of ours comes back as it is. */
export function incomingRoute(link: string): string {
  const route = routeOf(link)
  // There are many ways to write a path, so the router says which one it will see.
  const seen = getUrlWithReactNavigationConcessions(extractExpoPathFromURL([], route))
  return seen.nonstandardPathname === LISTEN ? '/' : route
}

function routeOf(link: string): string {
  const pairing = pairRouteFor(link)
  if (pairing) return pairing
  if (!URL.canParse(link)) return link

  const url = new URL(link)
  if (url.host === SHARE_HOST) return links.capture({ incoming: 1 })

  const byScheme = APP_SCHEMES.has(url.protocol)
  if (!byScheme && !(url.protocol === 'https:' && APP_HOSTS.has(url.host))) return link

  const path = (byScheme ? `/${url.host}${url.pathname}` : url.pathname).replace(/\/$/, '')
  if (path === '/link/pair') return '/pair'
  if (path === '/link/open') {
    const to = url.searchParams.get('to') ?? ''
    return isInAppPath(to) && !/\s/.test(to) ? to : '/'
  }
  if (byScheme && url.host === 'save') {
    const text = url.searchParams.get('url') || url.searchParams.get('text') || ''
    return `/capture?${new URLSearchParams({ text: text.slice(0, SAVED_TEXT_MAX) })}`
  }
  return link
}
