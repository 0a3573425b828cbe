/*
 * Runs DirectCall against fake media and a fake clock, and PeerSenders against a hand-made
 * connection. The helper starts a call and gathers the signals it sends and the events it reports;
 * the tests then open or refuse devices, change the connection's state or let time pass, and
 * compare those two lists. Devices stay pending until openDevices is called, which lets a test act
 * in the gap between asking for a device and getting it.
 */
import { fakeCallMedia } from '../../testing/fakeCallMedia'
import { DirectCall, type MediaEvent } from './directCall'
import { PeerSenders } from './peerSenders'
import type { PeerSignal } from './peerSignal'

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

function begin(initiator = false) {
  const fake = fakeCallMedia()
  const sent: PeerSignal[] = []
  const events: MediaEvent[] = []
  const call = new DirectCall({
    media: fake.media,
    iceServers: [],
    initiator,
    send: (signal) => sent.push(signal),
    on: (event) => events.push(event),
  })
  // Runs at once as far as the request for the microphone, so the peer, its listeners and its
  // timers exist when begin returns. Awaiting it here would hang, as the test has yet to open the
  // device.
  void call.start()
  // Emptied in place, because the on callback keeps pushing into this same array.
  events.length = 0
  return { ...fake, call, sent, events }
}

const ice = (candidate: string): PeerSignal => ({ kind: 'ice', candidate, sdpMid: null, sdpMLineIndex: 0 })

test('the callee answers before its microphone is open; early candidates follow in order, past a bad one', async () => {
  const { call, peer, sent } = begin()
  peer.addIce.mockRejectedValueOnce(new Error('bad'))
  void call.signal(ice('a'))
  await call.signal(ice('b'))
  expect(peer.addIce).not.toHaveBeenCalled()
  void call.signal({ kind: 'offer', sdp: 'offer' })
  // Waiting for the last signal is enough: its promise is the end of the chain, behind the offer
  // and both early candidates.
  await call.signal(ice('c'))
  expect(peer.addIce.mock.calls).toMatchObject(['a', 'b', 'c'].map((candidate) => [{ candidate }]))
  expect(sent).toEqual([{ kind: 'answer', sdp: 'answer' }])
})

// A string is a new connection state, a number the milliseconds to let pass. A drop before the
// first connection is not reported, so the first row hears only the stall at 8000 and the timeout
// at 30 000. 14 999 is one short of LOST_MS.
test.each<[string, (string | number)[], string]>([
  ['never connecting', ['disconnected', 60_000], 'stalled timeout'],
  ['failing early', ['failed', 60_000], 'ice'],
  [
    'coming back',
    ['connected', 'disconnected', 14_999, 'connected', 60_000],
    'connected reconnecting connected',
  ],
  ['staying away', ['connected', 'disconnected', 15_000, 'failed'], 'connected reconnecting lost'],
])('a connection %s', (_, steps, told) => {
  const { become, events } = begin()
  for (const step of steps) typeof step === 'string' ? become(step) : jest.advanceTimersByTime(step)
  expect(events.map((event) => ('why' in event ? event.why : event.kind)).join(' ')).toBe(told)
})

test('a microphone that opens after the close is stopped, and nothing is told', async () => {
  const { call, openDevices, live, sent, events } = begin(true)
  call.close()
  await openDevices()
  // Goes past both the stall and the connect limit, so a timer that survived the close would show
  // up in events.
  jest.advanceTimersByTime(60_000)
  expect([live.size, sent, events]).toEqual([0, [], []])
})

test('a mute holds for a microphone that is still opening', async () => {
  const { call, openDevices, live, sent } = begin(true)
  // Without a track this only records the wish and sends nothing, which is why the first signal
  // below comes after the opening.
  call.setMic(false)
  await openDevices()
  expect([...live][0]?.setEnabled).toHaveBeenLastCalledWith(false)
  expect(sent).toEqual([
    { kind: 'media', mic: false, camera: false },
    { kind: 'offer', sdp: 'offer' },
  ])
})

test.each([
  [[true, false], 0],
  [[true, false, true], 1],
])('the last wish holds for a camera that is still opening: %j', async (wishes, cameras) => {
  const { call, openDevices, live, sent } = begin()
  await openDevices()
  // None is awaited, so all wishes fall while the first capture is pending. With on, off, on, the
  // third finds that capture still running and starts no second one.
  for (const on of wishes) void call.setCamera(on)
  await openDevices()
  expect([...live].filter(({ kind }) => kind === 'video')).toHaveLength(cameras)
  expect(sent.at(-1)).toEqual({ kind: 'media', mic: true, camera: cameras > 0 })
})

test('a refused microphone fails the call, a refused camera does not', async () => {
  const mute = begin()
  await mute.openDevices(false)
  expect(mute.events).toEqual([{ kind: 'failed', why: 'device' }])

  const { call, openDevices, events } = begin()
  await openDevices()
  void call.setCamera(true)
  await openDevices(false)
  // The first event tells of the microphone and is left out.
  expect(events.slice(1)).toEqual([{ kind: 'devices', mic: true, camera: false, trouble: 'camera' }])
})

test('an answer takes up the waiting track, and refuses a kind that the offer lacked', async () => {
  const sender = { replaceTrack: jest.fn() }
  const audio = { mid: '0', direction: 'recvonly', sender, receiver: { track: { kind: 'audio' } } }
  const senders = new PeerSenders({ getTransceivers: () => [audio] } as unknown as RTCPeerConnection)
  const track = {} as MediaStreamTrack
  await senders.set('audio', track)
  // Fixes the media sections. Audio was offered and gets its track; video was not, so setting it
  // afterwards must reject.
  await senders.forAnswer()
  expect(sender.replaceTrack).toHaveBeenCalledWith(track)
  expect(audio.direction).toBe('sendrecv')
  await expect(senders.set('video', track)).rejects.toThrow('no video section')
})
