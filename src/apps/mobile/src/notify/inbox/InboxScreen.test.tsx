/*
 * Draws the whole inbox over a fake service and checks what a person sees against what was sent.
 * The first tests cover reading notices and answering reminders, in the inbox itself and from the
 * shade, also when replies fail or come late. The last group follows the connection of a phone by
 * code, under fake timers. Replies given for one address are used in their order, so a list such
 * as 401 and then the notices plays a refusal followed by success.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { APP_BASE_URL } from '../../service/origins'
import { noteCookieLeft, readCookieLeft } from '../../session/leftCookie'
import { draw } from '../../testing/draw'
import { signInAs, signOutNow } from '../../testing/fakePerson'
import { reminderAt } from '../../testing/fakeReminders'
import { fakeService } from '../../testing/fakeService'
import { answerFromShade } from '../reminderCopies'
import { InboxScreen } from './InboxScreen'

const LIST = 'GET /api/notifications'
/**
 * Two are unread and one has been read, which is where the count in "All · 2" comes from.
 */
const NOTICES = {
  body: {
    notifications: [
      { id: 'm', kind: 'message', title: 'Hello' },
      {
        id: 'r',
        kind: 'reminder',
        title: 'Tea',
        actions: [{ label: 'Later', href: '/remind/r1/snooze/30' }],
      },
      { id: 'old', kind: 'run', title: 'Finished', readAt: 1 },
    ],
  },
}
const press = async (words: string) => fireEvent.press(await screen.findByText(words))
/**
 * The ids that were reported as read, one body for each request.
 */
const marked = () => fakeService.sent('/read').map(({ body }) => body)

beforeEach(() => {
  signInAs()
  fakeService.on(LIST, NOTICES)
})
// The tests of connecting switch to fake timers, which must not reach the tests after them.
afterEach(() => jest.useRealTimers())

// Opening the message reports `m`. The Messages tab does not show the reminder, yet marking all
// there reports `r` as well.
test('a notice opens its screen, and "Mark all read" reaches beyond the tab', async () => {
  draw(<InboxScreen />)
  await press('Hello')
  expect(router.navigate).toHaveBeenCalledWith('/talk')
  await press('Messages')
  await press('Mark all read')
  await screen.findByText('All')
  expect(marked()).toEqual([{ ids: ['m'] }, { ids: ['r'] }])
})

// Offline leaves the count at 2 with a notice that it is still open. The 404 settles it and brings
// the count to 1, and neither answer sends a read mark.
test('a reminder stays open until the service takes the answer or knows it no more', async () => {
  fakeService.on('/snooze', 'offline', { status: 404 })
  draw(<InboxScreen />)
  await press('Later')
  await screen.findByText(/still open/)
  screen.getByText('All · 2')
  await press('Later')
  await screen.findByText('All · 1')
  expect([screen.queryByText(/still open/), marked()]).toEqual([null, []])
})

test('a reminder that is done although its answer was lost is not said to be open', async () => {
  fakeService.on('/snooze', 'offline')
  // The service has the reminder 30 minutes ahead, just where the snooze would have put it, so the
  // answer must have arrived.
  fakeService.on('GET /api/reminders', {
    body: { reminders: [reminderAt('r1', Date.now() + 30 * 60_000)] },
  })
  draw(<InboxScreen />)
  await press('Later')
  await screen.findByText('All · 1')
  expect(screen.queryByText(/still open/)).toBeNull()
})

test('a reminder that is done in the shade leaves nothing to press in an open inbox', async () => {
  draw(<InboxScreen />)
  await screen.findByText('Later')
  fakeService.on('/ack', { body: {} })
  await act(() => answerFromShade({ reminderId: 'r1', title: 'Tea', href: '' }, { kind: 'ack' }))
  await screen.findByText('All · 1')
  expect([screen.queryByText('Later'), marked()]).toEqual([null, []])
})

