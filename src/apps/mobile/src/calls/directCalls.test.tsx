/*
 * Runs calls on a device with a system call interface and direct media, both replaced by mocks.
 * Each test begins with a pushed ring that is answered before the socket opens. From there the
 * hub's frames go in through the fake socket, and the state of the connection through `mockMedia`.
 * The controller from `calls()` is made once and outlives the single test, while the media and the
 * session are set anew.
 */
import { act, cleanup, fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { draw } from '../testing/draw'
import { fakeCallMedia } from '../testing/fakeCallMedia'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { setRoute } from '../testing/fakeRouter'
import { fakeSockets } from '../testing/fakeSockets'
import { CallRoot } from './CallRoot'
import { useCall } from './callStore'
import { calls } from './calls'
import { clock } from './callText'
import { CallScreen } from './screens/CallScreen'

// A device that has a system call interface and direct media.
let mockMedia = fakeCallMedia()
/**
 * Jest lifts `jest.mock` above the imports and lets its factory use outer variables only when
 * their names begin with `mock`.
 */
const mockEnd = jest.fn()
jest.mock('./media/mediaAdapter', () => ({
  callMedia: () => ({
    supported: true,
    // Reads `mockMedia` at the time of the call. The controller asks for `callMedia()` once, so
    // handing over the peer itself would tie later tests to the first test's fake.
    createPeer: () => mockMedia.peer,
    capture: (kind: 'audio') => mockMedia.media.capture(kind),
    audioSession: (active: boolean) => mockMedia.media.audioSession(active),
  }),
}))
jest.mock('./system/callUi', () => ({
  // Keeps the actual adapter for devices without a call interface and changes two things: it
  // claims to have one, and its `end` can be checked.
  callUi: () => ({ ...jest.requireActual('./system/callUi').noCallUi, system: true, end: mockEnd }),
}))

const call = { callId: 'k1', from: 'ann', to: 'me', mode: 'p2p', startedAt: 1 }
const from = { id: 'ann', name: 'Ann' }
/**
 * Shares `k1` with `call`, so the push and the hub's frames are about the same call.
 */
const ring = { type: 'ring', callId: 'k1', from, video: false, mode: 'p2p', roomId: '', sentAt: 0 } as const
const socket = () => fakeSockets.at(-1)!
const hubSays = (frame: object) => act(async () => socket().say(frame))
const wait = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))
const button = (name: string) => screen.getByRole('button', { name })

function App() {
  // The fake router draws no pages, so the screen follows the flag in the store.
  const isWanted = useCall((state) => state.call.screen)
  return (
    <>
      <CallRoot />
      {isWanted && <CallScreen />}
    </>
  )
}

beforeEach(async () => {
  jest.useFakeTimers()
  mockMedia = fakeCallMedia()
  signInAs({ orgId: 'studio' })
  draw(<App />)
  await act(async () => {
    calls().onUi({ kind: 'push', push: ring })
    calls().onUi({ kind: 'answer', callId: 'k1' })
    calls().onUi({ kind: 'audio', active: true })
    // Opens last: the answer came while offline, and the accept it owes goes out now.
    socket().open()
  })
})
afterEach(() => {
  cleanup()
  jest.useRealTimers()
})

test('a call answered on the locked screen connects, keeps its time over a drop, and says why it ended', async () => {
  expect(socket().frames).toContainEqual({ type: 'accept', callId: 'k1' })
  expect(router.push).toHaveBeenCalledWith('/call')
  // `router.push` is a fake and changes no route, so the arrival at the call screen is reported by
  // hand.
  act(() => setRoute({ pathname: '/call' }))
  // Nothing is captured yet, so there is no microphone to mute.
  expect(button('Mute')).toBeDisabled()

  await hubSays({ type: 'joined', call })
  expect(mockMedia.media.audioSession).toHaveBeenCalledWith(true)
  await act(() => mockMedia.openDevices())
  act(() => mockMedia.become('connected'))
  await wait(65_000)
  fireEvent.press(button('Mute'))
  expect(button('Unmute')).toBeSelected()
  expect(socket().frames.at(-1)).toMatchObject({ signal: { kind: 'media', mic: false } })

  act(() => mockMedia.become('disconnected'))
  await wait(2000)
  // 65 seconds of talk and 2 of the drop make 67: the clock does not stop while the connection is
  // away.
  screen.getByText('1:07')
  // 15 seconds after the drop the call is given up as lost.
  await wait(13_000)
  screen.getByText('The connection was lost. Try calling again.')
  expect(screen.getAllByRole('button')).toEqual([button('Close')])
  // No captured device may stay open, even though the screen remains to say why the call ended.
  expect([mockMedia.live.size, useCall.getState().remoteVideo]).toEqual([0, null])
  // The ended screen closes by itself.
  await wait(2500)
  expect(screen.toJSON()).toBeNull()
  expect(router.push).toHaveBeenCalledTimes(1)
})

// Each `sdp` spells out its call and sender, so the list at the end shows which offer got through.
// A stranger, another call and an empty signal are passed over, and none of them keeps the genuine
// offer from being taken.
test('only the other party of this call is heard', async () => {
  await hubSays({ type: 'joined', call })
  const offer = (callId: string, sender: string) =>
    hubSays({ type: 'signal', callId, from: sender, signal: { kind: 'offer', sdp: `${callId} ${sender}` } })
  await offer('k1', 'eve')
  await offer('k2', 'ann')
  await hubSays({ type: 'signal', callId: 'k1', from: 'ann', signal: null })
  await offer('k1', 'ann')
  expect(mockMedia.peer.acceptOffer.mock.calls).toEqual([['k1 ann']])
})

test('signing out closes the microphone, and a later push is ended at once', async () => {
  await hubSays({ type: 'joined', call })
  await act(() => mockMedia.openDevices())
  await act(async () => signOutNow())
  expect(mockMedia.live.size).toBe(0)
  // With nobody signed in the push may not ring, yet the system interface has to be told that the
  // call is over.
  calls().onUi({ kind: 'push', push: { ...ring, callId: 'k2' } })
  expect(mockEnd).toHaveBeenLastCalledWith('k2', 'failed')
  expect(useCall.getState().call.phase).toBe('idle')
})

test('the clock shows hours only when there are some', () => {
  // Below zero counts as zero, and parts of a second are cut off: 999 ms is "0:00". 3,725 seconds
  // are one hour, 2 minutes and 5 seconds.
  expect([-5, 999, 3_599_000, 3_725_000].map(clock)).toEqual(['0:00', '0:00', '59:59', '1:02:05'])
})
