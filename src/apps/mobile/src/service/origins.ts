import { settings } from '../platform/settings'

export const PROD_APP_ORIGIN = settings.appOrigins.prod
export const STAGING_APP_ORIGIN = settings.appOrigins.staging
export const DEV_APP_ORIGIN = settings.appOrigins.dev

const { mobileHosts, stagingDomain } = settings

const ORIGIN_OF_MOBILE_HOST = new Map([
  [mobileHosts.prod, PROD_APP_ORIGIN],
  [mobileHosts.staging, STAGING_APP_ORIGIN],
  [mobileHosts.dev, DEV_APP_ORIGIN],
  [mobileHosts.devPreview, DEV_APP_ORIGIN],
])

/** Where the web build's page came from; the phone app has no page. */
const page = typeof document === 'undefined' ? null : location

/**
 * The base address of every call to the service. A web build without a configured one belongs to whoever
 * serves it: its session cookie goes to no other origin.
 */
export const APP_BASE_URL = settings.appOrigin || page?.origin || PROD_APP_ORIGIN

/** The web app of the service that this build talks to. There a signed-in person enters a connection code. */
export const SERVICE_WEB_ORIGIN =
  ORIGIN_OF_MOBILE_HOST.get(new URL(APP_BASE_URL).hostname) ?? new URL(APP_BASE_URL).origin

/** Where the legal pages are. A service without TLS runs on the person's own computer, and shows them itself. */
export const LEGAL_URL = `${APP_BASE_URL.startsWith('http:') ? APP_BASE_URL : settings.siteOrigin}/legal`

/** The web app that belongs to a host on which the phone's interface is served. */
export function appOriginForHost(hostName: string | null | undefined): string {
  const host = (hostName ?? '').toLowerCase()
  const known = ORIGIN_OF_MOBILE_HOST.get(host)
  if (known) return known
  return host === stagingDomain || host.endsWith(`.${stagingDomain}`) ? STAGING_APP_ORIGIN : PROD_APP_ORIGIN
}

export const currentAppOrigin = (): string => appOriginForHost(page?.hostname)

/** Whether an address leads to the product's own web app. */
export function isOurOrigin(address: string): boolean {
  if (!URL.canParse(address)) return false
  const url = new URL(address)
  if (url.protocol !== 'https:' || url.username || url.password) return false
  return (
    ORIGIN_OF_MOBILE_HOST.has(url.hostname) ||
    [PROD_APP_ORIGIN, STAGING_APP_ORIGIN, DEV_APP_ORIGIN].includes(url.origin)
  )
}
