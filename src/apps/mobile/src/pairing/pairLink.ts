import { baseOf } from '@corvane/core/http'
import { links } from '../controls/frame/links'
import { settings } from '../platform/settings'
import { APP_BASE_URL, DEV_APP_ORIGIN, PROD_APP_ORIGIN, STAGING_APP_ORIGIN } from '../service/origins'

export const PAIR_PATH = '/link/pair'

const CODE = /^[\w-]{16,128}$/
const CLAIM_PATH = /^\/claim\/[\w-]{4,128}\/?$/

const APP_SCHEMES = new Set(['corvane:', 'corvane-mobile:', 'corvane-dev:', 'corvane-staging:'])
const OWN_COMPUTER = new Set(['localhost', '127.0.0.1'])

const { prod, staging, dev } = settings.mobileHosts
const LINK_HOSTS = new Set([
  ...[PROD_APP_ORIGIN, STAGING_APP_ORIGIN, DEV_APP_ORIGIN, APP_BASE_URL].map(
    (origin) => new URL(origin).hostname,
  ),
  ...[prod, staging, dev],
  ...OWN_COMPUTER,
])

/** What a QR code holds: a pairing code, the link of a machine that wants into the account, or neither. */
export type Scanned = { kind: 'pair'; code: string } | { kind: 'claim'; url: string } | { kind: 'foreign' }

const parse = (text: string): URL | null => (URL.canParse(text) ? new URL(text) : null)

/** The pairing code of a pair link, or null; a bare code is no link. */
export function parsePairLink(text: string): string | null {
  const url = parse(text.trim())
  if (!url) return null
  const { protocol, host, hostname, pathname, searchParams } = url
  const isWeb =
    protocol === 'https:' ? LINK_HOSTS.has(hostname) : protocol === 'http:' && OWN_COMPUTER.has(hostname)
  if (!isWeb && !APP_SCHEMES.has(protocol)) return null
  // In the usual form of an app link the first word of the path stands where a web link has its host.
  const path = isWeb ? pathname : `/${host}${pathname}`
  const code = searchParams.get('c') ?? ''
  return baseOf(path) === PAIR_PATH && CODE.test(code) ? code : null
}

/** Reads the text of a QR code; an empty one says nothing. */
export function readScanned(text: string): Scanned | null {
  const trimmed = text.trim()
  if (!trimmed) return null
  const code = parsePairLink(trimmed)
  if (code) return { kind: 'pair', code }
  const url = parse(trimmed)
  const isClaim = url?.protocol === 'https:' && LINK_HOSTS.has(url.hostname) && CLAIM_PATH.test(url.pathname)
  return isClaim ? { kind: 'claim', url: url.origin + url.pathname } : { kind: 'foreign' }
}

/** The in-app address of the pairing screen for a pair link, or null for any other text. */
export function pairRouteFor(text: string): string | null {
  const code = parsePairLink(text)
  return code && links.pair({ c: code })
}
