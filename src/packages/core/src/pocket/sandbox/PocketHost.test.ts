/*
 * Drives a host with no real page: what it sends is collected as parsed messages, and the test
 * plays the page by calling receive and crashed. Fake timers stand in for the time limits. The
 * cases cover resending after crashes, refusal by an unusable page, progress, silence and a
 * missing relay.
 */
import type { PocketJob } from '../job'
import { PocketHost } from './PocketHost'
import { POCKET_ORIGIN } from './protocol'

const JOB: PocketJob = { baseSha: 'device', patch: '', entry: 'a.ts', request: { method: 'GET', url: 'u' } }

function withPage() {
  const sent: { id: string }[] = []
  const host = new PocketHost((text) => sent.push(JSON.parse(text)))
  const say = (message: object) => host.receive(JSON.stringify(message))
  // Passing false reports a page without WebAssembly, which the host treats as unusable.
  const ready = (wasm = true) =>
    say({ type: 'ready', caps: { origin: POCKET_ORIGIN, indexedDB: true, wasm, worker: true } })
  return { host, sent, say, ready, ids: () => sent.map(({ id }) => id) }
}

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

test('an unsent request survives any number of deaths, a sent one survives one', async () => {
  const { host, ready, ids } = withPage()
  const run = host.runCode('', JOB)
  // Nothing has been sent yet, so these three deaths use up none of the request's attempts.
  for (let death = 0; death < 3; death++) host.crashed()
  ready()
  host.crashed()
  expect(host.inFlight).toBe(1)
  ready()
  host.crashed()
  // The request goes out once after each ready and keeps its id; the second crash after a sending
  // ends it.
  expect(ids()).toEqual(['r1', 'r1'])
  expect((await run).error).toEqual({
    kind: 'exception',
    message: 'the sandbox page crashed 2 times while running this; run it on a computer',
  })
  // Three deaths before the first ready and two after it make 5.
  expect(host.snapshot).toMatchObject({ ready: false, restarts: 5 })
})

test('an unusable page refuses what waits and what comes, until a usable one reports', async () => {
  const { host, ready, ids } = withPage()
  const message = 'the pocket sandbox cannot run on this device: WebAssembly is not available'
  const waiting = host.runFiles({}, JOB)
  ready(false)
  expect((await waiting).error).toEqual({ kind: 'unsupported', message })
  await expect(host.clone('u', 'e')).rejects.toThrow(message)
  ready()
  void host.open('a')
  // The counter is shared by all kinds of request: the run took 1 and the refused clone 2, though
  // neither was sent.
  expect(ids()).toEqual(['o3'])
})

test('progress reaches its clone until the answer has come', async () => {
  const { host, say, ready } = withPage()
  const progress = jest.fn()
  ready()
  const clone = host.clone('u', 'e', progress)
  say({ type: 'progress', id: 'c1', phase: 'p', loaded: 1, total: 2 })
  say({ type: 'repo', id: 'c1', error: 'no such' })
  // The answer has already removed c1, so this late report finds no request and is dropped.
  say({ type: 'progress', id: 'c1', phase: 'late', loaded: 2 })
  await expect(clone).rejects.toThrow('no such')
  expect(progress.mock.calls).toEqual([['p', 1, 2]])
})

test.each([true, false])('a run ends at a limit when the page is silent (ready: %s)', async (isReady) => {
  const { host, ready } = withPage()
  if (isReady) ready()
  const run = host.runCode('', JOB)
  // An unready host has sent nothing, but its limit runs from the request on, so both cases end.
  jest.runAllTimers()
  expect((await run).error?.kind).toBe('timeout')
  expect(host.inFlight).toBe(0)
})

test('a host without a relay tells the page so', () => {
  const { say, sent } = withPage()
  say({ type: 'http', id: 'h', req: { url: 'u', method: 'GET', headers: {} } })
  expect(sent).toEqual([{ type: 'http-result', id: 'h', error: 'this host has no network for git' }])
})
