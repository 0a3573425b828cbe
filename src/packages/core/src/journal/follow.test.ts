/*
 * Exercises the journal follower, the watcher that moves it between machines, and the debouncer,
 * all without a network. The follow helper records reports and waits in one log, so that a test
 * can compare their exact order. Scripted answers stand in for the runner, over HTTP or over a
 * bridge, and the sleep is replaced so that long waits pass at once. Only the stopping test uses
 * the real sleep.
 */
import type { RunnerTextHandlers } from '../bridge'
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { type FollowOptions, followJournal } from './follow'
import { type JournalMachine, settled, watchJournalOf } from './watch'

const stream = (body: string): FakeAnswer => ({
  body,
  headers: { 'content-type': 'text/event-stream; charset=utf-8' },
})

/** Everything that a follower reports, with its waits, until it has waited this often. */
function follow(waits: number, options: Partial<FollowOptions>): Promise<unknown[]> {
  const log: unknown[] = []
  let left = waits
  return new Promise((resolve) => {
    const stop = followJournal('http://m/', 't', {
      onEntry: ({ id }, place) => {
        log.push(`${id} at ${place}`)
        // The throw shows that a failing reader does not end the stream: 'b' still arrives after
        // 'a'.
        throw new Error('a careless reader')
      },
      onGap: (reason) => log.push(`gap ${reason}`),
      onState: (state) => (state === 'stopped' ? resolve(log) : log.push(state)),
      async sleep(ms) {
        log.push(ms)
        // The follower sleeps only after an awaited attempt, so stop is assigned by now. Stopping
        // leads to the 'stopped' report, which resolves the promise with the log.
        if (--left === 0) stop()
      },
      ...options,
    })
  })
}

// Entry 'a' has no id and keeps the starting place 7, while 00042 reads as 42. The id x is no
// number and its data is no JSON, so that block yields nothing. A gap without data has an empty
// reason. The last block lacks its closing blank line, so the next attempt resumes behind 43 and
// not 44. 'waiting' appears once because an unchanged state is not reported again.
test('entries and gaps are handed over, and the next attempt resumes behind them', async () => {
  const peer = fakePeer(
    stream(
      'data: {"id":"a"}\n\nid: 00042\r\ndata: {"id":"b"}\r\n\r\nid: x\ndata: {\n\nevent: gap\n\nid: 43\nevent: gap\ndata: {"reason":"old"}\n\nid: 44\n',
    ),
    'offline',
  )
  const log = await follow(2, { fetchImpl: peer.transport, after: 7, filter: { project: 'p', status: '' } })
  expect(log).toEqual(['live', 'a at 7', 'b at 42', 'gap ', 'gap old', 'waiting', 2000, 4000])
  expect(peer.sent[1]).toEqual({
    line: 'GET http://m/journal/stream?project=p',
    headers: { accept: 'text/event-stream', authorization: 'Bearer t', 'last-event-id': '43' },
  })
})

// Failed attempts double the wait from 4000 up to 16000, where it stays. A 404, or a success that
// is not an event stream, goes straight to the long recheck.
test.each<[FakeAnswer, unknown[]]>([
  [{ status: 500, body: 'no' }, ['waiting', 4000, 8000, 16_000, 16_000]],
  [{ status: 404 }, ['unsupported', 300_000]],
  [{ body: {} }, ['unsupported', 300_000]],
])('a runner that answers %j', async (answer, log) => {
  expect(await follow(log.length - 1, { fetchImpl: fakePeer(answer).transport })).toEqual(log)
})

// The first text holds a block, so the follower goes live at place 5 and waits 2000. The empty
// text lengthens the wait but does not count as unframed, so the third 'no' is the one that makes
// the outcome final.
test('over the bridge the place is in the query, and text without blocks three times means no stream', async () => {
  const texts = ['id: 5\n\n', 'no', '', 'no', 'no']
  const open = jest.fn((_: string, { onText, onClose }: RunnerTextHandlers) => {
    onText(texts.shift() ?? '')
    onClose()
    return () => {}
  })
  const log = await follow(5, { bridge: { carries: () => true, open } })
  expect(log).toEqual(['live', 'waiting', 2000, 4000, 8000, 16_000, 'unsupported', 300_000])
  expect(open.mock.lastCall?.[0]).toBe('http://m/journal/stream?after=5')
})

test.each(['http', 'bridge', 'sleep'])('stopping ends an open %s at once', async (kind) => {
  const close = jest.fn()
  const headers = { 'content-type': 'text/event-stream' }
  // The 404 leads into the long recheck wait, which the stop must cut short. Its body is cancelled
  // as soon as the status is seen, so close is called once in this case too.
  const status = kind === 'sleep' ? 404 : 200
  await new Promise<void>((resolve) => {
    const stop = followJournal('http://m', '', {
      onEntry: () => {},
      onState: (state) => state === 'stopped' && resolve(),
      fetchImpl: async () => new Response(new ReadableStream({ cancel: close }), { status, headers }),
      bridge: { carries: () => kind === 'bridge', open: () => close },
    })
    setTimeout(stop, 5)
  })
  expect(close).toHaveBeenCalledTimes(1)
})

test('the watcher follows the current machine, and hears no earlier follower', () => {
  const local = { kind: 'local', url: 'http://m', token: 't', key: 'a' }
  let machine: JournalMachine = local
  let changed = () => {}
  const followers: FollowOptions[] = []
  const [stopFollower, drop, onForeign, unsubscribe] = [jest.fn(), jest.fn(), jest.fn(), jest.fn()]
  const stop = watchJournalOf(
    {
      machine: () => machine,
      fold: ({ id }) => id === 'mine',
      drop,
      onMachine(listener) {
        changed = listener
        return unsubscribe
      },
    },
    {
      onForeign,
      follow(_base, _token, options) {
        followers.push(options)
        return stopFollower
      },
    },
  )
  // The loop assigns the outer variable that machine() returns. The copy has the same key and
  // keeps its follower, the cloud machine ends it, and the return to local starts a second one.
  for (machine of [{ ...local }, { ...local, kind: 'cloud' }, local]) changed()
  expect(followers).toHaveLength(2)
  // Both followers report, but the first has been left, so just the second one's 'other' and
  // 'journal_replaced' get through.
  for (const follower of followers) {
    for (const id of ['mine', 'other']) follower.onEntry({ id }, 0)
    for (const reason of ['old', 'journal_replaced']) follower.onGap?.(reason)
  }
  stop()
  expect(onForeign.mock.calls).toEqual([[{ id: 'other' }]])
  expect([drop, stopFollower, unsubscribe].map((fake) => fake.mock.calls.length)).toEqual([1, 2, 1])
})

test('endless pokes fire after the longest wait, then no more often than the gap allows', () => {
  jest.useFakeTimers({ now: 0 })
  const fired: number[] = []
  const { poke, cancel } = settled(() => fired.push(Date.now()), { wait: 100, maxWait: 500, minGap: 1000 })
  // A poke each 50 ms never leaves the 100 ms of quiet, so maxWait fires at 500. The next burst
  // would be due at 1000, but minGap holds it back until 1500. The cancel then drops the firing
  // still pending.
  while (Date.now() < 1600) {
    poke()
    jest.advanceTimersByTime(50)
  }
  cancel()
  jest.runAllTimers()
  jest.useRealTimers()
  expect(fired).toEqual([500, 1500])
})
