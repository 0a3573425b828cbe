/*
 * Checks the pure functions that turn a machine's sessions into list rows, fold the answers of a
 * poll into a transcript, and build the address of a run's event stream. Two small factories make
 * sessions and items with just the fields a case is about. Nothing is drawn or fetched: a test
 * calls the function and compares what it returns.
 */
import type { SessionEntry, TranscriptItem } from '@corvane/core/agents/threads'
import { runEventsUrl } from './relayedStreams'
import {
  applyThreadAnswer,
  EMPTY_THREAD,
  mergeThreadItems,
  type ThreadState,
  tagWorkspace,
  threadPollStops,
  threadRows,
} from './threads'

const entry = (id: string, more: Partial<SessionEntry> = {}): SessionEntry => ({
  id,
  workspaceId: 'w',
  kind: 'agent',
  agent: 'claude',
  ...more,
})
const item = (seq: number, text = ''): TranscriptItem => ({ seq, kind: 'assistant', text })

test('a machine lists its conversations and shells, newest first and each once', () => {
  const rows = threadRows([
    entry('old', { lastActivity: '2026-01-01T00:00:00Z', title: ' Fix it ' }),
    entry('unknown'),
    entry('ended', { kind: 'record' }),
    entry('same', { lastActivity: '2026-01-02T00:00:00Z' }),
    entry('same', { kind: 'shell', lastActivity: '2026-01-03T00:00:00Z' }),
    entry('same', { title: 'again' }),
  ])
  // A row is keyed by workspace, kind and id, so the agent and the shell called `same` both stay,
  // while the third `same` repeats the agent's key and loses to the first, title included. The
  // `record` is left out, and the row without a time comes last.
  expect(rows.map((row) => [row.id, row.chat, row.shellSid, row.title])).toEqual([
    ['same', false, 'same', ''],
    ['same', true, undefined, ''],
    ['old', true, undefined, 'Fix it'],
    ['unknown', true, undefined, ''],
  ])
})

test.each([
  ['/home/me/shop/', 'shop'],
  ['/', '/'],
  ['', 'w'],
  [undefined, 'w'],
])('the project %p is shown as %p', (project, shown) => {
  // An empty project name falls back to the workspace id, here `w` from the factory.
  expect(threadRows([entry('a', { project })])[0]?.project).toBe(shown)
})

test('entries read for one workspace belong to it', () => {
  expect(tagWorkspace('w2', [entry('a')])[0]?.workspaceId).toBe('w2')
})

test('pages are merged in the order of the transcript, whatever order they come in', () => {
  const items = [item(2, 'old'), item(5)]
  // The added items come after the old ones in the map, so for `seq` 2 the new text wins; sorting
  // then gives 2, 3, 5.
  expect(mergeThreadItems(items, [item(3), item(2, 'new')])).toEqual([item(2, 'new'), item(3), item(5)])
  // `toBe` asks for the very same array: a poll without news must not look like a change.
  expect(mergeThreadItems(items, [])).toBe(items)
})

test('a page moves the cursor only forwards and ends a problem', () => {
  const state: ThreadState = {
    ...EMPTY_THREAD,
    items: [item(1)],
    cursor: 9,
    model: 'opus',
    problem: 'forbidden',
    forbiddenReason: 'x',
  }
  const page = { items: [item(2)], next: 4, live: true, busy: false }
  // The cursor is max(9, 4) = 9, so a late page cannot make the phone read old items again. The
  // page names no model, and `opus` stays.
  const next = applyThreadAnswer(state, { kind: 'ok', value: page })
  expect(next).toMatchObject({
    items: [item(1), item(2)],
    cursor: 9,
    live: true,
    model: 'opus',
    loaded: true,
  })
  expect(next.problem).toBeNull()
  // The `ok` case builds its state from scratch instead of spreading the old one, which is what
  // removes the reason.
  expect(next).not.toHaveProperty('forbiddenReason')
})

test('a failed answer keeps what was read, and only some failures end the reading', () => {
  const state = { ...EMPTY_THREAD, items: [item(1)], cursor: 1 }
  const forbidden = applyThreadAnswer(state, { kind: 'forbidden', reason: 'not yours' })
  expect(forbidden).toEqual({ ...state, problem: 'forbidden', forbiddenReason: 'not yours' })
  expect(threadPollStops(forbidden)).toBe(true)
  // `unreachable` is recorded as a problem too, but polling goes on, since the machine may come
  // back.
  expect(threadPollStops(applyThreadAnswer(state, { kind: 'unreachable' }))).toBe(false)
  expect(applyThreadAnswer(forbidden, { kind: 'session_live' })).toMatchObject({
    live: true,
    problem: null,
    cursor: 1,
  })
})

test('the event stream of a run', () => {
  // The ids are encoded one by one, so the slash in `r/1` becomes `%2F` and does not split the
  // path.
  expect(runEventsUrl(' https://hub.example/ ', 'a b', 'r/1')).toBe(
    'https://hub.example/api/nodes/a%20b/runs/r%2F1/events',
  )
})
