/*
 * Draws the whole machine screen over fake machines and checks what a person can read and press.
 * Most tests hand drawOver a list and the calls they need, wait for the first text to appear, act,
 * and then look at the screen or at the recorded calls. Where the list has to change midway, the
 * fake reads an outer variable, which the test alters before making the queries fetch again. The
 * table at the end checks seenAgo alone, with a fixed clock.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react-native'
import { router } from 'expo-router'
import { queryClient } from '../../data/queryClient'
import { qk, qkPult } from '../../data/queryKeys'
import { t } from '../../languages/strings'
import { NodeRelayError } from '../../service/failure'
import { draw } from '../../testing/draw'
import { drawOver, list, machine } from '../../testing/fakeMachines'
import { signInAs } from '../../testing/fakePerson'
import { setRoute } from '../../testing/fakeRouter'
import { fakeService } from '../../testing/fakeService'
import { MachineScreen } from './MachineScreen'
import { seenAgo } from './NodeCard'

beforeEach(() => {
  jest.spyOn(console, 'warn').mockImplementation()
  signInAs({ email: 'ada@corvane.example' })
  // In the tests that list no machine 'named', the open id matches nothing: all cards start
  // closed, and the head of the screen falls back to the automatically selected machine.
  setRoute({ params: { node: 'named' } })
})

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))

test('the machine that the route names is open, and tells what its agents are', async () => {
  // Given in the reverse of the order that is expected below, so the check of the tags also proves
  // the sorting.
  const providers = {
    other: { installed: false },
    gemini: { installed: true, authenticated: false, version: '1.2' },
    claude: { installed: true, authenticated: true, runtime: 'node' },
  }
  // With health refused there is no fresh answer, so the agents must come from the providers in
  // the listing.
  const health = () => Promise.reject(new NodeRelayError('node_offline', 503))
  drawOver(
    { ...list(machine('a'), machine('named', { providers, online: true })), health },
    <MachineScreen />,
  )
  expect(await screen.findByText('signed in: yes · node')).toBeTruthy()
  expect(screen.getByText('sign-in not confirmed · 1.2')).toBeTruthy()
  // The pattern picks the tags by their closing sign and so passes over the agent names in the
  // open card's details.
  expect(screen.getAllByText(/ [✓·—]$/).map(({ props }) => props.children)).toEqual([
    'claude ✓',
    'gemini ·',
    'other —',
  ])
  await screen.findAllByText(/^The machine is offline/)
  // Each open card has one such button, so a single one means that only the named card is open.
  expect(screen.getAllByText('Forget machine')).toHaveLength(1)
})

test('what came of a wake is not said of a later sleep', async () => {
  // The list fake reads this at each call, so raising it later makes the next fetch report a newer
  // sighting.
  let lastSeen = 1
  drawOver(
    {
      list: () => list(machine('a', { canWake: true, lastSeen })).list(),
      wake: async () => ({ status: 'magic_packet_sent' as const }),
    },
    <MachineScreen />,
  )
  await screen.findByText('Wake machine')
  press('Wake machine')
  await screen.findByText(t('conn.wakeSent', 'en'))
  // A changed lastSeen means the machine has been there since the wake, so the note about that
  // wake has to go.
  lastSeen = 2
  await act(() => queryClient.refetchQueries({ queryKey: qk.nodes }))
  await waitFor(() => expect(screen.queryByText(t('conn.wakeSent', 'en')) === null).toBe(true))
})

test('a refused wake says why, and a computer that dialled in is let in', async () => {
  const approve = jest.fn(async (id: string) => ({ id, status: 'approved' }))
  drawOver(
    {
      ...list(machine('a', { canWake: true }), machine('b', { status: 'pending', online: true })),
      wake: () => Promise.reject(new NodeRelayError('wake_no_peer', 409)),
      approve,
    },
    <MachineScreen />,
  )
  await screen.findAllByText('waiting for your yes')
  press('Wake machine')
  expect(await screen.findByText(/^No online machine on the same network/)).toBeTruthy()
  press('Allow this computer')
  // The label is a different one while the approval is pending, so finding this name on an enabled
  // button means that the mutation has settled.
  await screen.findByRole('button', { name: 'Allow this computer', disabled: false })
  expect(approve).toHaveBeenCalledWith('b')
})

test('a computer that has come in above another is not let in by the press that was meant for that one', async () => {
  const approve = jest.fn(async (id: string) => ({ id, status: 'approved' }))
  let nodes = [machine('b', { status: 'pending', online: true })]
  drawOver({ list: async () => ({ devices: nodes, elsewhere: [] }), approve }, <MachineScreen />)
  await screen.findByRole('button', { name: 'Allow this computer' })
  // The new machine goes in above 'b', which puts its button where the other one was.
  nodes = [machine('a', { status: 'pending', online: true }), ...nodes]
  await act(() => queryClient.refetchQueries({ queryKey: qk.nodes }))
  await screen.findByLabelText('a')
  const allow = async (name: string) => {
    fireEvent.press(within(screen.getByLabelText(name)).getByText('Allow this computer'))
    // Lets pending promises and state updates run, so an approval that had been started would be
    // recorded before the check.
    await act(async () => {})
  }
  // Pressed straight after the rows moved, this must do nothing. The block below presses again
  // until the rows take presses once more, and then the approval must name 'a'.
  await allow('a')
  expect(approve).not.toHaveBeenCalled()
  await waitFor(async () => {
    await allow('a')
    expect(approve).toHaveBeenCalledWith('a')
  })
})

test('without machines the way to connect one comes first, and the code stays with it', async () => {
  let nodes = [] as ReturnType<typeof machine>[]
  drawOver({ list: async () => ({ devices: nodes, elsewhere: [] }) }, <MachineScreen />)
  // The headings in the order in which they are drawn, which shows whether the connect section
  // stands before or after the machines.
  const places = () =>
    within(screen.root)
      .getAllByRole('heading')
      .map(({ props }) => props.children)
  expect(await screen.findByText(/^None yet\..*machines for ada@corvane\.example\./)).toBeTruthy()
  expect(places()).toEqual(['My computer', 'How to connect', 'machines'])
  press('Get a code')
  await screen.findByText('One-time code')
  // The first machine moves the section from the header to the footer. The code must still be
  // there, which works because the pairing is held by the screen and not by the section.
  nodes = [machine('a')]
  await queryClient.invalidateQueries()
  await screen.findByRole('button', { name: /^a/ })
  expect(places()).toEqual(['My computer', 'Threads', 'machines', 'How to connect', 'One-time code'])
})

test('doors open the chosen project, for the agents that are signed in', async () => {
  fakeService.on('/workspaces', { body: [{ id: 'api' }, { id: 'my web' }] })
  // Codex is installed but not signed in, so it must get no door.
  const providers = { claude: { installed: true, authenticated: true }, codex: { installed: true } }
  drawOver(list(machine('a', { providers, online: true })), <MachineScreen />)
  fireEvent.press(await screen.findByText('my web'))
  press('Claude')
  // The space in the chosen project's id has to arrive encoded, as my%20web.
  expect(router.push).toHaveBeenCalledWith('/term?node=a&ws=my%20web&cmd=claude')
  expect(screen.queryByRole('button', { name: 'Codex' })).toBeNull()
})

test('a revoked machine does not read as one that has just dialled in', async () => {
  drawOver(list(machine('a', { status: 'revoked', online: true })), <MachineScreen />)
  await screen.findByRole('button', { name: 'Allow this computer' })
  expect(screen.getAllByText('access revoked')).toHaveLength(2)
  expect(screen.queryByText(/waiting for your yes|It dialled in/)).toBeNull()
  // Although it is online, a machine without approval is not asked for its threads and gets no
  // doors, so nothing may go out to it.
  expect(fakeService.sent(/proxy/)).toEqual([])
})

test('a task is left in the project that the cache remembers, and one without an answer stays in the field', async () => {
  // The first attempt fails and later ones succeed, so one test covers both keeping the text and
  // clearing it.
  const queueTask = jest.fn().mockRejectedValueOnce(new Error('down')).mockResolvedValue({ delivered: false })
  drawOver({ ...list(machine('a')), queueTask }, <MachineScreen />)
  queryClient.setQueryData(qkPult.workspaces('a'), [{ id: 'shop' }])
  const field = await screen.findByLabelText('Leave a task')
  // Marks even the remembered workspaces as stale; the last check of this test proves that this
  // still sends no request for them.
  await act(() => queryClient.invalidateQueries())
  fireEvent.changeText(field, ' fix it ')
  press('Leave it')
  await screen.findByText('Something went wrong.')
  expect(field.props.value).toBe(' fix it ')
  // Unmounting and drawing again shows that the draft is kept outside the component, with its
  // outer spaces.
  screen.unmount()
  draw(<MachineScreen />)
  fireEvent(await screen.findByDisplayValue(' fix it '), 'submitEditing')
  await screen.findByDisplayValue('')
  expect(queueTask).toHaveBeenLastCalledWith('a', {
    method: 'POST',
    path: '/runs',
    body: '{"repoId":"shop","scope":{"instruction":"fix it"},"driver":"auto"}',
    note: 'fix it',
  })
  expect(fakeService.sent(/workspaces/)).toEqual([])
})

// The rows sit at the rounding edges: 29 s rounds to 0 minutes, 90 s to 2 minutes, 90 minutes to 2
// hours, and 40 hours to 2 days. A sighting in the future gives -1 and reads as just now.
test.each([
  [-60_000, 'just now'],
  [29_000, 'just now'],
  [90_000, '2 min ago'],
  [90 * 60_000, '2 h ago'],
  [40 * 3_600_000, '2 d ago'],
])('a machine last there %i ms ago was seen "%s"', (ago, text) => {
  expect(seenAgo(1e12 - ago, (key) => t(key, 'en'), 1e12)).toBe(text)
})
