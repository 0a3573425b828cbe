/*
 * Wraps the journal, decision and session paths of one runner in an object whose methods share a
 * single `call`, bound to the base address, token and transport. Listings go through `list`, which
 * takes the rows out of a named field of the answer. The methods keep no state except for
 * `append`, which remembers for the life of the client that the runner refused the newer event
 * fields.
 */
import { bridgedFetch, type Transport } from '../bridge'
import { jsonRequest, queryOf } from '../http'
import { type Fields, listOf, textOf } from '../json'
import { runnerJson } from '../machines/runnerCalls'
import type { SessionEntry } from './threads'

export interface JournalFilter {
  status?: string
  project?: string
  source?: string
  limit?: number
  history?: boolean
}

// Older runners refuse events that carry them.
const NEWER_EVENT_FIELDS = ['surface', 'actor']

/** A client of the record that a machine's runner keeps of the work there. */
export function journalSource(base: string, token = '', transport: Transport = bridgedFetch) {
  const call = runnerJson(base, token, transport)
  const decisions = (workspace: string) => `/workspaces/${encodeURIComponent(workspace)}/decisions`
  const filterQuery = ({ status, project, source, limit, history }: JournalFilter) =>
    queryOf({ status, project, source, limit, history: history ? '1' : undefined })
  // The answer may be undefined, hence the `?.` before the field is read.
  const list = async <T>(path: string, field: string): Promise<T[]> =>
    listOf((await call<Fields | undefined>(path))?.[field])

  // Once set it stays set, so later events go out in the older form at once instead of failing
  // first.
  let refusesNewerFields = false

  return {
    list: (filter: JournalFilter = {}) => list<Fields>(`/journal/events${filterQuery(filter)}`, 'events'),
    /** The decisions that were promoted into the repository. */
    promoted: (workspace: string) => list<Fields>(decisions(workspace), 'decisions'),
    /** Writes a decision into the repository and gives its path there. */
    async promote(workspace: string, decisionId: string): Promise<string> {
      const path = `${decisions(workspace)}/${encodeURIComponent(decisionId)}/promote`
      return textOf((await call<Fields>(path, { method: 'POST' })).path) ?? ''
    },
    async append(event: Fields): Promise<Fields> {
      const post = (sent: Fields) => call<Fields>('/journal/events', jsonRequest('POST', sent))
      // Presence counts, not the value: an event with `actor: undefined` is newer too.
      const isNewer = NEWER_EVENT_FIELDS.some((field) => field in event)
      const { surface: _, actor: __, ...older } = event
      if (!isNewer) return post(event)
      if (refusesNewerFields) return post(older)
      try {
        return await post(event)
      } catch (failure) {
        const said = failure instanceof Error ? failure.message : ''
        // Just a refusal that names one of these fields leads to a second try; another failure,
        // such as a lost connection, goes to the caller. Both fields are dropped even if the
        // runner names one.
        if (!NEWER_EVENT_FIELDS.some((field) => said.includes(`unknown field "${field}"`))) throw failure
        refusesNewerFields = true
        await post(older)
        // The caller gets its own event back, with the fields that the runner did not take, and
        // not the runner's answer.
        return event
      }
    },
    stats: (filter: JournalFilter = {}) => call<unknown>(`/journal/stats${filterQuery(filter)}`),
    sessions: ({ project, limit }: { project?: string; limit?: number } = {}) =>
      list<SessionEntry>(`/journal/sessions${queryOf({ project, limit })}`, 'sessions'),
    /** What was said in one agent session, given by its path. */
    said: (path: string, limit?: number) =>
      list<Fields>(`/journal/sessions/said${queryOf({ path, limit })}`, 'said'),
  }
}

export type JournalSource = ReturnType<typeof journalSource>
