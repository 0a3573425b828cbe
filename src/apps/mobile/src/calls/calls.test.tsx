/*
 * Plays the hub through a fake socket, presses the buttons a person would, and checks the words on
 * the screen and the frames sent back. A call joined here asks for a relay at once, so it goes on
 * in a room and not on a call screen. Every test starts signed in with an open socket and runs on
 * fake time, which moves only through `wait` and `press`.
 */
import { act, cleanup, fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { Linking, Text, Vibration } from 'react-native'
import { useInsets } from '../controls/frame/insets'
import { BelowTopRoom } from '../controls/frame/TopRoom'
import { Layer } from '../controls/sheets/Layer'
import { CallChip } from '../talk/conversation/CallChip'
import { useTalk } from '../talk/talkStore'
import { draw } from '../testing/draw'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { fakeSockets } from '../testing/fakeSockets'
import { CallRoot } from './CallRoot'
import { returnToCall } from './callInHand'
import { CallOverlay } from './screens/CallOverlay'

/**
 * Serves both as a call that rings here and as one placed here: the frame around it, `incoming` or
 * `ringing`, decides which.
 */
const call = { callId: 'k1', from: 'ann', to: 'me', mode: 'p2p', startedAt: 1 }
const room = { roomId: 'r1', title: '', participants: [1, 2] }
/**
 * Looked up on each use, because a reconnect or a new sign-in may bring a newer socket. A kept
 * reference could point at the dropped one.
 */
const socket = () => fakeSockets.at(-1)!
/**
 * Frames arrive in order with no wait between them, so a check afterwards sees the state after the
 * last one.
 */
const hubSays = (...frames: object[]) => act(async () => frames.forEach((frame) => void socket().say(frame)))
const annRings = () => hubSays({ type: 'incoming', call, fromName: 'Ann' })
/**
 * The async form lets promises settle between timers, which code that awaits something before its
 * next timer needs.
 */
const wait = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))
const tap = (name: string) => act(async () => fireEvent.press(screen.getByRole('button', { name })))
/** As somebody who has seen what is there. */
const press = async (name: string) => {
  // Buttons ignore a tap that comes right after they appear, so a plain `tap` on a fresh ring does
  // nothing.
  await wait(500)
  await tap(name)
}
const lastSent = () => socket().frames.at(-1)

const App = ({ covered = false }) => (
  <>
    {covered && <Layer />}
    <CallOverlay />
    <CallRoot />
  </>
)

/**
 * Puts the inset into the text, where a test can read it.
 */
const Top = () => <Text>{`top ${useInsets().top}`}</Text>

const openURL = jest.spyOn(Linking, 'openURL')
const vibrate = jest.spyOn(Vibration, 'vibrate').mockImplementation()
const cancel = jest.spyOn(Vibration, 'cancel').mockImplementation()

beforeEach(async () => {
  // Fake time comes before the drawing, so that the timers the app sets on mounting are fake as
  // well.
  jest.useFakeTimers()
  // A reset also drops one-time answers that were queued and not used, so a rejected `openURL`
  // cannot leak into the next test.
  for (const spy of [openURL, vibrate, cancel]) spy.mockReset()
  signInAs({ orgId: 'studio' })
  draw(<App />)
  await act(async () => socket().open())
})
afterEach(() => {
  // Unmounting comes first, so that the app clears its timers on the same fake clock that set
  // them.
  cleanup()
  jest.useRealTimers()
})

