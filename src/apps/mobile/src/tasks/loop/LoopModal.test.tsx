/*
 * Follows the task of a loop from the modal to the terminal and back. The modal is unmounted and
 * drawn anew in between, so the text can survive only outside the component.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { TermScreen } from '../../terminals/TermScreen'
import { draw } from '../../testing/draw'
import { drawOver, list, machine } from '../../testing/fakeMachines'
import { signInAs } from '../../testing/fakePerson'
import { setRoute } from '../../testing/fakeRouter'
import { fakeService } from '../../testing/fakeService'
import { fakeSockets } from '../../testing/fakeSockets'
import { LoopModal } from './LoopModal'

test('the task of a loop stays until it has been typed into the terminal', async () => {
  signInAs()
  fakeService.on('/workspaces', { body: [{ id: 'shop' }] })
  const open = () => drawOver(list(machine('n', { online: true })), <LoopModal />)
  const field = () => screen.getByPlaceholderText('What should the agent do?')
  open()
  await screen.findByText('shop')
  fireEvent.changeText(field(), 'Mend the till ')
  fireEvent.press(screen.getByRole('button', { name: 'Open terminal' }))
  // The address carries the trimmed task, while the field below still has its trailing blank.
  expect(router.push).toHaveBeenCalledWith('/term?node=n&ws=shop&cmd=claude&draft=Mend%20the%20till')
  screen.unmount()
  open()
  expect(field()).toHaveDisplayValue('Mend the till ')
  screen.unmount()

  setRoute({ params: { node: 'n', ws: 'shop', cmd: 'claude', draft: 'Mend the till' } })
  draw(<TermScreen />)
  const insert = () => fireEvent.press(screen.getByRole('button', { name: 'Insert' }))
  // Pressed once before the socket opens and once after; the modal's field is expected to be empty
  // only after both.
  insert()
  act(() => fakeSockets.at(-1)?.open())
  insert()
  screen.unmount()
  open()
  expect(field()).toHaveDisplayValue('')
})
