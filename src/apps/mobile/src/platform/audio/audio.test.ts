/*
 * Runs the real player, recorder and speech modules against fakes of the Expo libraries. The fake
 * players share `mockFocus`, which stands for the audio focus of the device, so the tests can see
 * whether other apps may sound again. The fake recorder puts an empty file into `fakeAudio.files`,
 * which shows whether a recording was kept or deleted. Tests drive the device by hand: they call
 * `begin` on a fake player, or the listeners and callbacks that the modules handed over.
 */
import { requestRecordingPermissionsAsync } from 'expo-audio'
import * as Speech from 'expo-speech'
import { setAppActive } from '../../testing/fakeActivity'
import { fakeAudio } from '../../testing/fakeAudio'
import type { Player } from './audioTypes'
import { openPlayer } from './player'
import { prepareRecorder, requestMicrophone } from './recorder'
import { speak, stopSpeech } from './speech'

jest.unmock('./player')
jest.unmock('./recorder')
jest.unmock('./speech')
// The limit of 16 is small so that a short sentence already has to be split.
jest.mock('expo-speech', () => ({
  speak: jest.fn(),
  stop: jest.fn(async () => {}),
  maxSpeechInputLength: 16,
}))

const URI = 'file:///cache/Audio/one.m4a'
/**
 * One object serves for every recorder, so its calls are counted across all recorders of a test.
 */
const mockDevice = {
  uri: URI,
  prepareToRecordAsync: jest.fn(async () => void fakeAudio.files.set(URI, new Uint8Array())),
  record: jest.fn(),
  stop: jest.fn(async (): Promise<object> => ({ url: URI })),
  release: jest.fn(),
  addListener: jest.fn((_: string, _listener: (status: object) => void) => ({ remove() {} })),
}

/** As on Android: whoever is asked to play takes the focus, and the end of the last sound gives it back. */
const mockFocus = { isTaken: false }
const mockPlayers: { playing: boolean; begin(): void }[] = []
/**
 * The address picks the behaviour: 'broken.mp3' reports an error and never plays, 'slow.mp3' stays
 * silent until a test calls `begin`, and others sound at once.
 */
const mockPlayer = (uri: string) => {
  let tell = (_status: object) => {}
  const player = {
    playing: false,
    play() {
      mockFocus.isTaken = true
      if (uri === 'broken.mp3') tell({ playing: false, error: 'no decoder' })
      else if (uri !== 'slow.mp3') player.begin()
    },
    begin() {
      player.playing = true
      tell({ playing: true })
    },
    pause() {
      // Only a player that sounds gives the focus back. After a `play` that never sounded it stays
      // taken, unless `openPlayer` returns it.
      if (player.playing) mockFocus.isTaken = false
      player.playing = false
    },
    remove() {},
    release() {},
    addListener(_: string, listener: typeof tell) {
      tell = listener
      return { remove() {} }
    },
  }
  mockPlayers.push(player)
  return player
}
// Jest lifts this call above the imports, so the factory may use outer variables only if their
// names start with `mock`, and reads them only inside functions that run later.
jest.mock('expo-audio', () => ({
  createAudioPlayer: ({ uri }: { uri: string }) => mockPlayer(uri),
  // The flag changes before the first await, so a test can check it right after `pause` or
  // `release`. Becoming active again does not take the focus.
  setIsAudioActiveAsync: async (isActive: boolean) => {
    if (!isActive) mockFocus.isTaken = false
  },
  AudioModule: { AudioRecorder: jest.fn(() => mockDevice) },
  getRecordingPermissionsAsync: async () => ({ granted: true }),
  requestRecordingPermissionsAsync: jest.fn(async () => ({ granted: true })),
}))

// Forgets the calls but keeps the fake behaviour, so `mock.calls[0]` and the counts belong to the
// current test.
beforeEach(() => jest.clearAllMocks())

test('a microphone that is allowed is not asked for again', async () => {
  expect(await requestMicrophone()).toBe(true)
  expect(requestRecordingPermissionsAsync).not.toHaveBeenCalled()
})

test('a recording that is asked for off the screen begins only at the return', async () => {
  const recording = prepareRecorder('speech').then((recorder) => recorder.record())
  setAppActive(false)
  // Lets the promises that are ready run, so that the recorder has been prepared and waits for the
  // screen. Without this the next check would pass too early to mean anything.
  await new Promise(setImmediate)
  expect(mockDevice.record).not.toHaveBeenCalled()
  setAppActive(true)
  await recording
  expect(mockDevice.record).toHaveBeenCalled()
})