test('an accepted call moves into a room, whose page opens by itself once', async () => {
  await annRings()
  // No delay, two bells of 380 ms with 180 between them, then 2000 of quiet; `true` repeats the
  // pattern.
  expect(vibrate.mock.calls).toEqual([[[0, 380, 180, 380, 2000], true]])
  await press('Accept')
  expect(lastSent()).toEqual({ type: 'accept', callId: 'k1' })
  await hubSays({ type: 'joined', call, join: {} })
  expect(lastSent()).toEqual({ type: 'callRelay', callId: 'k1' })
  expect(cancel).toHaveBeenCalled()

  // Hearing of a room is not being in it: the page waits for `roomJoined`.
  await hubSays({ type: 'room', room })
  expect(openURL).not.toHaveBeenCalled()
  openURL.mockRejectedValueOnce(new Error('no browser'))
  await hubSays({ type: 'roomJoined', room, join: {} }, { type: 'joined', call: { ...call, mode: 'room' } })
  // A repeated `roomJoined` must not open the page again, hence the exact list with one call
  // below, although that one call failed.
  await hubSays({ type: 'roomJoined', room, join: { again: true } })
  expect(openURL.mock.calls).toEqual([[expect.stringMatching(/\/m\/r1\?n=anna$/)]])
  screen.getByText('Could not open the room, tap Open')
  await press('Open')
  screen.getByText('2 people')
  openURL.mockRejectedValueOnce(new Error('no browser'))
  // No call screen is wanted here, so `returnToCall` takes its other branch and opens the room
  // from the talk store.
  await act(async () => returnToCall())
  screen.getByText('Could not open the room, tap Open')
  await press('Open')

  // Two minutes on, the last frame is still the relay request: no late timer has left the call or
  // asked again.
  await wait(120_000)
  expect(lastSent()).toMatchObject({ type: 'callRelay' })
  await press('Leave')
  expect(lastSent()).toEqual({ type: 'roomLeave', roomId: 'r1' })
  expect(router.push).not.toHaveBeenCalled()
})

// The hub may skip the `joined` frame in room mode. `roomJoined` alone has to end the wait,
// whether the app had asked for a relay or had only accepted. After 30 seconds there is no failure
// notice, and the last frame is still the one sent before the room came.
test.each([
  ['that moved there', [{ type: 'joined', call, join: {} }], 'callRelay'],
  ['into a room', [], 'accept'],
])('a call %s goes on when the hub tells only of the room', async (_, before, said) => {
  await annRings()
  await press('Accept')
  await hubSays(...before)
  await hubSays({ type: 'roomJoined', room, join: {} })
  await wait(30_000)
  screen.getByText('2 people')
  expect(screen.queryByText('Could not reach Corvane')).toBeNull()
  expect(lastSent()).toEqual({ type: said, callId: 'k1' })
})

// Being in `r0` already must not pass for the call having reached its room. The relay is still
// asked for, and only `r1` settles the call.
test('a call that is accepted in a room goes on in its own, also when the hub tells only of that', async () => {
  await hubSays({ type: 'roomJoined', room: { ...room, roomId: 'r0' }, join: {} })
  await annRings()
  await press('Accept')
  await hubSays({ type: 'joined', call, join: {} }, { type: 'roomJoined', room, join: {} })
  await wait(30_000)
  expect(screen.queryByText('Could not reach Corvane')).toBeNull()
  expect(lastSent()).toEqual({ type: 'callRelay', callId: 'k1' })
})

test("a room that cannot be opened from its conversation says so on the room's card", async () => {
  await hubSays({ type: 'room', room })
  screen.rerender(
    <>
      <App />
      <CallChip callable={undefined} />
    </>,
  )
  openURL.mockRejectedValueOnce(new Error('no browser'))
  await press('Join')
  screen.getByText('Could not open the room, tap Open')
})

// The first tap lands 0 ms after the ring appears and is ignored, and so is the one on "Leave"
// right after the room's card comes up.
test('neither a tap that was on its way answers a ring, nor does the second tap on "Accept" leave the call', async () => {
  // Collects just these two frame types in the order sent; `match` gives null when there are none.
  const said = () => JSON.stringify(socket().frames).match(/"accept"|"roomLeave"/g)
  await annRings()
  await tap('Accept')
  expect(said()).toBeNull()
  await press('Accept')
  await hubSays({ type: 'joined', call, join: {} }, { type: 'roomJoined', room, join: {} })
  await tap('Leave')
  expect(said()).toEqual(['"accept"'])
})

