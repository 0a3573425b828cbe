/*
 * Runs the phone's voice sync against a faked service, a fake clock and the real buttons, and
 * checks what is sent and what the person sees. Most tests call start, which sets the service's
 * answer, draws the sync with its pill and mute button, and lets the first exchange finish. After
 * that they move the clock to reach the next poll, or hold an answer back to make requests
 * overlap. The last test draws nothing and works on the voice sources alone.
 */
import type { VoicePatch } from '@corvane/core/account/profile'
import { act, fireEvent, screen } from '@testing-library/react-native'
import { draw } from '../testing/draw'
import { setAppActive } from '../testing/fakeActivity'
import { signInAs, signOutNow } from '../testing/fakePerson'
import { fakeService } from '../testing/fakeService'
import { BokoMuteButton } from './BokoMuteButton'
import { BokoSpeakingPill } from './BokoSpeakingPill'
import { PhoneVoiceSync } from './PhoneVoiceSync'
import { __resetPhoneMute, onPhoneHush, phoneMuted } from './phoneMute'
import { bokoVoiceSource, readBokoVoiceActivity } from './voiceActivity'
import { phoneSpeakerId } from './voiceSync'

const PATH = '/api/profile/voice'
const DESKTOP = { id: 'd1', kind: 'desktop', voice: '' }
/**
 * The hush counter starts at 3, so a test raises it to 4 to stand for a hush from elsewhere.
 */
const state = (voice: object = {}) => ({ body: { voice: { muted: false, at: 0, hush: 3, ...voice } } })
/**
 * With 0 ms it still lets settled promises and due timers run inside act, so the screen is up to
 * date afterwards.
 */
const pass = (ms = 0) => act(() => jest.advanceTimersByTimeAsync(ms))
const patches = () => fakeService.sent(`PUT ${PATH}`).map(({ body }) => body as VoicePatch)
const hushed = jest.fn()

async function start(voice?: object) {
  fakeService.on(PATH, state(voice))
  draw(
    <>
      <PhoneVoiceSync />
      <BokoSpeakingPill />
      <BokoMuteButton />
    </>,
  )
  await pass()
}

// The fake timers cover Date.now too, which the sync reads to space its heartbeats.
beforeEach(() => {
  jest.useFakeTimers()
  __resetPhoneMute()
  onPhoneHush(hushed.mockClear())
  signInAs({ token: 'secret', orgId: 'org' })
})
afterEach(() => jest.useRealTimers())

// One load at the start and one at 4000 ms make two. Coming back to the foreground asks at once,
// the third, and nothing follows the sign-out. The exact header match would fail on any workspace
// header.
test('it polls only in the foreground and while signed in, and names no workspace', async () => {
  await start()
  await pass(4000)
  expect(fakeService.sent(PATH)).toHaveLength(2)
  expect(fakeService.sent(PATH)[0]!.headers).toEqual({ authorization: 'Bearer secret' })
  setAppActive(false)
  await pass(9000)
  setAppActive(true)
  await pass()
  act(signOutNow)
  await pass(9000)
  expect(fakeService.sent(PATH)).toHaveLength(3)
})

// The first answer only stores 3 as the mark to compare with. The rise to 4 hushes once, as later
// polls find 4 already stored.
test('the first answer never hushes; a counter that rises does so once', async () => {
  await start()
  expect(hushed).not.toHaveBeenCalled()
  fakeService.on(PATH, state({ hush: 4 }))
  await pass(12_000)
  expect(hushed).toHaveBeenCalledTimes(1)
})

test('"Stop" hushes every device, and comes back neither as a hush nor as the old speaker', async () => {
  await start({ speaker: DESKTOP })
  // A known remote speaker shortens the poll to 1500 ms, so this GET is still open when "Stop" is
  // pressed and the hush has to wait behind it.
  const answerPoll = fakeService.hold(`GET ${PATH}`)
  const answerHush = fakeService.hold(`PUT ${PATH}`)
  await pass(1500)
  fireEvent.press(screen.getByLabelText('BOKO speaks in the desktop app. Stop'))
  answerPoll(state({ speaker: DESKTOP }))
  await pass()
  expect(screen.queryByText('Stop')).toBeNull()
  // The counter rises from 3 to 4 through the phone's own hush, so this answer must not hush it a
  // second time.
  answerHush(state({ hush: 4 }))
  await pass()
  expect(patches()).toEqual([{ hush: true }])
  expect(hushed).toHaveBeenCalledTimes(1)
})

test('a mute hides the pill, and is sent until the service has it', async () => {
  await start({ speaker: { ...DESKTOP, kind: 'fridge' } })
  screen.getByText('BOKO speaks in a browser window')
  fireEvent.press(screen.getByLabelText('Mute BOKO on all your devices'))
  const mute = { muted: true, at: Date.now() }
  await pass()
  expect(screen.queryByText('Stop')).toBeNull()
  // Until here the service answered with an unmuted state from time 0, which leaves the mute
  // pending. The next exchange sends it again, and this answer ends the repeats.
  fakeService.on(PATH, state(mute))
  await pass(20_000)
  expect(patches()).toEqual([{ mute }, { mute }])
  screen.getByText('Muted')
})

test('while the phone speaks it sends heartbeats, then "quiet"; the pill hushes it alone', async () => {
  await start({ speaker: DESKTOP })
  const source = bokoVoiceSource('speaking', 'System voice')
  act(() => source.setActive(true))
  // Heartbeats go out at 0 and 6000 ms; the polls between them, every 1500 ms, only load.
  await pass(7000)
  fireEvent.press(screen.getByText('BOKO speaks on this phone · System voice'))
  expect(hushed).toHaveBeenCalledTimes(1)
  act(source.stop)
  await pass()
  const speaking = { id: phoneSpeakerId(), kind: 'phone', voice: 'System voice', ttlMs: 12_000 }
  expect(patches()).toEqual([{ speaking }, { speaking }, { quiet: phoneSpeakerId() }])
})

test('a request that hangs does not end the sync', async () => {
  await start()
  fakeService.hold(PATH)
  // The poll that starts at 4000 ms is given up 8000 ms later, and the next comes 4000 ms after
  // that, at 16,000 ms in all.
  await pass(4000)
  fakeService.on(PATH, state({ muted: true, at: 5 }))
  await pass(12_000)
  expect(phoneMuted()).toBe(true)
})

test('an answer for one person does not reach the next', async () => {
  await start()
  const answer = fakeService.hold(PATH)
  await pass(4000)
  fakeService.on(PATH, state())
  act(() => signInAs({ email: 'boris@example.com' }))
  // This answer belongs to the run of the person before. Its mute is newer than the one held, so
  // it would be adopted if the run were not compared.
  answer(state({ muted: true, at: 5, speaker: DESKTOP }))
  await pass()
  expect(phoneMuted()).toBe(false)
  expect(screen.queryByText('Stop')).toBeNull()
})

test('of two speakers the later one holds the activity, and a stopped one stays out', () => {
  const [cloud, system] = [
    bokoVoiceSource('speaking', 'Cloud voice'),
    bokoVoiceSource('speaking', 'System voice'),
  ]
  cloud.setActive(true)
  system.setActive(true)
  const activity = readBokoVoiceActivity()
  cloud.stop()
  cloud.setActive(true)
  expect(readBokoVoiceActivity()).toBe(activity)
  expect(activity).toEqual({ microphone: false, speaking: true, voice: 'System voice' })
  system.stop()
  expect(readBokoVoiceActivity()).toEqual({ microphone: false, speaking: false, voice: null })
})
