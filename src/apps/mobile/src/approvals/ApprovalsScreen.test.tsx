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
const deny = (subject: string) =>
  fireEvent.press(within(screen.getByLabelText(subject)).getByRole('button', { name: 'Deny' }))
const reason = () => screen.getByPlaceholderText('What should be different?')
const confirm = () => fireEvent.press(screen.getAllByRole('button', { name: 'Deny' }).at(-1)!)

test('a refused Deny keeps its reason; one that arrived goes for good, also while the list lags behind', async () => {
  const port = createFixtureAdapter()
  setDataPort({ ...port, nodes: { ...port.nodes, ...list(machine('m', { online: true })) } })
  fakeService.on('/api/ask?status=open', { body: { asks: [] } })
  fakeService.on('/proxy/approvals', { body: [gate('Push?'), gate('Deploy?')] })
  fakeService.on('/answer', { status: 503 }, { status: 204 })
  signInAs()
  draw(<ZavivEdodScreen />)
  await screen.findByLabelText('Push?')
  deny('Push?')
  fireEvent.changeText(reason(), 'Not on a Friday')
  confirm()
  await screen.findByText('Did not go out, try again')
  deny('Push?')
  expect(reason().props.value).toBe('Not on a Friday')
  confirm()
  // Not the element itself: to describe it takes seconds on a busy computer, each time that it is still there.
  await waitFor(() => expect(screen.queryByLabelText('Push?') === null).toBe(true))
  await act(() => queryClient.refetchQueries())
  expect(screen.queryByLabelText('Push?')).toBeNull()
  deny('Deploy?')
  expect(reason().props.value).toBe('')
  // The agent has changed it, and asks under the same id.
  fakeService.on('/proxy/approvals', { body: [gate('Push?', '2027-01-10T12:05:00Z')] })
  await act(() => queryClient.refetchQueries())
  await screen.findByLabelText('Push?')
})
