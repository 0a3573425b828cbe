/*
 * Runs the placing, replacing and dropping of reminder copies against a fake service, a fake shade
 * and a fake person. Tests set what the service replies, start a sync or answer a reminder, then
 * compare the identifiers left in fakeShade. Whether copies are allowed is kept in the module and
 * outlasts a test, so beforeEach allows them anew.
 */
import { act, render, waitFor } from '@testing-library/react-native'
import { scheduleNotification } from '../platform/notifications/notifications'
import { setAppActive } from '../testing/fakeActivity'
import { fakeShade } from '../testing/fakeNotifications'
import { fakePermissions } from '../testing/fakePermissions'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { reminderAt } from '../testing/fakeReminders'
import { fakeService } from '../testing/fakeService'
import { disablePush } from './push'
import { ReminderSync } from './ReminderSync'
import { allowCopies, answerFromShade, syncReminderCopies } from './reminderCopies'

const LIST = 'GET /api/reminders'
const listOf = (...ids: string[]) => ({
  body: { reminders: ids.map((id) => reminderAt(id, Date.now() + 600_000)) },
})
const scheduled = () => [...fakeShade.scheduled.keys()]
const shown = () => fakeShade.shown.map(({ title }) => title)
const TEA = { reminderId: 'a', title: 'Tea', href: '' }
const SNOOZE = { kind: 'snooze', minutes: 5 } as const
const ring = () =>
  fakeShade.shown.push({ identifier: 'push', title: 'Tea', body: '', data: { reminderId: 'a' } })

// Without allowCopies(true) the flag may be null, and then a sync gives up before it asks. The
// person has an orgId so that the first test can show that it is not sent.
beforeEach(() => {
  fakePermissions.notifications = 'granted'
  fakeService.on('/api/reminders/prefs', { body: { prefs: { quietFrom: 0, quietTo: 0, tz: 'UTC' } } })
  fakeService.on(LIST, listOf('a', 'b'))
  signInAs({ orgId: 'harbour' })
  allowCopies(true)
})

test('two syncs make one run, and a changed copy outlives the one that it replaces', async () => {
  const run = syncReminderCopies()
  expect(syncReminderCopies()).toBe(run)
  await run
  // Two requests for two calls, one for the list and one for the quiet hours, show that the second
  // call joined the run.
  expect(fakeService.sent().map(({ headers }) => headers['x-qv-org'])).toEqual([undefined, undefined])
  // The copy of a moves from 600,000 to 900,000 ms ahead under the same identifier, so cancelling
  // after placing would remove the new one. b is no longer listed and goes.
  fakeService.on(LIST, { body: { reminders: [reminderAt('a', Date.now() + 900_000)] } })
  await syncReminderCopies()
  expect(scheduled()).toEqual(['rem:a'])
})

test.each([
  ['it is not known whether copies are allowed', () => allowCopies(null)],
  ['the reminders do not come', () => fakeService.on(LIST, 'offline')],
  ['the quiet hours do not come', () => fakeService.on('/api/reminders/prefs', { status: 500 })],
])('nothing changes while %s', async (_, arrange) => {
  await syncReminderCopies()
  // A sync that went ahead on this list would put rem:c in place of both copies.
  fakeService.on(LIST, listOf('c'))
  arrange()
  await syncReminderCopies()
  expect(scheduled()).toEqual(['rem:a', 'rem:b'])
})

test('a late list holds up no sign-out, and does not reach the next person', async () => {
  const answer = fakeService.hold(LIST)
  const late = syncReminderCopies()
  // sync waits for the permission before it asks, so without this wait the held answer might fall
  // to a later request.
  await waitFor(() => expect(fakeService.sent(LIST)).toHaveLength(1))
  // This resolves while the list is still held, because requests stay outside the queue that
  // cancels. It also clears the current run, so the next sync starts its own instead of joining
  // the held one.
  await disablePush()
  signInAs({ email: 'boris@example.com' })
  allowCopies(true)
  fakeService.on(LIST, listOf('his'))
  await syncReminderCopies()
  answer(listOf('hers'))
  await late
  expect(scheduled()).toEqual(['rem:his'])
})

