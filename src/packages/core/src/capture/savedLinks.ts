/*
 * Calls the saved-links endpoints and reads their pages. Requests meet in `savedLinksRequest`,
 * which sets the headers, credentials and time limit and turns a failed status into an error. Only
 * `pageSavedLinks` checks the shape of the answer; the functions that change a link return the
 * parsed body as unknown.
 */
import { encoded, joinHeaders } from '../http'
import type { Fields } from '../json'
import { jsonOf } from '../peer'
import { filled, list, maybe, number, or, type Read, record, rows, text, where, word } from '../read'
import { UnreadableAnswer } from '../refusal'
import { type ClientConfig, libraryPeer } from './clientConfig'

const LIMIT_MS = 30_000

/**
 * `SavedLinkStatus` is derived from this tuple, so a status added here joins the type as well.
 */
export const SAVED_LINK_STATUSES = ['queued', 'capturing', 'saved', 'partial', 'failed'] as const
export type SavedLinkStatus = (typeof SAVED_LINK_STATUSES)[number]

const words = or(text, '')

/**
 * A size must be a whole number from 0 up: 0 and 1024 pass, 1.5 and -1 do not.
 */
const savedLinkFile = record({
  id: filled,
  name: words,
  mime: words,
  size: where(number, (size) => Number.isInteger(size) && size >= 0),
})
const savedLink = record({
  id: filled,
  url: text,
  title: words,
  text: words,
  author: words,
  provider: words,
  tags: rows(text),
  note: words,
  status: or(word<SavedLinkStatus>, ''),
  error: maybe(filled),
  files: rows(savedLinkFile),
})
const savedLinkPage = record({ links: list(savedLink), nextCursor: maybe(text) })

export type SavedLinkFile = Read<typeof savedLinkFile>
export type SavedLink = Read<typeof savedLink>
export type SavedLinkPage = Read<typeof savedLinkPage>

/** The parsed answer of "/api/saved-links" and the suffix. A request without a signal of its own has 30 s. */
export async function savedLinksRequest(
  suffix: string,
  config: ClientConfig = {},
  options: RequestInit = {},
): Promise<unknown> {
  const headers = joinHeaders({ 'content-type': 'application/json' }, options.headers)
  // The body travels inside `init`, already turned into JSON by `withBody`. A caller's signal
  // switches the 30 s limit off, so that caller has to end the request itself.
  const answer = await libraryPeer(config).answer(options.method ?? 'GET', `/api/saved-links${suffix}`, {
    init: { ...options, credentials: 'include', headers },
    limitMs: options.signal ? undefined : LIMIT_MS,
  })
  const body = jsonOf(answer)
  // The service's own message comes first; without one the text is, for example, "Saved links
  // unavailable (502)".
  if (!answer.ok) throw new Error(answer.message || `Saved links unavailable (${answer.status})`)
  return body
}

export async function pageSavedLinks(
  cursor?: string | null,
  config?: ClientConfig,
  signal?: AbortSignal,
): Promise<SavedLinkPage> {
  // An empty cursor counts as none, so both ask for the first page.
  const query = new URLSearchParams(cursor ? { cursor } : {})
  const page = savedLinkPage(await savedLinksRequest(`?${query}`, config, { signal }))
  if (!page) throw new UnreadableAnswer()
  return page
}

const withBody = (method: string, body: Fields): RequestInit => ({ method, body: JSON.stringify(body) })

/**
 * `extra` is spread last, so a `url` in it would replace the argument.
 */
export const saveLink = (url: string, config?: ClientConfig, extra?: Fields) =>
  savedLinksRequest('', config, withBody('POST', { url, ...extra }))

/**
 * Both fields are sent each time, so pass the current value of the one that stays the same.
 */
export const updateSavedLink = (id: string, tags: string[], note: string, config?: ClientConfig) =>
  savedLinksRequest(encoded`/${id}`, config, withBody('PATCH', { tags, note }))

/** Asks the service to fetch its copy of the link again. */
export const retrySavedLink = (id: string, config?: ClientConfig) =>
  savedLinksRequest(encoded`/${id}/retry`, config, withBody('POST', {}))

export const removeSavedLink = (id: string, config?: ClientConfig) =>
  savedLinksRequest(encoded`/${id}`, config, { method: 'DELETE' })

export const openSavedLink = (id: string, config?: ClientConfig) =>
  savedLinksRequest(encoded`/${id}/open`, config, withBody('POST', {}))

/**
 * Sends nothing and adds no base: the result is a path with both ids encoded.
 */
export const savedLinkFilePath = (linkId: string, fileId: string): string =>
  encoded`/api/saved-links/${linkId}/files/${fileId}`
