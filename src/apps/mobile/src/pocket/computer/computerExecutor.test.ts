/*
 * Checks which road a job takes to the computer, by the order of the requests that a fake service
 * records and the token on each. A hello goes to the relay or to a direct door, its answer may
 * offer local addresses to probe, and the run follows on the road that was chosen. Other cases
 * cover the failures that drop a road, the refusals that keep it, the links that name a door and
 * the single id of the device.
 */
import type { PocketJob } from '@corvane/core/pocket/job'
import { settings } from '../../platform/settings'
import { fakeService } from '../../testing/fakeService'
import { fakeSecureStore } from '../../testing/fakeStores'
import { computerExecutor } from './computerExecutor'
import { DEVICE_KEY, keystoreDevice } from './device'
import { type DirectDoor, directDoorFromLink } from './directDoor'

const JOB: PocketJob = { baseSha: 'x', patch: '', entry: 'a.ts', request: { method: 'GET', url: 'u' } }
const RAN = { body: { placement: 'computer', parity: 'real-runtime' } }
const lan = (...addrs: string[]) => ({ machine: 'Studio', lan: { addrs, port: 9, token: 'near' } })

const executor = (direct?: DirectDoor) =>
  computerExecutor(
    { nodeId: 'n', name: 'Listed' },
    {
      relayBase: () => 'https://relay',
      token: () => 'session',
      direct,
      device: async () => ({ id: 'd', name: 'Phone' }),
    },
  )
/**
 * Gives one text for each request, such as `mine:9/pocket/run Bearer near`, so a wrong token shows
 * as well as a wrong address.
 */
const calls = () =>
  fakeService.sent().map(({ url, headers }) => `${url.host}${url.pathname} ${headers.authorization}`)

afterEach(() => jest.useRealTimers())

test('the local road is the first that answers as this computer, and is kept until it fails', async () => {
  jest.useFakeTimers()
  fakeService.on('/hello', ({ url }) => {
    // This promise never settles, so only the 1500 ms limit of a probe gets past this address.
    if (url.hostname === 'silent') return new Promise(() => {})
    if (url.hostname === 'printer') return new Response('<html>')
    if (url.hostname === 'nameless') return { body: {} }
    if (url.hostname === 'other') return { body: { machine: 'Other' } }
    // The relay and `mine` both answer as Studio, which is the match; the search ends there,
    // before `unasked`.
    return { body: lan('silent', 'printer', 'nameless', 'other', 'mine', 'unasked') }
  })
  // The second run fails and drops the local road, so the third has to begin with a hello again.
  fakeService.on('/run', RAN, 'offline', RAN)
  const computer = executor()
  await Promise.all([computer.run(JOB), jest.advanceTimersByTimeAsync(1500)])
  await expect(computer.run(JOB)).rejects.toMatchObject({ name: 'ComputerGone', code: 'network' })
  // This hello offers no local addresses, which leaves the relay for the last run.
  fakeService.on('/hello', { body: {} })
  await computer.run(JOB)
  expect(calls()).toEqual([
    'relay/pocket/hello Bearer session',
    ...['silent', 'printer', 'nameless', 'other', 'mine'].map((host) => `${host}:9/pocket/hello Bearer near`),
    'mine:9/pocket/run Bearer near',
    'mine:9/pocket/run Bearer near',
    'relay/pocket/hello Bearer session',
    'relay/pocket/run Bearer session',
  ])
})

test('a computer without a name is asked over the relay only', async () => {
  fakeService.on('/hello', { body: { ...lan('stranger'), machine: undefined } })
  fakeService.on('/run', RAN)
  await executor().run(JOB)
  expect(calls()).toEqual(['relay/pocket/hello Bearer session', 'relay/pocket/run Bearer session'])
})

test.each([
  [{ status: 404, body: { error: 'node_offline' } }, 'node_offline'],
  [{ status: 502 }, 'http_502'],
  [{ status: 200 }, 'pocket_failed'],
])('after the answer %j the computer is gone', async (answer, code) => {
  // A hello without a body names no machine and no addresses, so the run still goes out over the
  // relay.
  fakeService.on('/hello', { status: 200 })
  fakeService.on('/run', answer)
  await expect(executor().run(JOB)).rejects.toMatchObject({ name: 'ComputerGone', code })
})

test('a silent door is given up', async () => {
  jest.useFakeTimers()
  fakeService.hold('/hello')
  // Both wait together, because the run settles only when the clock is moved.
  await Promise.all([
    expect(executor().run(JOB)).rejects.toThrow('no answer in 110 s'),
    jest.advanceTimersByTimeAsync(110_000),
  ])
})

test('a refusal is a result and keeps the road; a direct door is not probed', async () => {
  const no = { status: 403, body: { error: 'denied', message: 'Not you.' } }
  fakeService.on('/hello', no, { body: lan('near') })
  fakeService.on('/run', no)
  const computer = executor({ base: 'https://door', pass: 'p' })
  const error = { kind: 'unsupported', message: 'Not you.' }
  // The first job is refused at the hello, so no road is kept and the listed name is used. The
  // second gets through the hello and is refused at the run. The third goes straight to the run,
  // which makes four requests for three jobs.
  for (const machine of ['Listed', 'Studio', 'Studio'])
    expect(await computer.run(JOB)).toMatchObject({ machine, error })
  expect(calls()).toEqual(['hello', 'hello', 'run', 'run'].map((door) => `door/pocket/${door} Bearer p`))
})

test('only a link to one of our own origins names a door', () => {
  const base = settings.appOrigins.prod
  // The address is trimmed and cut to its origin, while the pass keeps its spaces.
  expect(directDoorFromLink({ computer: [` ${base}/x `], pass: ' p ' })).toEqual({ base, pass: ' p ' })
  expect(directDoorFromLink({ computer: base })).toBeNull()
  expect(directDoorFromLink({ computer: 'https://elsewhere.example', pass: 'p' })).toBeNull()
})

test('the device gets one id, however many ask at once', async () => {
  const [one, two] = await Promise.all([keystoreDevice(), keystoreDevice()])
  expect(one.id).toMatch(/^[0-9a-f]{64}$/)
  expect([two.id, fakeSecureStore.kept.get(DEVICE_KEY)]).toEqual([one.id, one.id])
})
