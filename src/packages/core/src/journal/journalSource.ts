/*
 * Wraps a runner's journal, decision and session endpoints in one client, where each method sends
 * one request and reads the part of the answer it needs. Only append can send two, because it
 * adapts to runners that do not know the newer event fields. What it learns is held in a flag
 * shared by all later appends of the same client.
 */
import { sessionList } from '../agents/threads'
import type { Transport } from '../bridge'
import { failureText } from '../failureText'
import { encoded } from '../http'
import { type Fields, fieldsOf } from '../json'
import { runnerPeer } from '../machines/runnerPeers'
import { field, fields, or, rows, text } from '../read'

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
export function journalSource(base: string, token = '', transport?: Transport) {
  const runner = runnerPeer(base, token, transport)
  // A limit of 0 becomes null and is not sent, so it means that no limit was asked for.
  const filterQuery = ({ status, project, source, limit, history }: JournalFilter) => ({
    status,
    project,
    source,
    limit: limit || null,
    history,
  })
  const post = (event: Fields) => runner.json('POST', '/journal/events', { body: event, read: fieldsOf })

  // Set once and never cleared, so a runner that learns the fields later gets them only from a new
  // client.
  let refusesNewerFields = false

  return {
    list: (filter: JournalFilter = {}) =>
      runner.json('GET', '/journal/events', {
        query: filterQuery(filter),
        read: field('events', rows(fields)),
      }),
    /** The decisions that were promoted into the repository. */
    promoted: (workspace: string) =>
      runner.json('GET', encoded`/workspaces/${workspace}/decisions`, {
        read: field('decisions', rows(fields)),
      }),
    /** Writes a decision into the repository and gives its path there. */
    promote: (workspace: string, decisionId: string) =>
      runner.json('POST', encoded`/workspaces/${workspace}/decisions/${decisionId}/promote`, {
        read: field('path', or(text, '')),
      }),
    async append(event: Fields): Promise<Fields> {
      // The copy lacks both fields, even if the runner refuses just one of them.
      const { surface: _, actor: __, ...older } = event
      if (!NEWER_EVENT_FIELDS.some((name) => name in event)) return post(event)
      if (refusesNewerFields) return post(older)
      try {
        return await post(event)
      } catch (failure) {
        const said = failureText(failure)
        // The refusal is recognised by its wording, for example: unknown field "actor". Any other
        // failure is rethrown, so that a forbidden event is not sent twice.
        if (!NEWER_EVENT_FIELDS.some((name) => said.includes(`unknown field "${name}"`))) throw failure
        // Set before the second post, so the lesson holds even if that post fails.
        refusesNewerFields = true
        await post(older)
        // The caller gets its full event here, including the fields that the runner did not
        // receive. The other paths return the runner's answer.
        return event
      }
    },
    stats: (filter: JournalFilter = {}) =>
      runner.json('GET', '/journal/stats', { query: filterQuery(filter) }),
    sessions: ({ project, limit }: { project?: string; limit?: number } = {}) =>
      runner.json('GET', '/journal/sessions', {
        query: { project, limit: limit || null },
        read: sessionList,
      }),
    /** What was said in one agent session, given by its path. */
    said: (path: string, limit?: number) =>
      runner.json('GET', '/journal/sessions/said', {
        query: { path, limit: limit || null },
        read: field('said', rows(fields)),
      }),
  }
}
