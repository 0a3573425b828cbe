/*
 * Presses the dictation button as a person would and follows a recording from the microphone
 * through the transcription service to `onText`, with audio, service, route and session faked. The
 * button is drawn anew for each test without `onError`, so it shows failures itself and the tests
 * can read them on the screen. Several tests end by checking that nothing of the recording is left
 * behind.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { t } from '../languages/useT'
import { takeAudioFocus } from '../platform/audio/audioFocus'
import { draw } from '../testing/draw'
import { setAppActive } from '../testing/fakeActivity'
import { fakeAudio } from '../testing/fakeAudio'
import { signInAs } from '../testing/fakePerson'
import { setRoute } from '../testing/fakeRouter'
import { fakeService, type Reply } from '../testing/fakeService'
import { Dictate } from './Dictate'
import { voiceErrorText } from './transcription'

const PATH = '/api/voice/transcribe'
const onText = jest.fn()
/**
 * The zero timeout lets promises that are already due finish inside `act`, so that React has drawn
 * their result before the next line.
 */
const settle = (change?: () => unknown) =>
  act(async () => {
    change?.()
    await new Promise((resolve) => setTimeout(resolve))
  })
const press = (name: string) => settle(() => fireEvent.press(screen.getByLabelText(name)))

/** Takes a moment to work, or the second tap of a double tap would end the recording. */
const finish = () =>
  waitFor(async () => {
    await press('Done')
    expect(screen.queryByLabelText('Done')).not.toBeOnTheScreen()
  })

/**
 * Microphone, audio mode and recorded files are separate things to give back. The mode is checked
 * for falsy because it may never have been set.
 */
function expectNothingHeld() {
  expect(fakeAudio.recorders.some((recorder) => recorder.holdsMicrophone)).toBe(false)
  expect(fakeAudio.mode.allowsRecording).toBeFalsy()
  expect(fakeAudio.files.size).toBe(0)
}

beforeEach(() => {
  signInAs({ token: 'secret', orgId: 'org' })
  // `mockClear` returns the mock itself, so this empties the calls of the test before and passes
  // it on.
  draw(<Dictate onText={onText.mockClear()} />)
})

test('the words arrive trimmed, also when the screen was left meanwhile', async () => {
  const answer = fakeService.hold(PATH)
  await press('Say it')
  expect(fakeAudio.recorders[0]!.limitSeconds).toBe(120)
  await finish()
  expect(screen.getByLabelText('Transcribing…')).toBeDisabled()
  // Losing the focus drops a recording, but one that is already being transcribed goes on.
  await settle(() => setRoute({ focused: false }))
  await settle(() => answer({ body: { text: ' hello ' } }))
  expect(onText.mock.calls).toEqual([['hello']])
  const [{ line, headers }] = fakeService.sent(PATH) as [ReturnType<typeof fakeService.sent>[0]]
  expect(line).toBe(`POST ${PATH}?language=en`)
  // The match is exact: a further header, for instance one with the organisation, would fail it.
  expect(headers).toEqual({ accept: '*/*', authorization: 'Bearer secret', 'content-type': 'audio/mp4' })
  expectNothingHeld()
})

test('the words of one person do not reach the next', async () => {
  const answer = fakeService.hold(PATH)
  await press('Say it')
  await finish()
  // The answer is still out when the person changes, so it belongs to someone who is no longer
  // signed in and must be discarded.
  signInAs({ email: 'boris@example.com' })
  await settle(() => answer({ body: { text: 'hello' } }))
  expect(onText).not.toHaveBeenCalled()
})

