/*
 * Draws the chip and the limits screen side by side over a fake service, because they share one
 * query and one pin and have to agree. `open` sets the planning answer, signs in, draws both and
 * lets the first read finish. The tests then press, swap the answer or move the fake clock, and
 * compare the words on the screen or the number of requests sent.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { setAppActive } from '../testing/fakeActivity'
import { drawOver, list, machine } from '../testing/fakeMachines'
import { signInAs } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { CapacityButton } from './CapacityButton'
import { LimitsScreen } from './LimitsScreen'

const PLANNING = '/companion/planning'
/**
 * Counts from the fake clock at the moment of the call; a negative number lies in the past.
 */
const inMinutes = (mins: number) => new Date(Date.now() + mins * 60_000).toISOString()
/**
 * With a limit of 100 percent, `available` is also the percent left. `fields` is spread last, so a
 * test can override any default, such as `fresh`.
 */
const pool = (id: string, available: number, fields: object = {}) => ({
  id,
  unit: 'percent',
  limit: 100,
  available,
  fresh: true,
  observedAt: inMinutes(0),
  ...fields,
})
/**
 * The async form lets promises settle between timers, which a request needs before its answer
 * reaches the screen, and `act` applies the resulting state updates.
 */
const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))
const chip = () => screen.getByLabelText(/^AI limits, /)

async function open(
  snapshot: () => object | null,
  machines = [machine('a', { name: 'Studio', online: true })],
) {
  // The snapshot is built anew for each request, so its times are as late as the read itself.
  fakeService.on(PLANNING, () => ({ body: snapshot() }))
  signInAs()
  drawOver(
    list(...machines),
    <>
      <CapacityButton />
      <LimitsScreen />
    </>,
  )
  // The planning read needs the id of a machine, and that comes with the machine list. The second
  // step leaves time for the read that the first one sets off.
  await pass(50)
  await pass(50)
}

beforeEach(() => {
  // Has to come before anything is drawn, or the polling and the clock would run on real timers.
  jest.useFakeTimers()
  jest.spyOn(console, 'warn').mockImplementation(() => undefined)
})
afterEach(() => jest.useRealTimers())

// The second row puts a number where the providers belong and a null among the pools; the account
// must still show, as stale.
test.each([
  ['AI · reporting off', {}, /^No AI account is signed in or saved on Studio\./],
  ['AI · reporting off', { providers: 7, balances: { x: [null, { fresh: true }] } }, 'stale'],
  ['AI · sign in', { providers: [{ connectionId: 'grok-cli', installed: true }] }, 'Sign in on Studio'],
  [
    'AI · reporting off',
    { providers: [{ connectionId: 'claude-cli', authenticated: true, quotaWhy: 'no-session' }] },
    'Open a Claude tab in Corvane on Studio: Claude reports its limits there',
  ],
])('without a window the chip reads "%s"', async (words, snapshot, line) => {
  await open(() => snapshot)
  expect(chip()).toHaveTextContent(words)
  expect(screen.getByText(line)).toBeTruthy()
})

test('a used-up account is a reading, and one that is signed out beside it needs the person', async () => {
  await open(() => ({
    providers: [{ connectionId: 'claude-cli', installed: true }],
    balances: { 'codex-cli:team:b': [pool('main', 0, { resetsAt: inMinutes(90) })] },
  }))
  // Nothing left is still a live window, so the chip says 0% and not "reporting off". The 90
  // minutes to the reset read "1h", and "needs you" comes from the other account, which has no
  // window at all.
  expect(chip()).toHaveTextContent('AI 0% · 1h · needs you')
  for (const text of ['team:b · saved profile', 'used up']) expect(screen.getByText(text)).toBeTruthy()
})

test('the chip shows the tightest window until a group with a fresh one is pinned', async () => {
  await open(() => ({
    balances: { x: [pool('low', 20.9), pool('high', 80), pool('old', 5, { fresh: false })] },
  }))
  // The 20.9 is rounded down, and the stale 5 does not count although it is lower.
  expect(chip()).toHaveTextContent('AI 20%')
  fireEvent.press(screen.getAllByText('Pin to header')[1]!)
  expect(chip()).toHaveTextContent('AI 80%')
  // The pinned button now reads "✓ In header", so the second one left belongs to the stale group.
  // Pinning a group without a live window sends the chip back to the tightest of all.
  fireEvent.press(screen.getAllByText('Pin to header')[1]!)
  expect(chip()).toHaveTextContent('AI 20%')
})

test.each([{ status: 502 }, new Response('<html>')])(
  'a failed read hides the snapshot, untried again, until one succeeds',
  async (failure) => {
    await open(() => ({ balances: { x: [pool('main', 40)] } }))
    fakeService.on(PLANNING, failure, { body: { balances: { x: [pool('main', 39)] } } })
    fireEvent.press(screen.getByText('Refresh'))
    // Five seconds would be enough for an automatic retry to fetch the good answer, so the failure
    // line proves that none was made. The next 11 seconds pass the 15-second poll, which brings
    // 39%.
    await pass(5000)
    expect(screen.getByText(/^Could not read the limits/)).toBeTruthy()
    expect(chip()).toHaveTextContent('AI · reporting off')
    await pass(11_000)
    expect(chip()).toHaveTextContent('AI 39%')
  },
)

test('a machine that never answered keeps its failure line while it is asked again', async () => {
  await open(() => null)
  // This promise does not settle, so the second read stays under way and "Reading…" has to stand
  // together with the older failure.
  fakeService.on(PLANNING, () => new Promise<Response>(() => {}))
  await pass(16_000)
  expect(screen.getByText('Reading…')).toBeTruthy()
  expect(screen.getByText(/^Could not read the limits/)).toBeTruthy()
})

test('two readers share one read, and none is made in the background', async () => {
  await open(() => ({}))
  await pass(15_000)
  act(() => setAppActive(false))
  await pass(60_000)
  // One read on opening and one from the poll at 15 seconds, although two components use the hook.
  // The minute in the background adds none.
  expect(fakeService.sent(PLANNING)).toHaveLength(2)
  act(() => setAppActive(true))
  // The last reading is older than the 10 seconds for which it counts as current, so the return to
  // the app reads at once.
  await pass(50)
  expect(fakeService.sent(PLANNING)).toHaveLength(3)
})

test('without a machine nothing is read', async () => {
  await open(() => ({}), [])
  expect(screen.getByRole('button', { name: 'Refresh' })).toBeDisabled()
  expect(fakeService.sent(PLANNING)).toEqual([])
})

test('the last twenty reservations show, the newest first, and a passed lease reads expired', async () => {
  // The leases run from 20 minutes ago for task0 to 9 minutes ahead for task29. The last twenty
  // are task10 to task29, so the list ends with a lease that ran out 10 minutes ago.
  const reservations = Array.from({ length: 30 }, (_, n) => ({
    requestId: `r${n}`,
    taskId: `task${n}`,
    state: 'held',
    expiresAt: inMinutes(n - 20),
  }))
  await open(() => ({ reservations }))
  const shown = screen.getAllByText(/^task\d/).map(({ props }) => props.children)
  expect([shown.length, shown[0], shown.at(-1)]).toEqual([20, 'task29 · held', 'task10 · expired'])
})
