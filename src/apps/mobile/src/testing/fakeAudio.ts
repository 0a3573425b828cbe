/*
 * Plays the audio files, recorder, player and speech of the device in memory, with one shared
 * record between the test and the code under test. The test sets permissions, delays and files in
 * that record beforehand; the module objects read them at the time of each call and add every
 * recorder, player and reading they create. The test then drives those entries itself, through
 * `events`, `tell` or `end`, because playback and speech do not finish on their own.
 */
import type {
  AudioMode,
  Player,
  PlayerStatus,
  Recorder,
  RecorderEvents,
  SpeechEnd,
  SpeechOptions,
} from '../platform/audio/audioTypes'
import { pause } from '../platform/pause'

interface FakeRecorder extends Recorder {
  mime: string
  isRecording: boolean
  holdsMicrophone: boolean
  limitSeconds?: number
  events: RecorderEvents
}

interface FakePlayer extends Player {
  uri: string
  playing: boolean
  released: boolean
  tell(status: Partial<PlayerStatus>): void
}

/**
 * A function rather than a constant, so that each reset gets new maps and arrays and nothing leaks
 * from one test into the next.
 */
const untouched = () => ({
  /** The answer to the question for the microphone. */
  allowed: true as boolean | Promise<boolean>,
  /** What preparing a recorder waits for. */
  preparing: undefined as Promise<void> | undefined,
  metering: -160,
  mode: {} as AudioMode,
  /** How long the device takes to change its mode. */
  modeMs: 0,
  /** The audio files that exist, by address. */
  files: new Map<string, Uint8Array>(),
  recorders: [] as FakeRecorder[],
  players: [] as FakePlayer[],
  /** What the system's voice was given; it reads until `end` is called. */
  readings: [] as ({ text: string; isOver: boolean; end(how: SpeechEnd): void } & SpeechOptions)[],
})

/** Everything behind `platform/audio`: set it up before, look at it after. */
export const fakeAudio = untouched()
/**
 * Overwrites the fields in place, since importers hold the object itself. A list or map taken out
 * of it before the reset is no longer the one in use.
 */
export const resetAudio = (): void => void Object.assign(fakeAudio, untouched())

export const audioFilesModule = {
  async readAudioFile(uri: string) {
    const bytes = fakeAudio.files.get(uri)
    if (!bytes) throw new Error(`no file at ${uri}`)
    return { bytes, type: '' }
  },
  writeAudioFile(name: string, bytes: Uint8Array) {
    fakeAudio.files.set(`file:///cache/${name}`, bytes)
    return `file:///cache/${name}`
  },
  deleteAudioFile: (uri: string) => void fakeAudio.files.delete(uri),
}

export const recorderModule = {
  isMicrophoneAllowed: async () => fakeAudio.allowed,
  requestMicrophone: async () => fakeAudio.allowed,
  async setAudioMode(mode: AudioMode) {
    // The mode changes only after the delay, so a test can look at what happens while the device
    // is still switching.
    if (fakeAudio.modeMs) await pause(fakeAudio.modeMs)
    Object.assign(fakeAudio.mode, mode)
  },
  async prepareRecorder(_quality: string, events: RecorderEvents = {}): Promise<Recorder> {
    // The number in the address is taken after this wait, so it follows the order in which
    // preparations finish. If the promise rejects, no recorder is added.
    await fakeAudio.preparing
    const uri = `file:///cache/recording-${fakeAudio.recorders.length + 1}.m4a`
    let startedAt = 0
    const recorder: FakeRecorder = {
      isRecording: false,
      mime: 'audio/mp4',
      holdsMicrophone: true,
      events,
      record(limitSeconds) {
        Object.assign(recorder, { isRecording: true, limitSeconds })
        startedAt = Date.now()
        fakeAudio.files.set(uri, new Uint8Array([1, 2, 3]))
      },
      durationMs: () => (recorder.isRecording ? Date.now() - startedAt : 0),
      metering: () => fakeAudio.metering,
      async stop() {
        // Read before the flag is cleared: `onFinish` fires only for a recorder that was running,
        // and a second `stop` returns the address again without another event.
        const finishes = recorder.isRecording
        Object.assign(recorder, { isRecording: false, holdsMicrophone: false })
        if (finishes) events.onFinish?.(uri)
        return startedAt ? uri : null
      },
      async discard() {
        Object.assign(recorder, { isRecording: false, holdsMicrophone: false })
        fakeAudio.files.delete(uri)
      },
    }
    fakeAudio.recorders.push(recorder)
    return recorder
  },
}

const AT_REST = { positionSeconds: 0, durationSeconds: 0, didJustFinish: false, error: null }

export const playerModule = {
  openPlayer(uri: string, onStatus: (status: PlayerStatus) => void): Player {
    const player: FakePlayer = {
      uri,
      playing: false,
      released: false,
      tell(status) {
        // An explicit `playing` wins; otherwise a finish ends playback and other news leaves it
        // alone. While playing, `{ didJustFinish: true }` gives false and `{ positionSeconds: 3 }`
        // stays true.
        player.playing = status.playing ?? (player.playing && !status.didJustFinish)
        // Fields that are not given fall back to rest and not to the last report, so a seek to 3
        // reports a duration of 0. A released player reports nothing.
        if (!player.released) onStatus({ ...AT_REST, playing: player.playing, ...status })
      },
      play: async () => player.tell({ playing: true }),
      pause: () => player.tell({ playing: false }),
      seekTo: async (positionSeconds) => player.tell({ positionSeconds }),
      release: () => void Object.assign(player, { playing: false, released: true }),
    }
    fakeAudio.players.push(player)
    return player
  },
}

export const speechModule = {
  speak: (text: string, options: SpeechOptions = {}) =>
    new Promise<SpeechEnd>((resolve) => {
      const reading = {
        text,
        ...options,
        isOver: false,
        end(how: SpeechEnd) {
          reading.isOver = true
          resolve(how)
        },
      }
      // Added before `onStart` runs, so that the callback already finds its reading in the list.
      fakeAudio.readings.push(reading)
      options.onStart?.()
    }),
  async stopSpeech() {
    // Readings that are over are ended again without effect on their callers, as a promise keeps
    // its first result.
    for (const { end } of fakeAudio.readings) end('stopped')
  },
}
