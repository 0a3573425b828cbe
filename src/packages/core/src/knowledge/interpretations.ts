/*
 * Talks to the library service about saved links, notes and their interpretations. All requests
 * pass through ask, which sets the headers and the time limit and turns a failed answer into a
 * Refusal.
 */
import { platformFetch } from '../bridge'
import { type ClientConfig, libraryPeer } from '../capture/clientConfig'
import { encoded } from '../http'
import { jsonOf, type RequestOptions } from '../peer'
import { fields, list, record } from '../read'
import { Refusal } from '../refusal'

const LIMIT_MS = 30_000

/**
 * Project p1 and node x9 give 'note:p1|x9'.
 */
export const noteSubject = ({ project, node }: { project: string; node: string }) => `note:${project}|${node}`
export const linkSubject = ({ id }: { id: string }) => `link:${id}`

async function ask(
  config: ClientConfig,
  method: string,
  path: string,
  { body, signal }: RequestOptions = {},
) {
  // A signal from the caller replaces the 30 second limit instead of adding to it, so such a
  // caller has to bring its own timeout.
  const answer = await libraryPeer(config, { transport: config.fetchImpl ?? platformFetch }).answer(
    method,
    path,
    {
      body,
      headers: { 'content-type': 'application/json' },
      signal: signal ?? AbortSignal.timeout(LIMIT_MS),
    },
  )
  // Parsed before the status is checked, so an HTML error page fails as something that is not JSON
  // and not with its status.
  const value = jsonOf(answer)
  if (!answer.ok)
    throw new Refusal(answer.message || `Interpretations unavailable (${answer.status})`, answer)
  return value
}

/**
 * Both lists must be there: an answer with links but no notes counts as no answer.
 */
const searchAnswer = record({ links: list(fields), notes: list(fields) })

/** Searches the saved links and notes on the service. */
export async function searchLibrary(q: string, config: ClientConfig = {}, signal?: AbortSignal) {
  const found = searchAnswer(
    await ask(config, 'GET', `/api/library/search?${new URLSearchParams({ q })}`, { signal }),
  )
  if (!found) throw new Refusal('Library search is unavailable.')
  return found
}

export const listInterpretations = (subject: string, config: ClientConfig = {}, signal?: AbortSignal) =>
  ask(config, 'GET', `/api/interpretations?${new URLSearchParams({ subject })}`, { signal })

export const putInterpretation = (interpretation: object, config: ClientConfig = {}) =>
  ask(config, 'POST', '/api/interpretations', { body: interpretation })

/**
 * The id is escaped for the path, so 'i/' is sent as 'i%2F' and does not add a segment.
 */
export const removeInterpretation = (id: string, config: ClientConfig = {}) =>
  ask(config, 'DELETE', encoded`/api/interpretations/${id}`)
