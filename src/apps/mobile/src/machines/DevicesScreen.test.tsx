/*
 * Exercises the devices screen and the machine cards over fake ports: pairing, approving,
 * revoking, forgetting, and the times shown. Each test hands `drawOver` just the calls it needs,
 * and some of these fail or hang on purpose to check what the person is told. The last tests
 * change the clock or take a card off the screen, since words and running requests have to survive
 * both.
 */
import type { PairOffer } from '@corvane/core/machines/nodes'
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { RowMemory, RowPlace } from '../controls/frame/scrolling/rowMemory'
import { copyText } from '../platform/clipboard'
import { draw } from '../testing/draw'
import { setAppActive } from '../testing/fakeActivity'
import { drawOver, list, machine } from '../testing/fakeMachines'
import { signInAs } from '../testing/fakePerson'
import { MachineScreen } from './computer/MachineScreen'
import { DevicesScreen } from './DevicesScreen'
import { MachineCard } from './MachineCard'

/**
 * The 89 seconds are there to check the rounding: the screen has to say "1 min", not 2.
 */
const offer = (fields: Partial<PairOffer> = {}): PairOffer => ({
  pairCode: 'c0de',
  expiresAt: Date.now() + 89_000,
  installCommand: 'curl --pair c0de',
  ...fields,
})

beforeEach(() => signInAs())

/**
 * Finds the button by its whole label and throws if there is none or more than one, so each press
 * also checks that the button is there.
 */
const press = (label: string) => fireEvent.press(screen.getByRole('button', { name: label }))

test('an offer shows a line for each kind of computer, and outlasts a change of tab, and is copied', async () => {
  // The default offer already has a line for other systems; these fields add the Windows one and
  // the space that the machine will join.
  const windows = { installCommandWindows: 'irm c0de', space: { id: 's', name: 'Studio' } }
  drawOver({ ...list(), pair: async () => offer(windows) }, <DevicesScreen />)
  press('Get the install line')
  expect(await screen.findByText('curl --pair c0de')).toBeTruthy()
  expect(screen.getByText('1 min')).toBeTruthy()
  expect(screen.getByText('This machine will join Studio.')).toBeTruthy()

  // Leaving the tab and coming back must keep the offer, or the two presses after it would find no
  // buttons.
  press('Sessions')
  press('Machines')
  press('Windows')
  press('Copy the line')
  expect(await screen.findByText('Copied the line.')).toBeTruthy()
  // The copied line has to be the one for the chosen system, not the one shown first.
  expect(copyText).toHaveBeenLastCalledWith('irm c0de')

  // Just the next copy is refused. The earlier "Copied" message must then go, so that success and
  // failure do not stand side by side.
  jest.mocked(copyText).mockRejectedValueOnce(new Error('no'))
  press('Copy the code')
  expect(await screen.findByText(/^The clipboard refused\./)).toBeTruthy()
  expect(screen.queryByText(/^Copied/)).toBeNull()
  expect(copyText).toHaveBeenLastCalledWith('c0de')
})

test('a new request takes the old code away, and a failed one leaves none', async () => {
  // Replaced below by the `reject` of the second answer's promise, which lets the test choose when
  // that request fails.
  let fail = (_: Error) => {}
  // Three answers in turn: an offer with a Windows line only, a request that hangs until `fail` is
  // called, and a code without any install line.
  const pair = jest
    .fn()
    .mockResolvedValueOnce(offer({ installCommand: '', installCommandWindows: 'irm c0de' }))
    .mockReturnValueOnce(new Promise((_, reject) => (fail = reject)))
    .mockResolvedValueOnce(offer({ installCommand: '' }))
  drawOver({ ...list(), pair }, <DevicesScreen />)
  press('Get the install line')
  expect(await screen.findByText('Run this on Windows.')).toBeTruthy()

  press('Get the install line')
  await screen.findByRole('button', { name: 'Getting a code…', disabled: true })
  // The old line has to be gone while the new request is still under way, not just after its
  // answer.
  expect(screen.queryByText('irm c0de')).toBeNull()
  await act(async () => fail(new Error('HTTP 500')))
  expect(await screen.findByText('Could not reach Corvane.')).toBeTruthy()
  expect(screen.queryByText('One-time code')).toBeNull()

  press('Get the install line')
  expect(await screen.findByText(/^The door minted a code but no install line\./)).toBeTruthy()
  expect(screen.queryByText('Could not reach Corvane.')).toBeNull()
})

