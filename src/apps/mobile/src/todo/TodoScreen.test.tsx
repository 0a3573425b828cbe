import { act, fireEvent, screen } from '@testing-library/react-native'
import { localTaskFromMessage } from '../models/localLLM'
import { draw } from '../testing/draw'
import { signInAs } from '../testing/fakePerson'
import { removeScreen } from '../testing/fakeRouter'
import { fakeService } from '../testing/fakeService'
import { fakeSecureStore } from '../testing/fakeStores'
import { TodoScreen } from './TodoScreen'
import { configureTodo, syncOwnTodo, useTodo } from './todoStore'

jest.mock('../models/localLLM', () => ({ localTaskSkillReady: () => true, localTaskFromMessage: jest.fn() }))

/**
 * The press runs in an async `act`, so that updates which follow from settled promises land before
 * the test goes on.
 */
async function type(text: string) {
  fireEvent.changeText(screen.getByLabelText('What do you want to get out of your head?'), text)
  await act(async () => fireEvent.press(screen.getByLabelText('Add')))
}

// Waiting for the offline note lets the first sync end before a test begins.
beforeEach(async () => {
  configureTodo()
  signInAs()
  fakeService.on(/./, 'offline')
  draw(<TodoScreen />)
  await screen.findByText(/^No network/)
})

test('the next person sees nothing of the last list while their own is read', async () => {
  await type('Milk')
  expect(await screen.findByText('Milk')).toBeTruthy()
  // Holding the read keeps open the moment between the sign-in and the loaded list; `read()` lets
  // it go on.
  const read = fakeSecureStore.hold('read')
  act(() => signInAs({ email: 'boris@example.com' }))
  expect(screen.queryByText(/Milk|on this device/)).toBeNull()
  await act(async () => read())
})

test('a list that the service refuses is not said to be empty', async () => {
  expect(screen.getByText(/^Nothing here yet/)).toBeTruthy()
  fakeService.on(/./, { status: 500 })
  await act(syncOwnTodo)
  expect(screen.getByText(/^The server refused the list/)).toBeTruthy()
  expect(screen.queryByText(/^Nothing here yet/)).toBeNull()
})

test('a line that is half written waits for its writer to return', async () => {
  // A function, because the field is a new element after the second draw.
  const line = () => screen.getByLabelText('What needs a yes or a no?')
  fireEvent.press(screen.getByText('? Decision'))
  fireEvent.changeText(line(), 'Oat milk')
  screen.unmount()
  draw(<TodoScreen />)
  expect(line().props.value).toBe('Oat milk')
  await act(async () => fireEvent.press(screen.getByLabelText('Add')))
  expect(useTodo.getState().cards).toMatchObject([{ title: 'Oat milk', kind: 'decision' }])
  expect(line().props.value).toBe('')
  act(() => removeScreen('GO_BACK'))
})

test('an item is called added once the device keeps it', async () => {
  await type('Milk')
  expect(await screen.findByText('Added to Todo')).toBeTruthy()
  fakeSecureStore.failing.add('write')
  await type('Bread')
  expect(await screen.findByText(/^This phone could not save/)).toBeTruthy()
  expect(screen.queryByText(/Added to Todo|on this device/)).toBeNull()
})

test('a message that the model is still reading never lands in the list of the next person', async () => {
  let answer = (_: 'none') => {}
  // The promise stays open until `answer` is called. The person changes first, and only then comes
  // "none", which normally adds the text as typed.
  jest.mocked(localTaskFromMessage).mockReturnValue(new Promise((resolve) => (answer = resolve)))
  await type('m'.repeat(80))
  expect(screen.getByText('BOKO is reading the message on the phone…')).toBeTruthy()
  await act(async () => signInAs({ email: 'boris@example.com' }))
  await act(async () => answer('none'))
  expect(useTodo.getState()).toMatchObject({ owner: 'boris@example.com', cards: [] })
})
