/*
 * Sends presses and pushes through the listener and the background task, and checks what reaches
 * the fake service, the shade and navigation. Presses from both routes meet in respond, which does
 * the work of one press once, waits until the session is restored and answers only for somebody
 * signed in. Tests of slow or silent connections use fake timers, and return to real ones before
 * they compare.
 */
import { readResponse } from '../platform/notifications/notificationResponse'
import { useSessionStore } from '../session/sessionStore'
import { saveSession } from '../session/storedSession'
import { fakeShade } from '../testing/fakeNotifications'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { answerInBackground, onNotificationTap } from './taps'

/**
 * Presses are remembered for 3000 ms, across tests too. The identifier is always 'n', so the date
 * alone sets apart two presses of the same button with the same data.
 */
let date = 0
/** A press as Android hands it to the background task. */
const press = (actionIdentifier: string, data: object) => ({
  actionIdentifier,
  notification: {
    date: date++,
    request: { identifier: 'n', content: { title: 'Tea', dataString: JSON.stringify(data) } },
  },
})

/**
 * Gives the paths that were opened. They can be read without an await, because respond reaches
 * navigate before anything in it pauses.
 */
function tellListener(sent: object) {
  const navigate = jest.fn()
  const stop = onNotificationTap(navigate)
  for (const listener of fakeShade.responseListeners) listener(readResponse(sent)!)
  stop()
  return navigate.mock.calls.flat()
}

beforeEach(() => signInAs())

test.each([
  ['approve', { status: 200 }, 'Approved', 'reached the agent'],
  ['reject', { status: 204 }, 'Rejected', 'reached the agent'],
  ['approve', { status: 428 }, 'Open Corvane to approve', 'whole action'],
  ['approve', { status: 409 }, 'Already answered', 'Another device'],
  ['approve', { status: 403 }, 'Connect this phone again', 'scan the code'],
  ['approve', { status: 500 }, 'Verdict did not go through', 'Open Corvane'],
  ['approve', 'offline', 'Verdict did not go through', 'No connection'],
] as const)('%s answered %j is sent once and shows "%s"', async (action, reply, title, words) => {
  fakeService.on('/answer', reply)
  // The same press goes both ways. The background call gets the promise of the listener's work, so
  // awaiting it covers both, and a single POST is expected. The slash in a/1 has to arrive
  // encoded.
  const sent = press(action, { askId: 'a/1', digest: 'd', href: '/zavivedod' })
  expect(tellListener(sent)).toEqual([])
  await answerInBackground(sent)
  expect(fakeService.sent(/POST/)).toMatchObject([
    { line: 'POST /api/ask/a%2F1/answer', body: { approved: action === 'approve', expectedDigest: 'd' } },
  ])
  expect(fakeShade.shown).toMatchObject([{ title, body: expect.stringContaining(words) }])
})

test('a verdict whose answer was lost is told as given when the ask is open no more, on a slow phone too', async () => {
  jest.useFakeTimers()
  fakeService.on('/answer', 'offline')
  const list = fakeService.hold('GET /api/ask')
  const done = answerInBackground(press('approve', { askId: 'a' }))
  // Five seconds is more than CHECK_MS (2000) but within ANSWER_LIMIT_MS (8000), so a check cut to
  // its least time would have given up by now.
  await jest.advanceTimersByTimeAsync(5000)
  list({ body: { asks: [{ id: 'other' }] } })
  await done
  jest.useRealTimers()
  expect(fakeShade.shown).toMatchObject([{ title: 'Approved' }])
})

// A button that lacks a usable id, such as approve without askId or a reminderId that is a number,
// counts as a plain tap and opens its path. Addresses outside the app open nothing.
test.each([
  ['tap', { askId: 'a', href: '/runs' }, ['/runs']],
  ['approve', { href: '/runs' }, ['/runs']],
  ['reminder.done', { reminderId: 7, href: '/calendar' }, ['/calendar']],
  ['tap', { href: 'https://elsewhere.example' }, []],
  ['tap', { href: '//elsewhere.example' }, []],
])('%s on %j opens %j', (action, data, opened) => {
  expect([tellListener(press(action, data)), fakeService.sent()]).toEqual([opened, []])
})

test('a button that starts the app answers as the stored person', async () => {
  await saveSession({ mode: 'token', token: 'kept', orgId: null, email: 'anna@example.com' })
  // With the status at loading, respond has to restore the stored session before it answers; the
  // kept token in the request shows that it did.
  useSessionStore.setState({ status: 'loading', mode: null, email: null })
  fakeService.on('', 'offline')
  await answerInBackground(press('reminder.snooze10', { reminderId: 'r1' }))
  expect(fakeService.sent('/snooze')).toMatchObject([
    { headers: { authorization: 'Bearer kept' }, body: { id: 'r1', minutes: 10 } },
  ])
  // The snooze failed, so the phone holds a copy itself. Only a flag of false forbids that; null,
  // as in an app that has just started, does not.
  expect(fakeShade.scheduled.get('rem:r1')).toMatchObject({
    title: 'Tea',
    data: { held: true, href: '/calendar' },
  })
})

test('after a sign-out the buttons that are left in the shade do nothing', async () => {
  signOutNow()
  // Nobody is signed in, so respond drops the answer before any request, notice or copy is made.
  for (const action of ['approve', 'reject']) await answerInBackground(press(action, { askId: 'a' }))
  await answerInBackground(press('reminder.snooze5', { reminderId: 'r1' }))
  expect([fakeService.sent(), fakeShade.shown, fakeShade.scheduled.size]).toEqual([[], [], 0])
})

test('on a connection that stays silent, a verdict is told as failed and a snooze is kept by the phone', async () => {
  jest.useFakeTimers()
  fakeService.hold('')
  void answerInBackground(press('approve', { askId: 'a' }))
  void answerInBackground(press('reminder.snooze5', { reminderId: 'r1' }))
  // The snooze waits 6000 ms for its answer and then 2000 ms for the check, 8000 in all, so 9000
  // is past the end of both.
  await jest.advanceTimersByTimeAsync(9000)
  jest.useRealTimers()
  expect(fakeShade.shown).toMatchObject([{ title: 'Verdict did not go through' }])
  expect(fakeShade.scheduled.get('rem:r1')).toMatchObject({ data: { held: true } })
})

test('a push hushes a reminder also while the app is closed', async () => {
  fakeShade.shown.push({ identifier: 'n', title: 'Tea', body: '', data: { reminderId: 'r1' } })
  // With no notification there is no press to read, so the data goes to hush, which dismisses the
  // banner of r1.
  await answerInBackground({ notification: null, data: { dataString: '{"dismiss":"r1"}' } })
  expect(fakeShade.shown).toEqual([])
})
