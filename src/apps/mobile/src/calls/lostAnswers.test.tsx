/*
 * Plays the hub to the drawn call screens and checks that answers, hang-ups and invitations given
 * around a cut still take effect. The tests feed frames in with talkHub.says, press buttons by
 * their accessible name and compare the frames that talkHub.heard gives back. Reading heard also
 * empties it, so a bare call to it marks the point from which sent frames count. The fake clock
 * and the talk store must be ready before the screens are drawn, which is the order in beforeEach.
 */
import { act, cleanup, fireEvent, screen } from '@testing-library/react-native'
import { Vibration } from 'react-native'
import { useTalk } from '../talk/talkStore'
import { draw } from '../testing/draw'
import { fakeSockets } from '../testing/fakeSockets'
import { startTalk, talkHub } from '../testing/fakeTalk'
import { CallRoot } from './CallRoot'
import { CallOverlay } from './screens/CallOverlay'

const call = { callId: 'k1', from: 'ann', to: 'me', mode: 'p2p', startedAt: 1 }
const incoming = { type: 'incoming', call, fromName: 'Ann' }
const room = { roomId: 'r1', title: '', participants: [1, 2] }
/**
 * The async form lets promises run between the timers, and act applies the state updates that they
 * cause before the test looks at the screen.
 */
const wait = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))
/** As somebody who has seen what is there. */
const press = async (name: string) => {
  await wait(500)
  await act(async () => fireEvent.press(screen.getByRole('button', { name })))
}
/**
 * No fake time passes between the drop and the return, unlike in staysSilent. The empty act lets
 * pending promises settle before the next frame comes.
 */
const cutAndReturn = async () => {
  talkHub.drops()
  talkHub.returns()
  await act(async () => {})
}
/** The socket looks open and brings nothing, until another takes its place. */
const staysSilent = async () => {
  const before = fakeSockets.length
  // Twelve seconds suffice for the silence to be noticed and for exactly one new socket, which
  // connects only when it is opened by hand below.
  await wait(12_000)
  expect(fakeSockets).toHaveLength(before + 1)
  await act(async () => fakeSockets.at(-1)!.open())
}

beforeEach(async () => {
  jest.useFakeTimers()
  jest.spyOn(Vibration, 'vibrate').mockImplementation()
  jest.spyOn(Vibration, 'cancel').mockImplementation()
  startTalk()
  draw(
    <>
      <CallOverlay />
      <CallRoot />
    </>,
  )
  await act(async () => {})
  talkHub.heard()
})
afterEach(() => {
  cleanup()
  jest.useRealTimers()
})

test.each([
  ['an accepted ring', incoming, 'Accept'],
  ['the own ring', { type: 'ringing', call: { ...call, from: 'me', to: 'ann' } }, null],
])('%s that became a room during a cut goes on there', async (_, frame, button) => {
  talkHub.says(frame)
  if (button) await press(button)
  await cutAndReturn()
  talkHub.says({ type: 'room', room })
  expect(screen.queryByText(/Incoming call|Calling…/)).toBeNull()
  talkHub.heard()
  // As long as RING_LIMIT_MS, so a timer left over from the ring would come due within this wait.
  await wait(90_000)
  // Neither a decline nor a leave, which would close the room.
  expect(talkHub.heard()).toEqual([])
  screen.getByText('2 people')
  expect(screen.queryByText(/No answer|Could not reach/)).toBeNull()
})

test.each([
  ['Accept', { type: 'accept', callId: 'k1' }],
  ['Decline', { type: 'decline', callId: 'k1', reason: 'no' }],
])('"%s" that went into a dead socket is said again when the hub still rings', async (button, answer) => {
  talkHub.says(incoming)
  await press(button)
  await staysSilent()
  talkHub.heard()
  // The hub rings twice, yet a single answer is expected: the repeat must not be answered again.
  talkHub.says(incoming)
  talkHub.says(incoming)
  expect(talkHub.heard()).toEqual([answer])
  expect(screen.queryAllByText('Incoming call')).toHaveLength(button === 'Accept' ? 1 : 0)
})

test('a hang-up that went into a dead socket reaches the hub over the next', async () => {
  talkHub.says({ type: 'ringing', call })
  await press('Hang up')
  await staysSilent()
  expect(talkHub.heard()).toContainEqual({ type: 'cancel', callId: 'k1' })
})

test('an accepted call that the hub never joins ends with a word', async () => {
  talkHub.says(incoming)
  await press('Accept')
  await cutAndReturn()
  talkHub.says({ type: 'presence', people: [] })
  // The accept may stay unanswered for 20 000 ms from the press, and the cut takes none of them:
  // nothing shows after 19 000, and the next 1000 bring the end.
  await wait(19_000)
  expect(screen.queryByText('Could not reach Corvane')).toBeNull()
  await wait(1000)
  screen.getByText('Could not reach Corvane')
  expect(screen.queryByText('Incoming call')).toBeNull()
})

test('people are invited into a room of which only the word was lost', async () => {
  useTalk.getState().startRoomWith(['ann', 'bo'], 'Film')
  await cutAndReturn()
  talkHub.heard()
  // The room is told twice as well, and each person must still be invited once.
  talkHub.says({ type: 'room', room })
  talkHub.says({ type: 'room', room })
  expect(talkHub.heard()).toEqual([
    { type: 'roomInvite', roomId: 'r1', to: 'ann' },
    { type: 'roomInvite', roomId: 'r1', to: 'bo' },
  ])
})
