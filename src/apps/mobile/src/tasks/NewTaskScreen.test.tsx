import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'
import { drawOver, list, machine } from '../testing/fakeMachines'
import { setRoute } from '../testing/fakeRouter'
import { fakeService } from '../testing/fakeService'
import { NewTaskScreen } from './NewTaskScreen'

test('a machine whose projects are not known yet is not said to have none', async () => {
  const answer = fakeService.hold('/workspaces')
  setRoute({ params: { node: 'n', prompt: 'Mend it' } })
  drawOver(list(machine('n', { online: true })), <NewTaskScreen />)
  const start = () => fireEvent.press(screen.getByRole('button', { name: 'Start task' }))
  start()
  expect(screen.getByRole('alert')).toHaveTextContent('Asking your machines…')
  await act(async () => answer({ body: [] }))
  await waitFor(() => expect(screen.queryByRole('alert')).toBeNull())
  start()
  expect(screen.getByRole('alert')).toHaveTextContent(/^This machine has no open project/)
})

test('a task half written is there again after a link took its screen down, and gone once it has started', async () => {
  fakeService.on('/workspaces', { body: [{ id: 'shop' }] })
  fakeService.on('POST /proxy/runs', { body: { id: 'r1' } })
  setRoute({ params: { node: 'n' } })
  const open = () => drawOver(list(machine('n', { online: true })), <NewTaskScreen />)
  const field = () => screen.getByLabelText('What should the agent do?')
  open()
  fireEvent.changeText(field(), 'Mend the till')
  screen.unmount()
  open()
  expect(field()).toHaveDisplayValue('Mend the till')
  await screen.findByText('shop')
  fireEvent.press(screen.getByRole('button', { name: 'Start task' }))
  await waitFor(() => expect(router.replace).toHaveBeenCalled())
  screen.unmount()
  open()
  expect(field()).toHaveDisplayValue('')
})
