/*
 * Plays through the new task screen over a fake service, fake machines and a fake router. The
 * tests follow the draft, the chosen place and the one request that starts a run, above all while
 * answers are late, refused or overtaken by the person leaving. `fakeService.hold` keeps an answer
 * back until the test gives it, which is how those moments in between are reached. Drafts outlive
 * `screen.unmount()`, so drawing the screen again stands for coming back to it.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { router } from 'expo-router'
import { useNodeStore } from '../data/nodeStore'
import { queryClient } from '../data/queryClient'
import { qkPult } from '../data/queryKeys'
import { drawOver, list, machine } from '../testing/fakeMachines'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { removeScreen, setRoute } from '../testing/fakeRouter'
import { fakeService } from '../testing/fakeService'
import { NewTaskScreen } from './NewTaskScreen'

beforeEach(() => signInAs())

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))

test('a machine whose projects are not known yet is not said to have none', async () => {
  // Held back, so that the first press falls into the time when the projects are still loading.
  const answer = fakeService.hold('/workspaces')
  setRoute({ params: { node: 'n', prompt: 'Mend it' } })
  drawOver(list(machine('n', { online: true })), <NewTaskScreen />)
  press('Start task')
  expect(screen.getByRole('alert')).toHaveTextContent('Asking your machines…')
  await act(async () => answer({ body: [] }))
  // The note goes without another press, since it is shown only while the place is loading. The
  // second press then meets a list that is known to be empty and may say so.
  await waitFor(() => expect(screen.queryByRole('alert') === null).toBe(true))
  press('Start task')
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
  // Unmounting alone is not going back: no going-back action is sent, so the draft has to stay.
  screen.unmount()
  open()
  expect(field()).toHaveDisplayValue('Mend the till')
  await screen.findByText('shop')
  press('Start task')
  await waitFor(() => expect(router.replace).toHaveBeenCalled())
  screen.unmount()
  open()
  // The same route opens the same draft, which the successful start has emptied.
  expect(field()).toHaveDisplayValue('')
})

// The last two columns are what the person writes after coming back and what the field holds once
// the answer is in. A success leaves the new words alone, even when they begin like the task that
// was sent. A refusal puts the sent words back, and sets them before newer ones with a blank line
// between.
test.each([
  ['started', { body: { id: 'r1' } }, 'Mend the till and the door', 'Mend the till and the door'],
  ['refused', { status: 500 }, '', 'Mend the till'],
  ['refused', { status: 500 }, 'Paint the door', 'Mend the till\n\nPaint the door'],
])(
  'a task that is %s after the person went back leaves them their words',
  async (_, answer, written, left) => {
    fakeService.on('/workspaces', { body: [{ id: 'shop' }] })
    const started = fakeService.hold('POST /proxy/runs')
    setRoute({ params: { node: 'n' } })
    const open = () => drawOver(list(machine('n', { online: true })), <NewTaskScreen />)
    const field = () => screen.getByLabelText('What should the agent do?')
    open()
    await screen.findByText('shop')
    fireEvent.changeText(field(), 'Mend the till')
    press('Start task')
    await waitFor(() => expect(fakeService.sent('POST /proxy/runs')).toHaveLength(1))
    // Going back empties the draft while the request is still open, which the empty field below
    // confirms. The screen is drawn anew afterwards, so the answer reaches the draft through the
    // call that the old screen began.
    act(() => removeScreen('GO_BACK'))
    screen.unmount()
    open()
    expect(field()).toHaveDisplayValue('')
    fireEvent.changeText(field(), written)
    await act(async () => started(answer))
    expect(await screen.findByDisplayValue(left)).toBeTruthy()
  },
)

test('a task that is still being started is not started again by whoever comes back to its words', async () => {
  fakeService.on('/workspaces', { body: [{ id: 'shop' }] })
  const started = fakeService.hold('POST /proxy/runs')
  setRoute({ params: { node: 'n' } })
  const start = async () => {
    drawOver(list(machine('n', { online: true })), <NewTaskScreen />)
    await screen.findByText('shop')
    // Words are typed on the first visit only. On the second one the request has been sent, and
    // the field must still hold the draft for the press to mean anything.
    if (!fakeService.sent('POST /proxy/runs').length)
      fireEvent.changeText(screen.getByLabelText('What should the agent do?'), 'Mend the till')
    press('Start task')
    await waitFor(() => expect(fakeService.sent('POST /proxy/runs')).toHaveLength(1))
  }
  await start()
  screen.unmount()
  await start()
  await act(async () => started({ body: { id: 'r1' } }))
  await waitFor(() => expect(router.replace).toHaveBeenCalled())
  // Counted again after the answer, because the wait within `start` is already met by the first
  // request and would not notice a second one that came later.
  expect(fakeService.sent('POST /proxy/runs')).toHaveLength(1)
})

test('what is still being asked for is not missing, and what could not be read is asked for again', async () => {
  // Takes its real function when the screen asks for the machines, so it can be called only after
  // the drawing.
  let answer = (_: ReturnType<typeof machine>[]) => {}
  const listing = () =>
    new Promise<{ devices: ReturnType<typeof machine>[]; elsewhere: [] }>((resolve) => {
      answer = (devices) => resolve({ devices, elsewhere: [] })
    })
  // The first reading of the projects fails and the next one succeeds. The press that reports the
  // failure also asks again, so "shop" turns up without a further press.
  fakeService.on('/workspaces', { status: 404 }, { body: [{ id: 'shop' }] })
  setRoute({ params: { prompt: 'Mend it' } })
  drawOver({ list: listing }, <NewTaskScreen />)
  press('Start task')
  expect(screen.getByRole('alert')).toHaveTextContent('Asking your machines…')
  await act(async () => answer([machine('n', { online: true })]))
  await waitFor(() => expect(screen.queryByRole('alert') === null).toBe(true))
  press('Start task')
  expect(screen.getByRole('alert')).toHaveTextContent('The machine did not answer.')
  await screen.findByText('shop')
})

test('a branch that was chosen does not go along to another machine', async () => {
  fakeService.on('/workspaces', { body: [{ id: 'shop' }] })
  fakeService.on(/branches/, { body: { current: 'main', branches: ['main', 'sale'], remotes: [] } })
  fakeService.on('POST /proxy/runs', { body: { id: 'r1' } })
  setRoute({ params: { node: 'a', prompt: 'Mend it' } })
  drawOver(list(machine('a', { online: true }), machine('b', { online: true })), <NewTaskScreen />)
  // This text is on the branch chip; pressing it opens the sheet in which "sale" is picked.
  fireEvent.press(await screen.findByText('main (current)'))
  fireEvent.press(await screen.findByText('sale'))
  // The machine chip carries the name of the chosen machine, so pressing "a" opens the list that
  // offers "b".
  press('a')
  fireEvent.press(screen.getByText('b'))
  await screen.findByText('shop')
  press('Start task')
  await waitFor(() => expect(router.replace).toHaveBeenCalled())
  const [sent] = fakeService.sent('POST /proxy/runs')
  expect(sent?.line).toContain('/b/')
  // The base "sale" was picked on machine a; the request to b must carry none at all.
  expect(sent?.body).not.toHaveProperty('base')
})

test('a task stays on the machine and project that stood there, whatever is selected or comes first later', async () => {
  // The second answer puts "site" first, so a screen that simply took the first project would move
  // away from "shop".
  fakeService.on('/workspaces', { body: [{ id: 'shop' }] }, { body: [{ id: 'site' }, { id: 'shop' }] })
  drawOver(list(machine('a', { online: true }), machine('b', { online: true })), <NewTaskScreen />)
  await screen.findByText('shop')
  act(() => useNodeStore.getState().select('b'))
  await act(() => queryClient.invalidateQueries({ queryKey: qkPult.workspaces('a') }))
  // Makes sure that the projects were read again; without that, the checks below would prove
  // nothing. They are the `getByRole` calls themselves, which throw when a button is not there.
  expect(fakeService.sent('/workspaces').length).toBeGreaterThan(1)
  screen.getByRole('button', { name: 'a' })
  screen.getByRole('button', { name: 'shop' })
})

test('whoever is no longer signed in is led to the sign-in', () => {
  signOutNow()
  // Drawn with a machine in the list, to show that its name does not appear to someone signed out.
  drawOver(list(machine('made up')), <NewTaskScreen />)
  expect(screen.queryByText('made up')).toBeNull()
  expect(router.replace).toHaveBeenCalledWith('/sign-in')
})
