import type { Transport } from '../bridge'
import { encoded } from '../http'
import type { Fields } from '../json'
import { asSent, block, field, flag, isTrue, or, type Read, rows, text } from '../read'
import { accountPeer } from './accountPeer'

/** Where public pages live: a setting of each build, and not the service's origin. */
export let PUBLIC_SITE = 'https://corvane.example'

export function setPublicSite(origin: string): void {
  PUBLIC_SITE = origin
}

export const publicPageUrl = (handle: string): string => `${PUBLIC_SITE}/@${handle}`

/** The person's page on the public web site. */
const publicPage = block({
  handle: or(text, ''),
  tagline: or(text, ''),
  about: or(text, ''),
  links: rows(asSent<unknown>),
  published: isTrue,
  /** Whether the site's lists name it. */
  listed: or(flag, true),
})
export type PublicPage = Read<typeof publicPage>

/** The same doors serve other pages too, so each request says that it means a person's. */
const SUBJECT = { subject: 'user' }

const network = (origin: string, token: string, transport?: Transport) =>
  accountPeer('network', origin, token, transport)

export const loadPublicPage = (origin: string, token = '', transport?: Transport) =>
  network(origin, token, transport).json('GET', '/api/network/profile', { query: SUBJECT, read: publicPage })

export const savePublicPage = (origin: string, token: string, changes: Fields, transport?: Transport) =>
  network(origin, token, transport).tell('PUT', '/api/network/profile', { body: { ...SUBJECT, ...changes } })

/** Shows the page to everybody, or to nobody. */
export function setPublicPageLive(
  origin: string,
  token: string,
  live: boolean,
  listed = true,
  transport?: Transport,
) {
  const path = `/api/network/profile/${live ? 'publish' : 'unpublish'}`
  return network(origin, token, transport).tell('POST', path, { body: { ...SUBJECT, listed } })
}

export function publicHandleFree(origin: string, token: string, value: string, transport?: Transport) {
  const path = encoded`/api/network/handle?subject=user&value=${value}`
  return network(origin, token, transport).json('GET', path, { read: field('free', isTrue) })
}
