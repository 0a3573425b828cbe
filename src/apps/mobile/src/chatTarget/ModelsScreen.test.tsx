/*
 * Draws the models screen and its pill over fake machines, then checks both what is shown and what
 * the choice of place has become. A press goes through the real screen into the chat's execution
 * state, the phone model's store or the faked node port. Since the chosen place outlives a test,
 * it is restored to its defaults first.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { getSelectedNodeId } from '../data/nodeStore'
import { localLLMStore } from '../models/localLLM'
import { READY_TOOL, settled } from '../testing/fakeChat'
import { drawOver, list, machine } from '../testing/fakeMachines'
import { fakeModels } from '../testing/fakeModels'
import { setRoute } from '../testing/fakeRouter'
import { fakeService } from '../testing/fakeService'
import { getChatExecution, restoreChatExecution } from './chatExecution'
import { ModelsScreen } from './ModelsScreen'
import { WherePill } from './WherePill'

/**
 * The slash in the second id shows whether ids are encoded when they are put into a route.
 */
const MACHINES = list(
  machine('a', { name: 'studio', online: true, providers: { claude: READY_TOOL } }),
  machine('b/1', { name: 'attic', state: 'asleep', canWake: true }),
)
/**
 * Waits for the element, since machines are listed asynchronously, and lets the work that the
 * press starts finish inside `act`, so state can be read right after.
 */
const press = async (testID: string) => {
  fireEvent.press(await screen.findByTestId(testID))
  await act(() => settled())
}

beforeEach(async () => {
  restoreChatExecution({})
  await settled()
})

test('a model under a machine moves the chat there, and its workspaces are offered', async () => {
  // The path ends in a slash, yet the row must be named "till" and not be blank.
  fakeService.on('/a/proxy/workspaces', { body: [{ id: 'w', path: '/home/anna/till/' }] })
  drawOver(MACHINES, <ModelsScreen />)
  await press('where-model-node:a-claude-opus')
  fireEvent.press(await screen.findByText('till'))
  expect(getChatExecution()).toMatchObject({
    target: 'node',
    nodeId: 'a',
    nodeModel: 'opus',
    workspaceId: 'w',
  })
  expect(screen.queryByTestId('where-models-auto')).toBeNull()
  // Pressing the machine that is already chosen must not set it again, so its workspace stays.
  await press('where-place-node:a')
  expect(getChatExecution().workspaceId).toBe('w')
})

// A failed download leaves the phase at one that is not ready, so the button comes back beside the
// error.
test('choosing the phone starts its download, and a failure is told', async () => {
  fakeModels.serve = () => Promise.reject(new Error('no network'))
  drawOver(MACHINES, <ModelsScreen />)
  await press('where-place-phone')
  expect(await screen.findByText(/no network/)).toBeTruthy()
  expect(screen.getByText('Download local model')).toBeTruthy()
  expect(screen.queryByTestId('where-note')).toBeNull()
})

test('where no model can run, the phone offers no download', async () => {
  drawOver(MACHINES, <ModelsScreen />)
  await press('where-place-phone')
  expect(screen.getByText('Download local model')).toBeTruthy()
  // Set after drawing, so the screen has to follow the store and replace the button with the hint.
  act(() => localLLMStore.setState({ phase: 'unavailable' }))
  expect(screen.getByText(/^Models run inside the Corvane app/)).toBeTruthy()
  expect(screen.queryByText('Download local model')).toBeNull()
})

test('a screen fixed to one machine can wake it and changes nothing else', async () => {
  // Does nothing until `wake` is called and puts the reject function here; the wake stays pending
  // until the test refuses it.
  let refuse = () => {}
  const wake = jest.fn(
    () =>
      new Promise<never>((_, reject) => {
        refuse = () => reject(new Error('no neighbour'))
      }),
  )
  setRoute({ params: { scope: 'machine', node: 'b/1' } })
  drawOver({ ...MACHINES, wake }, <ModelsScreen />)
  await press('where-place-node:b/1')
  await press('where-wake-b/1')
  expect(await screen.findByText('Waking…')).toBeTruthy()
  expect(wake).toHaveBeenCalledWith('b/1')
  expect(screen.getAllByTestId(/^where-place-/)).toHaveLength(1)
  // With a fixed machine a press selects nothing, neither as the preferred machine nor for the
  // chat.
  expect(getSelectedNodeId()).not.toBe('b/1')
  expect(getChatExecution().target).toBe('auto')
  refuse()
  expect(await screen.findByText('Wake')).toBeTruthy()
})

test("a machine's pill names its trouble and opens the screen for it", async () => {
  drawOver(MACHINES, <WherePill scope="machine" nodeId="b/1" modelLabel="" />)
  // The list has not arrived yet, so the pill cannot name the machine.
  expect(screen.getByText('…')).toBeTruthy()
  fireEvent.press(
    await screen.findByLabelText('Where and with what: attic. Asleep. Wake it, or pick another place.'),
  )
  expect(router.push).toHaveBeenCalledWith('/models?scope=machine&node=b%2F1')
})

test('a machine that is not let in says why, and is not shown as online', async () => {
  // Both machines report themselves online; their status has to outweigh that.
  const waiting = machine('a', { online: true, status: 'pending' })
  drawOver(list(waiting, machine('b', { online: true, status: 'revoked' })), <ModelsScreen />)
  expect(await screen.findByTestId('where-place-node:a')).toHaveTextContent(/Waiting for your yes/)
  expect(screen.getByTestId('where-place-node:b')).toHaveTextContent(/Access revoked/)
  expect(screen.queryByText('online')).toBeNull()
})

test('machines that could not be listed are not taken for none', async () => {
  setRoute({ params: { scope: 'machine' } })
  let isDown = true
  // `isDown` is read at each call, so "Try again" reaches the working list without drawing the
  // screen anew.
  const nodes = { ...MACHINES, list: () => (isDown ? Promise.reject(new Error('down')) : MACHINES.list()) }
  drawOver(nodes, <ModelsScreen />)
  expect(await screen.findByText('Your computers could not be listed.')).toBeTruthy()
  expect(screen.queryByText(/No computer is paired/)).toBeNull()
  isDown = false
  fireEvent.press(screen.getByText('Try again'))
  expect(await screen.findByTestId('where-place-node:a')).toBeTruthy()
})
