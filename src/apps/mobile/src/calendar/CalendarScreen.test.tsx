/*
 * Plays the calendar screen against a fake service: loading the week, adding events and cancelling
 * them. Much of it concerns lost answers and removed screens, where a draft must survive and a
 * repeated save must carry the same id. By default the person is signed in and the calendar holds
 * two events for tomorrow, one of their own and one from a booking; tests override single answers
 * before the step that needs them.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { draw } from '../testing/draw'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { reminderAt } from '../testing/fakeReminders'
import { removeScreen } from '../testing/fakeRouter'
import { fakeService } from '../testing/fakeService'
import { CalendarScreen } from './CalendarScreen'
import { addDays } from './calendarModel'

const startsAt = addDays(Date.now(), 1)
/**
 * The id serves as the title too, so a test can find an event on the screen by its id.
 */
const event = (id: string, source: string) => ({ id, source, title: id, startsAt, endsAt: startsAt + 60_000 })
/**
 * Waits for the words to appear, and fails when they stand there more than once.
 */
const press = async (words: string) => fireEvent.press(await screen.findByText(words))

beforeEach(() => {
  signInAs()
  fakeService.on('/api/time/events', {
    body: { events: [event('Tea', 'manual'), event('Booked', 'booking')] },
  })
})

test('signed out, nothing is loaded', () => {
  signOutNow()
  draw(<CalendarScreen />)
  screen.getByText(/lives in your account/)
  expect(fakeService.sent()).toEqual([])
})

test('the week moves on at midnight', async () => {
  // Month 0 is January. One minute before midnight, local time, the 60,000 ms below end exactly on
  // the next day.
  jest.useFakeTimers({ now: new Date(2027, 0, 10, 23, 59) })
  draw(<CalendarScreen />)
  await screen.findByText('Today · Sun 10 Jan')
  await act(() => jest.advanceTimersByTimeAsync(60_000))
  await screen.findByText('Today · Mon 11 Jan')
  jest.useRealTimers()
})

test('a failed save and a removed screen keep the form; the event is repeated under the same id; the choices outlast a good one', async () => {
  // The first save fails and the second is answered with the event that was sent.
  fakeService.on('POST /api/time/event', 'offline', ({ body }) => ({ body: { event: body } }))
  draw(<CalendarScreen />)
  fireEvent.press((await screen.findAllByText('Add'))[2]!)
  fireEvent.changeText(screen.getByLabelText('What'), 'Lunch')
  fireEvent.changeText(screen.getByLabelText('Starts at'), '13')
  await press('1.5 h')
  // Unmounted without going back, so the form is still open on the next drawing and Save can be
  // pressed right away.
  screen.unmount()
  draw(<CalendarScreen />)
  await press('Save')
  await screen.findByText(/^Could not save/)
  await press('Save')
  await press('New event')
  // Whole bodies are compared: id, times and reminder must all be the same in the repeated
  // request.
  const [first, second] = fakeService.sent('POST /api/time/event').map(({ body }) => body)
  expect(second).toEqual(first)
  expect(first).toMatchObject({
    title: 'Lunch',
    source: 'manual',
    remind: { offsetMin: 10, level: 'normal' },
  })
  // A good save empties the title, while the chosen length stays for the next event.
  expect(screen.getByLabelText('What').props.value).toBe('')
  screen.getByRole('button', { name: '1.5 h', selected: true })
})