test('screens begin below the card of a room for as long as it lasts', async () => {
  screen.rerender(
    <>
      <App />
      <BelowTopRoom>
        <Top />
      </BelowTopRoom>
    </>,
  )
  await hubSays({ type: 'roomJoined', room, join: {} })
  // The test renderer measures nothing, so the card's height is reported by hand. With 60 the
  // content starts at 68, which is 8 below the card.
  fireEvent(screen.getByText('In a room'), 'layout', { nativeEvent: { layout: { height: 60 } } })
  screen.getByText('top 68')
  await press('Leave')
  screen.getByText('top 0')
})

test('a ring that the hub no longer knows stops when it is accepted', async () => {
  await annRings()
  await press('Accept')
  // The error names no call, so it is taken to be about the one just accepted.
  await hubSays({ type: 'error', reason: 'call_not_ringing' })
  screen.getByText('That call is no longer ringing')
  expect(screen.queryByText('Incoming call')).toBeNull()
  expect(cancel).toHaveBeenCalled()
})

test('a decline with the socket down goes out when it is back', async () => {
  await annRings()
  act(() => socket().drop())
  await press('Decline')
  await wait(500)
  act(() => socket().open())
  // Looks for the frame anywhere in the list, as a fresh connection also sends opening frames of
  // its own.
  expect(socket().frames).toContainEqual({ type: 'decline', callId: 'k1', reason: 'no' })
  expect(screen.queryByText('Ann')).toBeNull()
})

// The screen empties at once, before the hub can know. What was decided is kept and sent on the
// next connection.
test.each([
  [{ type: 'ringing', call }, 'Hang up', { type: 'cancel', callId: 'k1' }],
  [{ type: 'roomJoined', room, join: {} }, 'Leave', { type: 'roomLeave', roomId: 'r1' }],
])('after %j, "%s" works without a connection, and the hub hears of it later', async (frame, name, told) => {
  await hubSays(frame)
  act(() => socket().drop())
  await press(name)
  expect(screen.toJSON()).toBeNull()
  await wait(500)
  act(() => socket().open())
  expect(socket().frames).toContainEqual(told)
})

// The cancel and the other side's answer pass each other on the way. Each late join is answered by
// leaving, first the call and then the room, and the closing `room` frame must not bring the room
// back.
test('who has hung up is not drawn into the call by an answer that crossed it', async () => {
  await hubSays({ type: 'ringing', call })
  await press('Hang up')
  await hubSays(
    { type: 'joined', call, join: {} },
    { type: 'roomJoined', room, join: {} },
    { type: 'room', room },
  )
  expect(socket().frames.slice(-3)).toEqual([
    { type: 'cancel', callId: 'k1' },
    { type: 'leave', callId: 'k1' },
    { type: 'roomLeave', roomId: 'r1' },
  ])
  expect(useTalk.getState()).toMatchObject({ active: null, room: null })
  expect(openURL).not.toHaveBeenCalled()
})

// The refusal names `k2`, so it neither ends `k1` nor shows a notice.
test('a second call that is refused as busy leaves the first one to hang up', async () => {
  await hubSays({ type: 'ringing', call }, { type: 'declined', callId: 'k2', reason: 'busy' })
  screen.getByText('Calling…')
  expect(screen.queryByText('Busy right now')).toBeNull()
  await press('Hang up')
  expect(lastSent()).toEqual({ type: 'cancel', callId: 'k1' })
})

// This device accepted nothing, so `joined` tells of a call taken elsewhere. After the reconnect
// the hub does not mention it again, and what is not repeated has to go.
test.each([
  ['a call on another device', { type: 'joined', call, join: {} }],
  ['a wait for the host', { type: 'roomWaiting', room }],
])('%s whose end came during a cut does not stay', async (_, frame) => {
  await hubSays(frame)
  await wait(20_000)
  act(() => socket().drop())
  await wait(500)
  await act(async () => socket().open())
  expect(useTalk.getState()).toMatchObject({ active: null, roomWaiting: null })
})