test('turning push off in the middle of a placement leaves no copy', async () => {
  let turningOff: Promise<void> | undefined
  jest.mocked(scheduleNotification).mockImplementationOnce(async (copy) => {
    // The cancelling queues behind this placement, so it finds the copy that is set below. b is
    // not placed at all, as the loop checks before each copy, hence the single call.
    turningOff = disablePush()
    await new Promise((resolve) => setTimeout(resolve))
    fakeShade.scheduled.set(copy.identifier, copy)
  })
  await syncReminderCopies()
  await turningOff
  expect(scheduled()).toEqual([])
  expect(scheduleNotification).toHaveBeenCalledTimes(1)
})

// An accepted ack clears a and syncs, and the list still has a, so its copy returns; a 404 clears
// without a sync. A failed ack leaves the banner and adds a notice, while a failed snooze swaps
// the banner for a held copy.
test.each([
  [{ kind: 'ack' }, { body: {} }, [], ['rem:a', 'rem:b']],
  [{ kind: 'ack' }, { status: 404 }, [], []],
  [{ kind: 'ack' }, 'offline', ['Tea', 'Reminder is still open'], []],
  [SNOOZE, 'offline', [], ['rem:a']],
  [SNOOZE, { status: 500 }, [], ['rem:a']],
] as const)('%j from the shade, answered %j', async (answer, reply, inShade, copies) => {
  ring()
  fakeService.on(/^POST/, reply)
  // After a lost answer the list is searched for the reminder. Ten minutes ahead it would pass
  // isMoved and the snooze would count as done; one millisecond in the past it does not.
  if (reply === 'offline') fakeService.on(LIST, { body: { reminders: [reminderAt('a', Date.now() - 1)] } })
  await answerFromShade(TEA, answer)
  expect([shown(), scheduled()]).toEqual([inShade, copies])
})

test.each([
  [{ kind: 'ack' }, { status: 'acked' }, []],
  // Only the service's own copy is left, for the time that it has set.
  [SNOOZE, { fireAt: Date.now() + 600_000 }, ['rem:a']],
] as const)('%j from the shade, done although its answer was lost', async (answer, change, copies) => {
  ring()
  fakeService.on(/^POST/, 'offline')
  fakeService.on(LIST, { body: { reminders: [reminderAt('a', Date.now(), change)] } })
  await answerFromShade(TEA, answer)
  expect([shown(), scheduled()]).toEqual([[], copies])
  // A held copy would follow the five minutes of the button, not the ten that the service has set.
  expect([...fakeShade.scheduled.values()].some(({ data }) => data?.held)).toBe(false)
})

test('a snooze that fails after the person has left holds no copy', async () => {
  const answer = fakeService.hold('/snooze')
  const snoozing = answerFromShade(TEA, SNOOZE)
  // answerFromShade noted the person before its first await, so the failure finds somebody else
  // signed in and places nothing.
  signInAs({ email: 'boris@example.com' })
  answer('offline')
  await snoozing
  expect(scheduled()).toEqual([])
})

test('the copies follow a sign-in, a return to the app, a hush and a sign-out', async () => {
  render(<ReminderSync />)
  await waitFor(() => expect(scheduled()).toEqual(['rem:a', 'rem:b']))
  fakeService.on(LIST, listOf('a'))
  setAppActive(true)
  await waitFor(() => expect(scheduled()).toEqual(['rem:a']))
  ring()
  fakeService.on(LIST, listOf('c'))
  // hush removes the banner and rem:a, then syncs, which brings rem:c from the new list.
  for (const listener of fakeShade.receiveListeners) listener({ dismiss: 'a' })
  await waitFor(() => expect([shown(), scheduled()]).toEqual([[], ['rem:c']]))
  act(signOutNow)
  await waitFor(() => expect([scheduled(), fakeShade.receiveListeners.size]).toEqual([[], 0]))
})
