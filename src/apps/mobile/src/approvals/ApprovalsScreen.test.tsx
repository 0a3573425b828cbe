/*
 * Draws the whole approvals screen against a fake service and presses its buttons, to show that a
 * tap answers only what the person has had time to see. `open` prepares the machine, the replies
 * and the session, draws the screen and returns once its first card takes presses, so the tests
 * can start pressing at once. What was sent is then read back from the fake service. The two tests
 * about badly timed taps run on fake timers, because whether a press counts depends on how long
 * the list has stood still.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react-native'
import { createFixtureAdapter } from '../data/demo/demoAdapter'
import { setDataPort } from '../data/port/currentPort'
import { queryClient } from '../data/queryClient'
import { draw } from '../testing/draw'
import { list, machine } from '../testing/fakeMachines'
import { signInAs } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { ZavivEdodScreen } from './ApprovalsScreen'

const gate = (subject: string, at = '2027-01-10T12:00:00Z') => ({ id: subject, lane: 'publish', subject, at })
/**
 * Every card has buttons of the same names, so the search stays within the card that carries the
 * subject.
 */
const button = (subject: string, name: string) =>
  within(screen.getByLabelText(subject)).getByRole('button', { name })
const deny = (subject: string) => fireEvent.press(button(subject, 'Deny'))
const REASON = 'What should be different?'
const reason = () => screen.getByPlaceholderText(REASON)
/**
 * The cards have a `Deny` of their own. The sheet is drawn after the list, which makes its button
 * the last.
 */
const confirm = () => fireEvent.press(screen.getAllByRole('button', { name: 'Deny' }).at(-1)!)

async function open(...subjects: string[]) {
  const port = createFixtureAdapter()
  setDataPort({ ...port, nodes: { ...port.nodes, ...list(machine('m', { online: true })) } })
  fakeService.on('/api/ask?status=open', { body: { asks: [] } })
  fakeService.on('/proxy/approvals', { body: subjects.map((subject) => gate(subject)) })
  signInAs()
  draw(<ZavivEdodScreen />)
  await screen.findByLabelText(subjects[0]!)
  // A tap on what opened the screen may come twice.
  fireEvent.press(button(subjects[0]!, 'Approve'))
  // Lets pending work finish first; otherwise the check for no answer could pass just because the
  // request had not gone out yet.
  await act(async () => {})
  expect(fakeService.sent('/answer')).toEqual([])
  // Presses until one is taken, which shows as the reason field. Once the sheet is open no further
  // press is made, and Cancel leaves the screen ready with nothing sent.
  await waitFor(() => {
    if (!screen.queryByPlaceholderText(REASON)) deny(subjects[0]!)
    reason()
  })
  fireEvent.press(screen.getByRole('button', { name: 'Cancel' }))
}

test('a refused Deny keeps its reason; one that arrived goes for good, also while the list lags behind', async () => {
  // The first answer meets the 503 and the second the 204.
  fakeService.on('/answer', { status: 503 }, { status: 204 })
  await open('Push?', 'Deploy?')
  deny('Push?')
  fireEvent.changeText(reason(), 'Not on a Friday')
  confirm()
  await screen.findByText('Did not go out, try again')
  deny('Push?')
  // The text is cleared only after an answer was taken, so the refused one leaves it for the next
  // try.
  expect(reason().props.value).toBe('Not on a Friday')
  confirm()
  // Not the element itself: to describe it takes seconds on a busy computer, each time that it is still there.
  await waitFor(() => expect(screen.queryByLabelText('Push?') === null).toBe(true))
  // The fake list still holds `Push?` here. It stays away because the answer is remembered, not
  // because the list has dropped it.
  await act(() => queryClient.refetchQueries())
  expect(screen.queryByLabelText('Push?')).toBeNull()
  // It has moved up, and takes no press for a moment.
  await waitFor(() => {
    deny('Deploy?')
    expect(reason().props.value).toBe('')
  })
  // The agent has changed it, and asks under the same id.
  fakeService.on('/proxy/approvals', { body: [gate('Push?', '2027-01-10T12:05:00Z')] })
  // Id and subject are the old ones, but `at` is five minutes later, so the remembered answer no
  // longer hides the card.
  await act(() => queryClient.refetchQueries())
  await screen.findByLabelText('Push?')
})

test('the second tap of a double tap does not answer what has taken the place of the first', async () => {
  jest.useFakeTimers()
  fakeService.on('/answer', { status: 204 })
  await open('Merge?', 'Tag?')
  const answered = () => fakeService.sent('/answer').length
  fireEvent.press(button('Merge?', 'Approve'))
  await waitFor(() => expect(screen.queryByLabelText('Merge?') === null).toBe(true))
  // `Tag?` has just moved up into the place of `Merge?`. This press comes too early and the count
  // stays at 1.
  fireEvent.press(button('Tag?', 'Approve'))
  await act(async () => {})
  expect(answered()).toBe(1)
  await waitFor(() => {
    // After the press that counts, the card disappears and looking for its button would throw,
    // hence the check before each try.
    if (screen.queryByLabelText('Tag?')) fireEvent.press(button('Tag?', 'Approve'))
    expect(answered()).toBe(2)
  })
  jest.useRealTimers()
})

test('a tap that was on its way does not answer what has changed under it', async () => {
  jest.useFakeTimers()
  fakeService.on('/answer', { status: 204 })
  await open('Rebase?')
  const sent = (path: string) => fakeService.sent(path).length
  const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))
  // Waits a second so that the previous change has settled, brings in the new state, and presses
  // 50 ms later, while that change is still fresh.
  const becomes = async (state: object, name: string) => {
    await act(() => jest.advanceTimersByTimeAsync(1000))
    fakeService.on('/proxy/approvals', { body: [{ ...gate('Rebase?'), ...state }] })
    await act(() => queryClient.refetchQueries())
    await act(() => jest.advanceTimersByTimeAsync(50))
    press(name)
    await act(async () => {})
  }
  await becomes({ state: 'expired' }, 'Ask again')
  // Once the list has settled the same button works. The check before the press keeps a repeat
  // from asking for a second renewal.
  await waitFor(() => {
    if (!sent('/renew')) press('Ask again')
    expect(sent('/renew')).toBe(1)
  })
  // It stands where "Ask again" stood.
  await becomes({ expiresAt: '2020-01-10T12:00:00Z' }, 'Approve')
  // The deadline moves from the past to the future, which changes what the card offers, so this
  // press is lost as well.
  await becomes({ expiresAt: '2099-01-10T12:00:00Z' }, 'Approve')
  await becomes({ subject: 'Rebase all?' }, 'Approve')
  expect(sent('/answer')).toBe(0)
  // A little more time changes nothing.
  await becomes({ subject: 'Rebase all?', expiresAt: '2099-01-10T12:00:01Z' }, 'Approve')
  // The deadline moved by one second, from 12:00:00 to 12:00:01. That is no new question, so the
  // press goes through as the first answer.
  expect(sent('/answer')).toBe(1)
  jest.useRealTimers()
})