test('a reminder that is done in the shade while the inbox loads leaves nothing to press either', async () => {
  // Holds back the reply to the first load until the reminder has been answered. The old list then
  // arrives last and must not bring the reminder back.
  const stale = fakeService.hold(LIST)
  draw(<InboxScreen />)
  await act(async () => {})
  fakeService.on('/ack', { body: {} })
  fakeService.on(LIST, { body: { notices: [] } })
  await act(() => answerFromShade({ reminderId: 'r1', title: 'Tea', href: '' }, { kind: 'ack' }))
  await act(async () => stale(NOTICES))
  await screen.findByText('Nothing here.')
  expect(screen.queryByText('Later')).toBeNull()
})

test('a failed load offers another try, and the next person sees nothing of the last', async () => {
  fakeService.on(LIST, { status: 500 }, NOTICES, { body: {} })
  draw(<InboxScreen />)
  await press('Try again')
  await screen.findByText('Hello')
  act(() => signInAs({ email: 'boris@example.com' }))
  // Checked before the next load has answered: the old notices go with the change of person, not
  // with the new list.
  expect(screen.queryByText('Hello')).toBeNull()
  await screen.findByText('Nothing here.')
})

describe('connecting the phone', () => {
  // Moves the fake clock and lets the promises that wait on it settle, within `act` so that the
  // screen is redrawn.
  const wait = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))
  // Runs after the outer setup and replaces its list: the 401 brings up the card, and the notices
  // wait for the load after a successful connection. Each test starts with the code on screen and
  // polls answered with 'pending'.
  beforeEach(async () => {
    jest.useFakeTimers()
    fakeService.on(LIST, { status: 401 }, NOTICES)
    fakeService.on('/get-session', { body: { user: { email: 'anna@example.com' }, session: {} } })
    fakeService.on('/handoff/start', { body: { deviceCode: 'd', userCode: 'BC-12', pollAfterSeconds: 2 } })
    fakeService.on('/redeem', { body: { status: 'pending' } })
    draw(<InboxScreen />)
    await press('Get a code')
    await screen.findByText('BC-12')
  })

  test.each([
    [{ body: { status: 'ready', url: 'https://app.example/verify' } }, 'Hello', 1],
    [{ body: { status: 'expired' } }, 'The code expired. Try again.', 0],
    ['offline', 'Could not connect. Try again.', 0],
  ] as const)('%j ends in "%s"', async (reply, words, visits) => {
    // The first poll goes out after 2 seconds. The second has not gone by 4 but has by 5, so the
    // pause after a pending answer is longer than the first.
    await wait(4000)
    expect(fakeService.sent('/redeem')).toHaveLength(1)
    fakeService.on('/redeem', reply)
    await wait(1000)
    await screen.findByText(words)
    // The address in a ready reply is visited once; an expired code or a lost connection leads to
    // no visit.
    expect(fakeService.sent('GET /verify')).toHaveLength(visits)
  })

  test('the cookie of somebody who signed out offline is ended first, and stays out of the way', async () => {
    const address = `${APP_BASE_URL}/welcome`
    await noteCookieLeft(true)
    fakeService.on(LIST, { status: 401 }, NOTICES)
    act(signOutNow)
    await press('Get a code')
    fakeService.on('/redeem', { body: { status: 'ready', url: address } })
    fakeService.on('/sign-out', 'offline')
    await wait(2000)
    await screen.findByText('Hello')
    const sent = fakeService.sent()
    // Looks at the request right before the visit: the old session has to be ended first, or the
    // sign-out would hit the new cookie. The visit goes ahead although that sign-out fails
    // offline.
    const at = sent.findIndex(({ line }) => line === 'GET /welcome')
    expect([sent[at - 1]?.line, sent[at]?.credentials]).toEqual(['POST /api/auth/sign-out', 'include'])
    expect(await readCookieLeft()).toBe(false)
  })

  test('a poll that is out when the screen closes is the last', async () => {
    // The poll is still unanswered when the screen unmounts. Its 'pending' would normally lead to
    // another poll, and 10 seconds are ample for one to show.
    const answer = fakeService.hold('/redeem')
    await wait(2000)
    screen.unmount()
    answer({ body: { status: 'pending' } })
    await wait(10_000)
    expect(fakeService.sent('/redeem')).toHaveLength(1)
  })
})