test('a transcription that never comes is given up, and one can dictate again', async () => {
  jest.useFakeTimers()
  // Moves the fake clock and lets promises run in between; `act` makes React draw what follows
  // from it.
  const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))
  fakeService.hold(PATH)
  // The second press comes too soon, as that of a double tap.
  for (const [name, ms] of [
    ['Say it', 1],
    ['Done', 500],
    ['Done', 1],
  ] as const) {
    fireEvent.press(screen.getByLabelText(name))
    await pass(ms)
  }
  // `getBy…` throws when nothing matches, so this line is a check in itself: the second "Done" has
  // ended the recording.
  screen.getByLabelText('Transcribing…')
  await pass(120_000)
  jest.useRealTimers()
  screen.getByText('Voice did not go through. You can type instead.')
  expect(screen.getByLabelText('Say it')).toBeEnabled()
})

// Blank words count as a failure, since `onText` never gets an empty text. A refusal with a
// message is shown in the service's words, one without it by its status.
test.each<[Reply, string]>([
  [{ body: { text: ' ' } }, 'I did not hear any words. Try once more.'],
  [{ status: 500 }, 'Voice transcription answered 500.'],
  [{ status: 429, body: { message: 'Slow down.' } }, 'Slow down.'],
])('%j is shown until the next start', async (reply, text) => {
  fakeService.on(PATH, reply)
  await press('Say it')
  await finish()
  // As after a double tap on "Done".
  await press('Say it')
  screen.getByText(text)
  expectNothingHeld()
  // Presses until one counts: the button ignores presses for a moment after it has changed. The
  // start that does count clears the message.
  await waitFor(async () => {
    await press('Say it')
    expect(screen.queryByText(text)).not.toBeOnTheScreen()
  })
})

test('a refused microphone is named until it is allowed', async () => {
  fakeAudio.allowed = false
  await press('Say it')
  screen.getByText(t('listen.permission', 'en'))
  fakeAudio.allowed = true
  // Allowing the microphone happens outside the app, so coming back to it is what clears the
  // message, with no new press.
  await settle(() => [setAppActive(false), setAppActive(true)])
  expect(screen.queryByText(t('listen.permission', 'en'))).toBeNull()
})

// Leaving throws the recording away: its file is gone and no request was made, unlike a recording
// ended by another sound.
test.each([
  ['the screen loses the focus', () => setRoute({ focused: false })],
  ['the screen closes', () => screen.unmount()],
])('a recording is dropped when %s', async (_, leave) => {
  await press('Say it')
  await settle(leave)
  expectNothingHeld()
  expect(fakeService.sent(PATH)).toEqual([])
})

test('a call or another sound ends a recording, and its words still arrive', async () => {
  fakeService.on(PATH, { body: { text: 'hello' } })
  await press('Say it')
  // Taking the audio focus acts like "Done": the recording stops, and what was said so far is
  // transcribed.
  await settle(() => takeAudioFocus(() => undefined))
  expect(onText.mock.calls).toEqual([['hello']])
  expectNothingHeld()
})

test('of two starts that overlap, only the second holds the microphone', async () => {
  let prepared = () => {}
  // Holds both starts in their preparation, where the label is still "Say it". When it resolves,
  // the first must see that it was overtaken and let go of the microphone.
  fakeAudio.preparing = new Promise((resolve) => (prepared = resolve))
  await press('Say it')
  await press('Say it')
  await settle(prepared)
  expect(fakeAudio.recorders.map((recorder) => recorder.holdsMicrophone)).toEqual([false, true])
})

// A refusal is known by the error's name or by "denied" in its message, in either case of letters.
// Otherwise a known name decides before the message does, a plain message is shown trimmed, and a
// value that is no error gets the general text.
test.each([
  [Object.assign(new Error('no'), { name: 'NotAllowedError' }), t('listen.permission', 'en')],
  [new Error('Access DENIED'), t('listen.permission', 'en')],
  [Object.assign(new Error('no'), { name: 'AbortError' }), t('listen.unavailable', 'en')],
  [new Error(' Could not read the recording. '), 'Could not read the recording.'],
  ['no error at all', t('listen.failed', 'en')],
])('the failure %s is put into words', (failure, text) =>
  expect(voiceErrorText(failure, (key) => t(key, 'en'))).toBe(text),
)