test('a microphone that does not open is named in words that the app knows, and not held', async () => {
  mockDevice.prepareToRecordAsync.mockRejectedValueOnce(new Error('setAudioSource failed.'))
  await expect(prepareRecorder('speech')).rejects.toMatchObject({ name: 'NotReadableError' })
  expect(mockDevice.release).toHaveBeenCalled()
})

test('a recording that ends at its limit is told once, and still given by a later stop', async () => {
  const onFinish = jest.fn()
  const recorder = await prepareRecorder('speech', { onFinish })
  recorder.record(60)
  // Plays the device's report that the time limit was reached. It starts the same stop that the
  // next line asks for, so both share one answer and one release.
  mockDevice.addListener.mock.calls[0]![1]({ isFinished: true, hasError: false })
  expect(await recorder.stop()).toBe(URI)
  expect(onFinish.mock.calls).toEqual([[URI]])
  expect(mockDevice.release).toHaveBeenCalledTimes(1)
  // A discard after the stop still deletes the file that was kept.
  await recorder.discard()
  expect(fakeAudio.files.size).toBe(0)
})

// The first case never calls `stop` on the device; in the second the device answers without a
// `url`. Both count as no recording.
test.each([
  ['never started', false],
  ['too short to be valid', true],
])('a recording that was %s frees the microphone and leaves no file', async (_, starts) => {
  const recorder = await prepareRecorder('speech')
  if (starts) {
    recorder.record()
    mockDevice.stop.mockResolvedValueOnce({})
  }
  expect(await recorder.stop()).toBeNull()
  expect(mockDevice.release).toHaveBeenCalled()
  expect(fakeAudio.files.size).toBe(0)
})

// In the first row the fake's own `pause` frees the focus; in the others nothing has sounded, so
// `openPlayer` has to return it.
test.each<[string, string, (player: Player) => void]>([
  ['clip.mp3', 'is released', (player) => player.release()],
  ['slow.mp3', 'is paused before it sounds', (player) => player.pause()],
  ['slow.mp3', 'is released before it sounds', (player) => player.release()],
  ['broken.mp3', 'has failed', () => {}],
])('other apps may sound again once the player of %s %s', async (uri, _, end) => {
  const player = openPlayer(uri, () => {})
  await player.play()
  end(player)
  expect(mockFocus.isTaken).toBe(false)
})

test('a clip that is about to sound keeps the focus when another is given up', async () => {
  const [first, second] = ['slow.mp3', 'slow.mp3'].map((uri) => openPlayer(uri, () => {})) as [Player, Player]
  await first.play()
  await second.play()
  // The second player has been asked to play but is still silent; returning the focus now would
  // take it from that player.
  first.release()
  expect(mockFocus.isTaken).toBe(true)
  mockPlayers.at(-1)!.begin()
  second.release()
  expect(mockFocus.isTaken).toBe(false)
})

test('a sound that was paused stays so when the system plays on what it had interrupted', async () => {
  const player = openPlayer('clip.mp3', () => {})
  await player.play()
  player.pause()
  const device = mockPlayers.at(-1)!
  // Stands for the system resuming the sound: the status says playing although nobody asked for
  // it, and the player pauses again.
  device.begin()
  expect(device.playing).toBe(false)
})

const spoken = () => jest.mocked(Speech.speak).mock.calls

test('a text beyond the limit of the engine is read in pieces', async () => {
  const reading = speak('One two. Three four five six')
  // The length is read anew each turn, so a piece handed over only after the one before it has
  // ended is finished too.
  for (let n = 0; n < spoken().length; n++) spoken()[n]![1]!.onDone!()
  expect(await reading).toBe('done')
  expect(spoken().map(([text]) => text.trim())).toEqual(['One two.', 'Three four', 'five six'])
})

test('a reading that was stopped while the engine started is silenced when it begins', async () => {
  const onStart = jest.fn()
  const reading = speak('Hello', { onStart })
  await stopSpeech()
  expect(await reading).toBe('stopped')
  // The engine reports its start only after the reading has already been answered as stopped.
  spoken()[0]![1]!.onStart!()
  expect(onStart).not.toHaveBeenCalled()
  expect(Speech.stop).toHaveBeenCalledTimes(2)
})
