/*
 * Runs the overlay's screen against fake audio, a fake service and a fake router, pressing buttons
 * by their names. Most cases finish in `expectEnd`, which checks where the person ends up and that
 * no microphone, recording mode or file is left behind. Timers are fake, so `pass` has to run
 * after each action to let pending promises and the recorder's watch move on.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { router } from 'expo-router'
import { claimPrompt } from '../../controls/frame/promptHandoff'
import { takeAudioFocus } from '../../platform/audio/audioFocus'
import { draw } from '../../testing/draw'
import { fakeAudio } from '../../testing/fakeAudio'
import { setRoute } from '../../testing/fakeRouter'
import { fakeService } from '../../testing/fakeService'
import { readBokoVoiceActivity } from '../voiceActivity'
import { ListenOverlayScreen } from './ListenOverlayScreen'

const PATH = '/api/voice/transcribe'
const pass = (ms = 0) => act(() => jest.advanceTimersByTimeAsync(ms))

async function open() {
  draw(<ListenOverlayScreen />)
  await pass()
}

async function press(name: string) {
  fireEvent.press(screen.getByRole('button', { name }))
  await pass()
}

/**
 * Text means one replacement by home and no step back; null means one step back and no
 * replacement. The exact call list also catches a text that is handed over twice.
 */
function expectEnd(text: string | null) {
  expect(jest.mocked(router.replace).mock.calls).toEqual(
    text ? [[`/(tabs)?ask=${encodeURIComponent(text)}`]] : [],
  )
  expect(router.back).toHaveBeenCalledTimes(text ? 0 : 1)
  // The link alone is not enough: the prompt must also have been handed over as a spoken one.
  if (text) expect(claimPrompt('voice', text)).toBe(true)
  expect(fakeAudio.recorders.some((recorder) => recorder.holdsMicrophone)).toBe(false)
  expect(fakeAudio.mode.allowsRecording).toBeFalsy()
  expect(fakeAudio.files.size).toBe(0)
  expect(readBokoVoiceActivity().microphone).toBe(false)
}

beforeEach(() => {
  jest.useFakeTimers()
  fakeService.on(PATH, { body: { text: ' Why & how? ' } })
})
afterEach(() => jest.useRealTimers())

// The second case shows that typing stops the microphone but keeps the recording. In the third,
// the second suggestion finds the overlay closed and is ignored. An empty "Send" and a double
// "Close" each step back once.
test.each([
  [['Done'], 'Why & how?'],
  [['Type', 'Cancel', 'Done'], 'Why & how?'],
  [['why is the run red?', 'show computeQuote'], 'why is the run red?'],
  [['Type', 'Send'], null],
  [['Close', 'Close'], null],
])('%j hands over %j', async (presses, text) => {
  await open()
  screen.getByText('Microphone on')
  expect(readBokoVoiceActivity().microphone).toBe(true)
  for (const name of presses) await press(name)
  expectEnd(text)
})

test('a recording that has reached its limit is still transcribed', async () => {
  await open()
  // Stops the recorder behind the overlay's back; the watch notices at its next tick, 150 ms
  // later.
  await fakeAudio.recorders[0]!.stop()
  await pass(150)
  screen.getByText('Microphone off')
  await press('Done')
  expectEnd('Why & how?')
})

test.each([
  ['a screen that comes over it', () => setRoute({ focused: false })],
  ['another sound', () => takeAudioFocus(() => undefined)],
])('%s turns the microphone off, and what was said is kept', async (_, come) => {
  await open()
  act(come)
  expect(fakeAudio.recorders[0]!.holdsMicrophone).toBe(false)
  act(() => setRoute({ focused: true }))
  await press('Done')
  expectEnd('Why & how?')
})

// The held promise keeps the recorder from being ready until the screen has lost focus. `open`
// must then end in an error, since the phase "starting" would never pass.
test('a screen that comes before the microphone is there leaves no overlay that waits for it', async () => {
  let prepared = () => {}
  fakeAudio.preparing = new Promise((resolve) => (prepared = resolve))
  await open()
  act(() => setRoute({ focused: false }))
  prepared()
  await pass()
  act(() => setRoute({ focused: true }))
  screen.getByText('Voice did not go through. You can type instead.')
  expect(fakeAudio.recorders.some((recorder) => recorder.holdsMicrophone)).toBe(false)
})

// `done` has already taken the recorder when "Cancel" closes the overlay, so the late answer has
// to be stopped by the `closed` flag.
test('words that come after "Cancel" are dropped', async () => {
  const answer = fakeService.hold(PATH)
  await open()
  await press('Done')
  await press('Cancel')
  answer({ body: { text: 'late' } })
  await pass()
  expectEnd(null)
})

test('a microphone that opens after "Cancel" is closed again', async () => {
  let prepared = () => {}
  fakeAudio.preparing = new Promise((resolve) => (prepared = resolve))
  await open()
  await press('Cancel')
  prepared()
  await pass()
  expectEnd(null)
})

// The unmount keeps the draft, so the first round finds "Status?". "Close" goes through `submit`,
// which empties it, so the second round finds nothing.
test('typed words are there again after a link has taken the overlay down, until it is closed', async () => {
  const field = () => screen.getByLabelText('Ask BOKO anything…')
  await open()
  await press('Type')
  fireEvent.changeText(field(), 'Status?')
  screen.unmount()
  for (const kept of ['Status?', '']) {
    await open()
    await press('Type')
    expect(field().props.value).toBe(kept)
    await press('Close')
    screen.unmount()
  }
})

// The refusal puts the overlay in the phase "error", from which typing must still lead to a
// normal, trimmed hand-over.
test('without the microphone it offers the settings, and typing works', async () => {
  fakeAudio.allowed = false
  await open()
  screen.getByText('Open Settings')
  await press('Type')
  fireEvent.changeText(screen.getByLabelText('Ask BOKO anything…'), ' Status? ')
  await press('Send')
  expectEnd('Status?')
})
