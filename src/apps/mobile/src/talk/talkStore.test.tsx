/*
 * Drives the real talk store over fake sockets and a fake service, and checks what it keeps, sends
 * and closes. The tests speak as the hub, through `last()` or `talkHub`, then look at the store's
 * state and at the frames that left. Time is faked, so reconnects and the 30 seconds of grace in
 * the background pass at once. All tests share one store, which is why each ends with a reset
 * before the real timers return.
 */
import type { FakeAnswer } from '@corvane/core/fakePeer'
import type { TalkConversation } from '@corvane/core/talk/frames'
import { act, render } from '@testing-library/react-native'
import { CallRoot } from '../calls/CallRoot'
import { useSessionStore } from '../session/sessionStore'
import { setAppActive } from '../testing/fakeActivity'
import { fakeService } from '../testing/fakeService'
import { fakeSockets } from '../testing/fakeSockets'
import { message, startTalk, talkHub } from '../testing/fakeTalk'
import { callWire, onCallFrame, useTalk } from './talkStore'

const MIRA = { status: 'signedIn', mode: 'cookie', orgId: 'studio', email: 'mira@studio.example' } as const
const TOMAS = { ...MIRA, email: 'tomas@studio.example' }

/**
 * Looked up at each call, since every reconnect adds a socket to the list.
 */
const last = () => fakeSockets.at(-1)!
const talk = useTalk.getState
const answerWith = (...answers: FakeAnswer[]) => fakeService.on('', ...answers)

beforeEach(() => {
  jest.useFakeTimers()
  // One body serves both requests, for the people and for whether calls are offered.
  answerWith({ body: { people: [{ userId: 'u1', name: 'Mira' }], configured: true } })
})
afterEach(() => {
  talk().reset()
  jest.useRealTimers()
})

const conversation = (id: string, unread: number) => ({ id, unread }) as TalkConversation
const call = { callId: 'k1', from: 'u1', to: 'u2', mode: 'p2p', startedAt: 1 }

test('talk follows who is signed in, and forgets one person before the next', async () => {
  useSessionStore.setState({ ...MIRA, status: 'loading' })
  const { unmount } = render(<CallRoot />)
  expect(fakeSockets).toHaveLength(0)

  await act(async () => useSessionStore.setState(MIRA))
  act(() => {
    last().open()
    last().say({ type: 'conversations', conversations: [conversation('c1', 7)] })
  })
  expect(talk()).toMatchObject({ status: 'online', configured: true, people: [{ name: 'Mira' }] })
  expect(talk().unread.get('c1')).toBe(7)

  await act(async () => useSessionStore.setState(TOMAS))
  // The change of person resets the store, which closes the first socket; the second belongs to
  // the next person.
  expect(fakeSockets.map(({ isClosed }) => isClosed)).toEqual([true, false])
  expect(talk()).toMatchObject({ status: 'connecting', unread: new Map() })

  await act(async () => useSessionStore.setState({ status: 'signedOut', mode: null, orgId: null }))
  expect(last().isClosed).toBe(true)
  expect(talk()).toMatchObject({ status: 'idle', people: null, configured: null })
  unmount()
})

test('without an organisation there is no talk', async () => {
  useSessionStore.setState({ ...MIRA, orgId: null })
  const { unmount } = render(<CallRoot />)
  expect(fakeSockets).toHaveLength(0)
  unmount()

  // A refusal for want of an organisation also disconnects, so the status is "idle" and not
  // "connecting".
  answerWith({ status: 403, body: { error: 'calls_require_org' } })
  talk().connect()
  await talk().loadPeople()
  expect(talk()).toMatchObject({ status: 'idle', peopleFailed: true, peopleError: 'calls_require_org' })
  expect(last().isClosed).toBe(true)
})

test('an answer for a person who has left is dropped', async () => {
  const [people, configured] = [talk().loadPeople(), talk().checkConfigured()]
  // The person changes while both requests are under way, so their answers arrive after the reset
  // and must not fill the new person's state.
  useSessionStore.setState(TOMAS)
  await Promise.all([people, configured])
  expect(talk()).toMatchObject({ people: null, configured: null })
})

test('names and calls that could not be asked for at the start are there once a socket opens', async () => {
  // The first two requests fail, one each. The third answer serves both repeats, which the store
  // makes on opening because `peopleFailed` is set.
  answerWith('offline', 'offline', { body: { people: [{ userId: 'u1', name: 'Mira' }], configured: true } })
  await Promise.all([talk().loadPeople(), talk().checkConfigured()])
  expect(talk()).toMatchObject({ peopleFailed: true, configured: false })
  talk().connect()
  last().open()
  await jest.advanceTimersByTimeAsync(0)
  expect(talk()).toMatchObject({ peopleFailed: false, configured: true, roster: new Map([['u1', 'Mira']]) })
})

test('a lost socket comes back and asks anew; what was counted stays meanwhile', () => {
  talk().connect()
  last().open()
  last().say({ type: 'conversations', conversations: [conversation('c1', 2)] })
  last().drop()
  expect(talk()).toMatchObject({ status: 'connecting', unread: new Map([['c1', 2]]) })
  jest.advanceTimersByTime(500)
  last().open()
  // The count outlives the socket, but the list counts as unsynced until the new socket has
  // brought it.
  expect(talk()).toMatchObject({ status: 'online', listSynced: false })
  expect(last().frames).toMatchObject([{ type: 'hello' }, { type: 'conversations' }])
})