test('the machine that dialled in is let in, and can be shut out and forgotten after a question', async () => {
  // Stands for the hub's memory: approving, revoking and forgetting replace it, and `list` hands
  // out whatever it holds at that moment.
  let nodes = [machine('new', { status: 'pending', online: true })]
  // Builds the handler for one status. It changes the list before it answers, so a read that
  // follows the answer already sees the new status.
  const set = (status: string) => async (id: string) => {
    nodes = [machine(id, { status, online: true })]
    return { id, status }
  }
  const forget = jest.fn(async () => {
    nodes = []
  })
  drawOver(
    {
      list: async () => ({ devices: nodes, elsewhere: [] }),
      approve: set('approved'),
      revoke: set('revoked'),
      // Presence fails throughout, to show that its error is told in the card and does not stop
      // the other actions.
      presence: () => Promise.reject(new Error('HTTP 500')),
      forget,
    },
    <DevicesScreen />,
  )
  expect(await screen.findByText('waiting for your yes')).toBeTruthy()
  expect(screen.queryByText('Forget this machine')).toBeNull()
  press('Approve')
  expect(await screen.findByText('approved')).toBeTruthy()
  expect(screen.queryByText('Approve')).toBeNull()

  fireEvent.press(screen.getByText('new'))
  expect(
    await screen.findByText('The hub did not answer about presence: Could not reach Corvane.'),
  ).toBeTruthy()
  // The first press only asks. The button that confirms has the same label, so the second press is
  // the one that revokes.
  press('Revoke access')
  expect(screen.getByText(/^Revoke new\?/)).toBeTruthy()
  press('Revoke access')
  expect(await screen.findByText('access revoked')).toBeTruthy()

  press('Forget this machine')
  // Backing out closes the question without a call, and the next press has to ask again.
  press('Keep it')
  expect(forget).not.toHaveBeenCalled()
  press('Forget this machine')
  press('Forget this machine')
  expect(await screen.findByText(/^No machine of your own is paired yet\./)).toBeTruthy()
  expect(forget).toHaveBeenCalledWith('new')
})

// Both machines come in one list; the `privacy` of the second moves it to the other tab, whose
// label carries the count.
test('a machine that others look after stands on its own tab, and says why', async () => {
  drawOver(list(machine('mine'), machine('theirs', { privacy: 'work' })), <DevicesScreen />)
  await screen.findByText('mine')
  expect(screen.queryByText('theirs')).toBeNull()
  press('Managed · 1')
  expect(screen.getByText('theirs')).toBeTruthy()
  expect(screen.getByText(/^This machine is marked as a work machine\./)).toBeTruthy()
  await waitFor(() => expect(screen.queryByText('mine') === null).toBe(true))
})

// The two screens word the same time differently, so each row brings its own pair of texts.
test.each([
  ['Devices', <DevicesScreen key="d" />, 'linux · last seen just now', 'linux · last seen 2 days ago'],
  ['My computer', <MachineScreen key="m" />, 'linux · seen just now', 'linux · seen 2 d ago'],
])('%s, left open, tells the time since a machine was there', async (_, open, then, later) => {
  const start = Date.now()
  drawOver(list(machine('a', { os: 'linux', lastSeen: start })), open)
  await screen.findByText(then)
  // Moves the time by two days of 86,400,000 ms without running any timer. Making the app active
  // again is what prompts the screen to look at the clock.
  jest.spyOn(Date, 'now').mockReturnValue(start + 2 * 86_400_000)
  act(() => setAppActive(true))
  expect(screen.getByText(later)).toBeTruthy()
})

test('a request that fails while its machine is scrolled out of sight is told when it is back', async () => {
  let fail = (_: Error) => {}
  const revoke = jest.fn(() => new Promise<never>((_, reject) => (fail = reject)))
  // The map is created once with this element, so each later drawing of `card` finds the same row
  // memory under "far". A new map for each drawing would lose the running request.
  const card = (
    <RowMemory value={new Map()}>
      <RowPlace value="far">
        <MachineCard machine={machine('far', { status: 'approved', online: true })} here={null} />
      </RowPlace>
    </RowMemory>
  )
  drawOver({ revoke }, card)
  fireEvent.press(screen.getByText('far'))
  press('Revoke access')
  press('Revoke access')
  await waitFor(() => expect(revoke).toHaveBeenCalledTimes(1))
  // Unmounting plays the part of scrolling the row out of sight while its request is still open.
  screen.unmount()
  draw(card)
  expect(screen.getByRole('button', { name: 'Revoking…', disabled: true })).toBeTruthy()
  screen.unmount()
  // The failure arrives while no card is drawn, so it has to be kept in the row memory until the
  // next drawing.
  await act(async () => fail(new Error('HTTP 500')))
  draw(card)
  expect(screen.getByText('Could not reach Corvane.')).toBeTruthy()
  // The question must not come back with the card: the failure has ended that attempt.
  expect(screen.queryByText(/^Revoke far/)).toBeNull()
  expect(screen.getByRole('button', { name: 'Forget this machine' })).toBeTruthy()
})
