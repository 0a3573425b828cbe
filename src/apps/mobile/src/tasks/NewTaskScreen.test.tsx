import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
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