test('a long list on a slow line gets through in the end', () => {
  talk().connect()
  // Each answer takes 45 seconds. If the client gives up sooner, the answer is lost with the
  // socket, so by the third try it has to wait long enough.
  for (let tries = 0; tries < 3 && !talk().listSynced; tries++) {
    const socket = last()
    socket.open()
    jest.advanceTimersByTime(45_000)
    if (!socket.isClosed) socket.say({ type: 'conversations', conversations: [] })
  }
  expect(talk().listSynced).toBe(true)
})

test('a hub that does not answer a decline is not said to be out of reach', () => {
  startTalk()
  talkHub.says({ type: 'incoming', call, fromName: 'Mira' })
  callWire.decline('k1')
  jest.advanceTimersByTime(30_000)
  expect(talk().lastNotice).toBeNull()
})

test('what came while a call held the socket in the background is read at the return', () => {
  startTalk(conversation('c1', 0))
  talk().openConversation('c1')
  setAppActive(false)
  talkHub.drops()
  talkHub.returns()
  // Also empties the record of frames, so that the check below sees only what the return to the
  // screen sent.
  expect(talkHub.heard()).not.toContainEqual({ type: 'read', conversationId: 'c1' })
  setAppActive(true)
  expect(talkHub.heard()).toEqual([{ type: 'read', conversationId: 'c1' }])
})

describe('where timers stand still in the background, after the grace', () => {
  beforeEach(() => {
    startTalk()
    talk().openConversation('c1')
    talkHub.heard()
    setAppActive(false)
    // Moves the clock without running any timer, as on a phone that suspends the app. The grace is
    // over, but the client can learn that only by comparing times when something happens.
    jest.setSystemTime(Date.now() + 30_000)
  })

  test('a message is not marked as read, and the socket sleeps', () => {
    talkHub.says({ type: 'message', message: message(1) })
    // The arriving frame itself shows that the grace has run out: no `read` goes out and the
    // socket closes.
    expect([talkHub.heard(), last().isClosed]).toEqual([[], true])
  })

  test('a ring still holds the socket', () => {
    // The listener stands in for the calls code. It runs while the frame is being taken in, so the
    // hold has to count before the socket is put to sleep.
    const stop = onCallFrame(() => callWire.hold(true))
    talkHub.says({ type: 'incoming', call, fromName: 'Mira' })
    stop()
    expect(last().isClosed).toBe(false)
  })

  test('the return to the screen brings a new socket', () => {
    setAppActive(true)
    expect(fakeSockets.map(({ isClosed }) => isClosed)).toEqual([true, false])
  })
})

test('in the background the socket sleeps, unless a call holds it', () => {
  talk().connect()
  last().open()
  last().say({ type: 'conversations', conversations: [] })
  setAppActive(false)
  // One millisecond short of the grace. The return has to cancel the wait, or the socket would
  // close during the next minute.
  jest.advanceTimersByTime(29_999)
  setAppActive(true)
  jest.advanceTimersByTime(60_000)
  expect(last().isClosed).toBe(false)

  setAppActive(false)
  callWire.hold(true)
  jest.advanceTimersByTime(60_000)
  expect(last().isClosed).toBe(false)
  // Letting go starts a full grace of 30 seconds, although the app has been in the background for
  // a minute already.
  callWire.hold(false)
  jest.advanceTimersByTime(30_000)
  expect(last().isClosed).toBe(true)
  // The client is still there and only sleeps, hence not "idle".
  expect(talk().status).toBe('connecting')

  // Waking opens a socket even in the background, but nothing holds it, so it sleeps again after
  // the grace.
  callWire.wake()
  last().open()
  jest.advanceTimersByTime(30_000)
  expect(fakeSockets.map(({ isClosed }) => isClosed)).toEqual([true, true])
  setAppActive(true)
  expect(fakeSockets).toHaveLength(3)
})

test('who signs out while ringing somebody hangs up', () => {
  startTalk()
  talkHub.says({ type: 'ringing', call })
  useSessionStore.setState({ status: 'signedOut', mode: null, orgId: null })
  // The cancel has to leave before the reset closes the socket; otherwise the other side could
  // accept and be alone in the call.
  expect(talkHub.heard()).toEqual([{ type: 'cancel', callId: 'k1' }])
  expect(last().isClosed).toBe(true)
})

test('a ring is told after the store knows of it, and declining ends it here at once', () => {
  const seen: (string | undefined)[] = []
  const stop = onCallFrame(() => seen.push(talk().incoming?.fromName))
  talk().connect()
  last().open()
  last().say({ type: 'incoming', call, fromName: 'Mira' })
  last().say({ type: 'you', userId: 'u2' })
  stop()
  // The name was in the store when the listener ran. The `you` frame adds no entry, because it is
  // not among the frames that concern calls.
  expect(seen).toEqual(['Mira'])
  callWire.decline('k1')
  expect(talk().incoming).toBeNull()
  expect(last().frames.at(-1)).toEqual({ type: 'decline', callId: 'k1', reason: 'no' })
})
