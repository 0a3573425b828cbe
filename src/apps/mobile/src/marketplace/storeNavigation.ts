import { settings } from '../platform/settings'
import { APP_BASE_URL, currentAppOrigin } from '../service/origins'

export const STORE_PATH = '/'
/** Where the store stands beside an app that is itself served as a page. */
export const STORE_PWA_PATH = '/bokostore-mobile'

const WALLET_SCHEMES = ['wc:', 'metamask:', 'trust:', 'cbwallet:', 'rainbow:', 'ledgerlive:', 'phantom:']

const ownDomains = () => [settings.productDomain, settings.storeDomain]
const parsed = (url: string) => (URL.canParse(url) ? new URL(url) : null)
const storeAt = (path: string, base: string) => new URL(`${path}#env=store`, base).href

export function storeUrl(
  base = APP_BASE_URL,
  pageOrigin = typeof document === 'undefined' ? '' : location.origin,
): string {
  if (base) return storeAt(STORE_PATH, base)
  return /^https?:/.test(pageOrigin)
    ? storeAt(STORE_PWA_PATH, pageOrigin)
    : storeAt(STORE_PATH, currentAppOrigin())
}

const storeOrigin = () => new URL(storeUrl()).origin

export const isStoreNavigation = (url: string): boolean => parsed(url)?.origin === storeOrigin()

export function isFirstParty(url: string): boolean {
  const address = parsed(url)
  if (address?.protocol !== 'https:') return false
  return (
    isStoreNavigation(url) || ownDomains().some((domain) => `.${address.hostname}`.endsWith(`.${domain}`))
  )
}

interface StoreRequest {
  url: string
  isTopFrame: boolean
  /** "click" for a tapped link. */
  navigationType: string
}

/** What becomes of a navigation: only a tap may lead out of the app, and nothing foreign takes the store's place. */
export function storeRequestAction({
  url,
  isTopFrame,
  navigationType,
}: StoreRequest): 'allow' | 'block' | 'external' {
  if (!isTopFrame || isFirstParty(url) || url === 'about:blank') return 'allow'
  if (navigationType !== 'click') return 'block'
  const scheme = parsed(url)?.protocol ?? ''
  return scheme === 'https:' || WALLET_SCHEMES.includes(scheme) ? 'external' : 'block'
}

/** The origins that the store may load, for a web view that takes such a list. */
export const storeOriginWhitelist = (): string[] => [
  storeOrigin(),
  ...ownDomains().flatMap((domain) => [`https://*.${domain}`, `https://${domain}`]),
  'about:*',
]