test('the form is closed after the person has gone back, and what was typed waits in it; a failed save opens it', async () => {
  const openForm = async () => fireEvent.press((await screen.findAllByText('Add'))[2]!)
  const goBackAndReturn = async () => {
    // The removal is announced before the unmount; this is what sets going back apart from a
    // screen that merely goes away.
    act(() => removeScreen('GO_BACK'))
    screen.unmount()
    draw(<CalendarScreen />)
  }
  draw(<CalendarScreen />)
  await openForm()
  fireEvent.changeText(screen.getByLabelText('What'), 'Lunch')
  await goBackAndReturn()
  await openForm()
  expect(screen.getByLabelText('What').props.value).toBe('Lunch')
  fireEvent.changeText(screen.getByLabelText('Starts at'), '13')
  // Held back so that the person can leave and return while the save is still out. The failure
  // then reaches a newly drawn screen, and the form must open there without a press on Add.
  const answer = fakeService.hold('POST /api/time/event')
  await press('Save')
  await waitFor(() => expect(fakeService.sent('POST /api/time/event')).toHaveLength(1))
  await goBackAndReturn()
  await act(async () => answer({ status: 500 }))
  expect(screen.getByLabelText('What').props.value).toBe('Lunch')
  await press('Save')
  await screen.findByText(/^Could not save/)
  await goBackAndReturn()
  await press('Save')
  await screen.findByText(/^Could not save/)
  // The service may have an event whose answer was lost: under another id it would stand there twice.
  const [first, ...others] = fakeService.sent('POST /api/time/event').map(({ body }) => body)
  // Three saves over three screens, and all of them carry the first body.
  expect(others).toEqual([first, first])
})

test('an event whose answer was lost is saved when the calendar has it', async () => {
  fakeService.on('POST /api/time/event', 'offline')
  draw(<CalendarScreen />)
  fireEvent.press((await screen.findAllByText('Add'))[2]!)
  fireEvent.changeText(screen.getByLabelText('What'), 'Lunch')
  fireEvent.changeText(screen.getByLabelText('Starts at'), '13')
  // From here on the calendar lists whatever was posted. Every save still fails, so the form can
  // count it as saved just by finding the event in that list.
  fakeService.on('GET /api/time/events', () => ({
    body: { events: fakeService.sent('POST /api/time/event').map(({ body }) => body) },
  }))
  await press('Save')
  await screen.findByText('New event')
  await screen.findByText('Lunch')
})

test('only an own event can be cancelled, and a failure keeps the question', async () => {
  fakeService.on('/api/reminders', {
    body: { reminders: [reminderAt('r', startsAt, { eventId: 'Tea', offsetMin: 15 })] },
  })
  // The first cancelling fails and the second succeeds.
  fakeService.on('/api/time/cancel', { status: 500 }, { status: 204 })
  draw(<CalendarScreen />)
  await screen.findByText('reminder set · Normal')
  // Two events are shown, but press accepts a single match, so this also proves that the booked
  // one has no such button.
  await press('Cancel event')
  await press('Yes, cancel it')
  await screen.findByText(/^Could not cancel/)
  // Replaced before the second try, so that the reading after it finds an empty week: seven days,
  // seven times 'Nothing planned'.
  fakeService.on('/api/time/events', { body: { events: [] } })
  await press('Yes, cancel it')
  await waitFor(() => expect(screen.getAllByText('Nothing planned').length).toBe(7))
})

test('a saved event shows, and a cancelled one is gone, before the week has been read again', async () => {
  fakeService.on('POST /api/time/event', ({ body }) => ({ body: { event: body } }))
  fakeService.on('/api/time/cancel', { status: 204 })
  draw(<CalendarScreen />)
  await screen.findByText('Tea')
  // Later reads now hang, so whatever changes on the screen comes from the answers to the saving
  // and the cancelling.
  const answer = fakeService.hold('GET /api/time/events')
  for (const title of ['Lunch', 'Call at lunch']) {
    fireEvent.press(screen.getAllByText('Add')[2]!)
    fireEvent.changeText(screen.getByLabelText('What'), title)
    fireEvent.changeText(screen.getByLabelText('Starts at'), '13')
    await press('Save')
    await screen.findByText(title)
  }
  // The second event must not have pushed out the first, which no reading has confirmed yet.
  screen.getByText('Lunch')
  fireEvent.press(screen.getAllByText('Cancel event')[0]!)
  await press('Yes, cancel it')
  await waitFor(() => expect(screen.queryByText('Tea') === null).toBe(true))
  // Lets the held read end, so that it does not stay open beyond the test.
  answer('offline')
})
