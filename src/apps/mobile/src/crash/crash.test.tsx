/*
 * Takes a crash from the thrown value to the report about it. Records are built with crashRecord,
 * kept under one key of the fake secure store, read back with lastCrash, and sent or dropped when
 * CrashRecall is drawn. The last tests draw the two error boundaries and press their buttons. The
 * fake service and store are shared module objects, so a test sets the answers or failures it
 * needs before it draws.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'
import { STRINGS } from '../languages/useT'
import { draw } from '../testing/draw'
import { setRoute } from '../testing/fakeRouter'
import { fakeService } from '../testing/fakeService'
import { fakeSecureStore } from '../testing/fakeStores'
import { untilCalm } from '../testing/untilCalm'
import { CrashBoundary } from './CrashBoundary'
import { CrashRecall } from './CrashRecall'
import { crashRecord, crashReportText } from './crashRecord'
import { installCrashReporter, lastCrash, rememberCrash } from './lastCrash'
import { RouteErrorBoundary } from './RouteErrorBoundary'

const NOTE = 'POST /api/admin/notes'
const SHARES = { body: { current: { diagnostics: true } } }
const KEPT = { body: { note: { id: 'n1' } } }

// An empty message does not count as a message: the TypeError falls back to its text form,
// 'TypeError'. Object.create(null) has no toString, so String() throws on it and the fixed words
// take over.
test.each([
  ['a text', 'broken', 'broken'],
  ['nothing', null, 'unknown error'],
  ['what has no text form', Object.create(null), 'unknown error'],
  ['an error without words', new TypeError(''), 'TypeError'],
  ['a long error', new Error('x'.repeat(1000)), 'x'.repeat(400)],
])('the message of %s', (_, thrown, message) => {
  expect(crashRecord(thrown).message).toBe(message)
})

test('a report holds the first lines of the stack, and no empty facts', () => {
  // Thirty lines, of which the first twelve are taken: ' a ', the empty one and ten of the b
  // lines. The empty one is dropped after the cut, so the report shows a and ten b, not eleven.
  const stack = [' a ', '', ...Array(28).fill('b')].join('\n')
  const record = crashRecord(Object.assign(new Error('boom'), { stack }), { at: 0, version: '1.2' })
  expect(crashReportText(record)).toBe(
    `The app closed itself: Error: boom\nWhen: 1970-01-01T00:00:00.000Z\nv1.2\n\na${'\nb'.repeat(10)}`,
  )
})

test('every error reaches the earlier handler, and only a fatal one is kept, before the process can end', async () => {
  const original = ErrorUtils.getGlobalHandler()
  const earlier = jest.fn()
  const where = jest.fn(() => '/tasks')
  ErrorUtils.setGlobalHandler(earlier)
  installCrashReporter(where, { version: '1', id: '1 (2)' })
  // The second call must change nothing. If it were wrapped around the first, the earlier handler
  // would be called more often and the route could become '/other'.
  installCrashReporter(() => '/other', { version: '1', id: '1 (2)' })
  const handle = ErrorUtils.getGlobalHandler()
  // The wrapped handler is held in a variable, so the real one goes back before any error is
  // raised, and a failing expectation does not end up in the mock.
  ErrorUtils.setGlobalHandler(original)
  handle(new Error('fatal'), true)
  // Read without an await: the record has to be in the store by the time the handler returns.
  expect(fakeSecureStore.kept.get('corvane.crash.last.v1')).toContain('fatal')
  handle(new Error('slight'), false)
  // Now the route lookup throws inside the handler. The error must still be passed on, which makes
  // three calls, and the record of 'fatal' must be left as it was.
  where.mockImplementation(() => JSON.parse('{'))
  handle(new Error('unrecorded'), true)
  expect(earlier).toHaveBeenCalledTimes(3)
  expect(await lastCrash()).toMatchObject({ message: 'fatal', route: '/tasks', build: '1 (2)' })
})

test.each([
  ['shared', '', SHARES, KEPT, { requests: 2, stays: false }],
  ['not shared', '', { body: {} }, KEPT, { requests: 1, stays: false }],
  ['of unknown consent', '', { status: 500 }, KEPT, { requests: 1, stays: true }],
  ['refused by the service', '', SHARES, { status: 503 }, { requests: 2, stays: true }],
  ['of another build', 'older', SHARES, KEPT, { requests: 0, stays: false }],
])('the recall of a crash that is %s', async (_, build, consent, note, outcome) => {
  fakeService.on('/api/consent', consent)
  fakeService.on(NOTE, note)
  await rememberCrash(crashRecord('boom', { build }))
  draw(<CrashRecall />)
  // waitFor passes as soon as the number is reached, and at once when it is 0. The count is
  // therefore taken again once things are calm, to catch a request too many.
  await waitFor(() => expect(fakeService.sent()).toHaveLength(outcome.requests))
  await untilCalm()
  expect({ requests: fakeService.sent().length, stays: !!(await lastCrash()) }).toEqual(outcome)
})

// A crash that was sent but could not be deleted would be sent again at each start, so a failed
// removal has to stop the note. Consent is asked for all the same.
test('a crash that cannot be deleted is not sent, at this start or the next', async () => {
  fakeService.on('/api/consent', SHARES)
  await rememberCrash(crashRecord('boom'))
  fakeSecureStore.failing.add('remove')
  draw(<CrashRecall />)
  await waitFor(() => expect(fakeService.sent('/api/consent')).toHaveLength(1))
  await untilCalm()
  expect(fakeService.sent(NOTE)).toHaveLength(0)
})

test('a crash that comes while an older one is on its way stays', async () => {
  fakeService.on('/api/consent', SHARES)
  // Holds back the answer to the note, so that the newer crash is stored while the older one is
  // still being sent.
  const answer = fakeService.hold(NOTE)
  await rememberCrash(crashRecord('older'))
  draw(<CrashRecall />)
  await waitFor(() => expect(fakeService.sent(NOTE)).toHaveLength(1))
  await rememberCrash(crashRecord('newer'))
  answer(KEPT)
  await untilCalm()
  expect(await lastCrash()).toMatchObject({ message: 'newer' })
})

// The first text is not JSON. The second is, but its message is a number, and message is the one
// field of the stored form without a fallback.
test.each(['{', '{"message":1}'])('the stored %s is no crash', async (stored) => {
  fakeSecureStore.kept.set('corvane.crash.last.v1', stored)
  expect(await lastCrash()).toBeNull()
})

test('the crash page keeps the crash, and its way home clears the error', async () => {
  const retry = jest.fn()
  setRoute({ pathname: '/tasks' })
  draw(<RouteErrorBoundary error={new Error('boom')} retry={retry} />)
  expect(screen.getByText(STRINGS['crash.detailsInReport'].en)).toBeTruthy()
  fireEvent.press(screen.getByText('Go to Home'))
  expect(router.replace).toHaveBeenCalledWith('/')
  expect(retry).toHaveBeenCalled()
  // The route changes before the record is read, so '/tasks' below shows that the path was taken
  // at the time of the crash.
  act(() => setRoute({ pathname: '/' }))
  expect(await lastCrash()).toMatchObject({ route: '/tasks' })
  draw(<RouteErrorBoundary error={new Error('at home')} retry={retry} />)
  expect(screen.queryByText('Go to Home')).toBeNull()
})

/**
 * One error object for every render, so name, message and stack, which sameCrash compares, cannot
 * differ between two failures.
 */
const FAILURE = new Error('boom')
function Broken(): never {
  throw FAILURE
}

test('a crash that comes straight back is said to; two presses make one report', async () => {
  const onReport = jest.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue(undefined)
  draw(
    <CrashBoundary onReport={onReport}>
      <Broken />
    </CrashBoundary>,
  )
  fireEvent.press(screen.getByText('Try again'))
  expect(screen.getByText('This screen keeps failing')).toBeTruthy()
  fireEvent.press(screen.getByText('Send report'))
  // Pressed while the first report is still open: this must not call onReport again. The two calls
  // counted below are the failed one and the retry.
  fireEvent.press(screen.getByText('Sending…'))
  fireEvent.press(await screen.findByText('Retry report'))
  await screen.findByText('Report sent')
  expect(onReport).toHaveBeenCalledTimes(2)
})