test.each([
  [{ type: 'incoming', call, fromName: 'Ann' }, 'Ann'],
  [{ type: 'ringing', call }, 'Calling…'],
])('a ring whose end was lost stops, and the next call is taken', async (frame, words) => {
  await hubSays(frame)
  // A ring lasts 90 seconds: at 89,999 ms it still shows, and one more millisecond ends it.
  await wait(89_999)
  screen.getByText(words)
  await wait(1)
  expect(screen.queryByText(words)).toBeNull()
  screen.getByText('No answer')
  // Proves that the lost call was let go of, as a call still in hand would stand in the way of
  // `k2`.
  await hubSays({ type: 'incoming', call: { ...call, callId: 'k2' }, fromName: 'Bo' })
  await press('Accept')
  expect(lastSent()).toEqual({ type: 'accept', callId: 'k2' })
})

// The buttons answer the first ring, so "Decline" settles `k1` and `k2` rings on until its own
// limit ends it.
test('a second ring does not lend its name to the first, nor ring for ever', async () => {
  await annRings()
  await hubSays({ type: 'incoming', call: { ...call, callId: 'k2' }, fromName: 'Bo' })
  screen.getByText('Ann')
  await press('Decline')
  await wait(90_000)
  expect(screen.queryByText('Incoming call')).toBeNull()
})

// After a decline, accepting `k2` sends nothing else. During the own ring it first cancels `k1`,
// as only one call can be in hand.
test.each([
  ['a ring that was declined', { type: 'incoming', call, fromName: 'Ann' }, 'Decline', []],
  ['the own ring', { type: 'ringing', call }, null, [{ type: 'cancel', callId: 'k1' }]],
])('who rings during %s can still be answered', async (_, frame, ending, ended) => {
  await hubSays(frame, { type: 'incoming', call: { ...call, callId: 'k2' }, fromName: 'Bo' })
  if (ending) await press(ending)
  screen.getByText('Bo')
  // Counted after the decline, so that its frame stays out of the comparison.
  const before = socket().frames.length
  await press('Accept')
  expect(socket().frames.slice(before)).toEqual([...ended, { type: 'accept', callId: 'k2' }])
})

test('declining who rings during the own ring leaves that one', async () => {
  await hubSays(
    { type: 'ringing', call },
    { type: 'incoming', call: { ...call, callId: 'k2' }, fromName: 'Bo' },
  )
  await press('Decline')
  expect(lastSent()).toEqual({ type: 'decline', callId: 'k2', reason: 'no' })
  expect(screen.queryByText('Bo')).toBeNull()
  screen.getByText('Calling…')
})

// One "Ann" at each step means the ring is drawn either in the sheet or outside it, not in both.
// The single `vibrate` call means that moving does not start the ringing over.
test('a ring moves into an open sheet and back, and rings on meanwhile', async () => {
  await annRings()
  screen.rerender(<App covered />)
  expect(screen.getAllByText('Ann')).toHaveLength(1)
  screen.rerender(<App />)
  expect(screen.getAllByText('Ann')).toHaveLength(1)
  expect(vibrate).toHaveBeenCalledTimes(1)
})

test('each notice has its own four seconds, also with the same words', async () => {
  const busy = { type: 'declined', callId: 'k1', reason: 'busy' }
  await hubSays(busy)
  await wait(3000)
  await hubSays(busy)
  // The first notice would have ended 1000 ms into this wait. The words still show at 3999, so the
  // second notice runs on its own timer.
  await wait(3999)
  screen.getByText('Busy right now')
  await wait(1)
  expect(screen.toJSON()).toBeNull()
  await hubSays(busy)
  screen.getByText('Busy right now')
})

// One row changes the organisation while signed in, the other signs out first.
test.each([
  ['another organisation', () => {}],
  ['a sign-out', signOutNow],
])('nothing that is owed outlasts %s', async (_, leave) => {
  await annRings()
  act(() => socket().drop())
  await press('Decline')
  await act(async () => leave())
  await act(async () => signInAs({ orgId: 'garden' }))
  act(() => socket().open())
  // Arrays have to match in length here, so these two frames are all that was sent and the owed
  // decline is not among them.
  expect(socket().frames).toMatchObject([{ type: 'hello' }, { type: 'conversations' }])
  // The same call id rings again and can be accepted, so the earlier decline has left no trace on
  // it.
  await annRings()
  await press('Accept')
  expect(lastSent()).toMatchObject({ type: 'accept' })
})
