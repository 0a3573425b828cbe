/*
 * Runs the screen against a faked service and faked machines, and checks it through what a person
 * sees and through the links handed to the router. Handlers are set up before the drawing, because
 * the screen asks for workspaces and shells as soon as it stands.
 */
import { act, fireEvent, screen, waitForElementToBeRemoved } from '@testing-library/react-native'
import { router } from 'expo-router'
import { useNodeStore } from '../data/nodeStore'
import { drawOver, list, machine } from '../testing/fakeMachines'
import { fakeService } from '../testing/fakeService'
import { RunsScreen } from './RunsScreen'

const press = async (name: string) => fireEvent.press(await screen.findByRole('button', { name }))

test('a shell is joined, another one opened, and one closed only after a yes', async () => {
  // The GET handler reads this variable at each request, so once DELETE has emptied it the next
  // read of the list is empty too.
  let sessions = [{ sid: '0123456789', cmd: 'claude', attached: true, busy: true }]
  fakeService.on(/^GET/, () => ({ body: { sessions } }))
  fakeService.on('/workspaces', { body: [{ id: 'ws-1', path: '/home/kim/shop' }] })
  fakeService.on(/^DELETE/, () => {
    sessions = []
    return { body: {} }
  })
  drawOver(list(machine('a', { online: true })), <RunsScreen />)
  await screen.findByText('shop')
  fireEvent.press(await screen.findByText('claude'))
  await press('New shell')
  // `flat` joins the arguments of both calls, so the comparison also fails on a third push or an
  // extra argument.
  expect(jest.mocked(router.push).mock.calls.flat()).toEqual([
    '/term?node=a&ws=ws-1&cmd=claude&sid=0123456789&attached=1',
    '/term?node=a&ws=ws-1&cmd=shell',
  ])

  await press('Close shell')
  expect(screen.getByText('ws-1 · claude · 01234567')).toBeTruthy()
  await press('Cancel')
  expect(sessions).toHaveLength(1)
  await press('Close shell')
  // The button in the row and the one that confirms in the sheet share a name; the second match is
  // the sheet's.
  const [, confirm] = screen.getAllByRole('button', { name: 'Close shell' })
  fireEvent.press(confirm!)
  await waitForElementToBeRemoved(() => screen.queryByText('claude'))
})

test('only the workspaces in view are asked for their shells', async () => {
  fakeService.on('/workspaces', {
    body: Array.from({ length: 200 }, (_, n) => ({ id: `${n}`, path: `/ws-${n}` })),
  })
  drawOver(list(machine('a', { online: true })), <RunsScreen />)
  await screen.findByText('ws-0')
  // Each drawn row asks for its own shells, so 200 requests would mean the list had drawn every
  // row. The bounds leave the exact size of the first batch open.
  const asked = fakeService.sent(/\/workspaces\/\d+\//).length
  expect(asked).toBeGreaterThan(0)
  expect(asked).toBeLessThan(30)
})

test('a machine that does not answer says so, and can be woken; so can the next one', async () => {
  fakeService.on('/workspaces', { status: 503 })
  const wake = jest.fn(async () => ({ status: 'magic_packet_sent' as const }))
  drawOver(
    { ...list(...['a', 'b'].map((id) => machine(id, { state: 'asleep', canWake: true }))), wake },
    <RunsScreen />,
  )
  await screen.findByText('The machine is not answering')
  await press('Wake machine')
  await screen.findByText(/^Wake packet sent/)
  expect(screen.queryByRole('button', { name: 'Wake machine' })).toBeNull()
  expect(screen.getByRole('button', { name: 'Try again' })).toBeTruthy()
  // Machine `b` must offer its own button, though the packet for `a` was sent from the same place
  // on the screen.
  act(() => useNodeStore.getState().select('b'))
  expect(await screen.findByRole('button', { name: 'Wake machine' })).toBeTruthy()
})
