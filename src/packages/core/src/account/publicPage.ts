import { bridgedFetch, type Transport } from '../bridge'
import { jsonRequest } from '../http'
import { type Fields, listOf, textOf } from '../json'
import { askAccount } from './askAccount'

/** The person's page on the public web site. */
export interface PublicPage {
  handle: string
  tagline: string
  about: string
  links: unknown[]
  published: boolean
  /** Whether the site's lists name it. */
  listed: boolean
}

/** The same doors serve the pages of others than people. */
const SUBJECT = { subject: 'user' }

export async function loadPublicPage(
  origin: string,
  token = '',
  transport: Transport = bridgedFetch,
): Promise<PublicPage> {
  const address = { origin, token, path: '/api/network/profile?subject=user' }
  const { handle, tagline, about, links, published, listed } = await askAccount(
    'network',
    address,
    {},
    transport,
  )
  return {
    handle: textOf(handle) ?? '',
    tagline: textOf(tagline) ?? '',
    about: textOf(about) ?? '',
    links: listOf(links),
    published: published === true,
    listed: listed !== false,
  }
}

export async function savePublicPage(
  origin: string,
  token: string,
  fields: Fields,
  transport: Transport = bridgedFetch,
): Promise<void> {
  const address = { origin, token, path: '/api/network/profile' }
  await askAccount('network', address, jsonRequest('PUT', { ...SUBJECT, ...fields }), transport)
}

/** Shows the page to everybody, or to nobody. */
export async function setPublicPageLive(
  origin: string,
  token: string,
  live: boolean,
  listed = true,
  transport: Transport = bridgedFetch,
): Promise<void> {
  const address = { origin, token, path: `/api/network/profile/${live ? 'publish' : 'unpublish'}` }
  await askAccount('network', address, jsonRequest('POST', { ...SUBJECT, listed }), transport)
}

export async function publicHandleFree(
  origin: string,
  token: string,
  value: string,
  transport: Transport = bridgedFetch,
): Promise<boolean> {
  const path = `/api/network/handle?subject=user&value=${encodeURIComponent(value)}`
  const { free } = await askAccount('network', { origin, token, path }, {}, transport)
  return free === true
}
