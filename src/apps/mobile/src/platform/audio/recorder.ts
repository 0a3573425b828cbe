import {
  AudioModule,
  getRecordingPermissionsAsync,
  requestRecordingPermissionsAsync,
  setAudioModeAsync,
} from 'expo-audio'
import { untilAppActive } from '../activity'
import { deleteAudioFile } from './audioFiles'
import type { AudioMode, Recorder, RecorderEvents, RecordingQuality } from './audioTypes'

// Both are AAC in an MP4 file. The library's own low quality is AMR on Android, which knows only 8 kHz.
const FORMAT = { extension: '.m4a', numberOfChannels: 1, outputFormat: 'mpeg4', audioEncoder: 'aac' }
const QUALITIES = {
  speech: { ...FORMAT, sampleRate: 16_000, bitRate: 64_000, isMeteringEnabled: true },
  note: { ...FORMAT, sampleRate: 44_100, bitRate: 96_000, isMeteringEnabled: false },
}

/** Asks nobody. */
export const isMicrophoneAllowed = async (): Promise<boolean> =>
  (await getRecordingPermissionsAsync()).granted

/** Whether the microphone may be used; the system asks the person when it has to. Rejects where there is none. */
export async function requestMicrophone(): Promise<boolean> {
  // Even a request that shows no dialog sends the app to the background for a moment, which ends a recording.
  return (await isMicrophoneAllowed()) || (await requestRecordingPermissionsAsync()).granted
}

export const setAudioMode = (mode: AudioMode): Promise<void> => setAudioModeAsync(mode)

/** Opens the microphone for one recording, once the app is on screen. When it rejects, nothing is held. */
export async function prepareRecorder(
  quality: RecordingQuality,
  { onFinish, onError }: RecorderEvents = {},
): Promise<Recorder> {
  const device = new AudioModule.AudioRecorder(QUALITIES[quality])
  try {
    await device.prepareToRecordAsync()
  } catch (failure) {
    device.release()
    // Allowed, but not there, or held by another app. The library's own words are for developers.
    console.warn('[microphone] could not be opened', failure)
    throw new DOMException('The microphone did not open.', 'NotReadableError')
  }
  // The library pauses only what records as the app leaves. A recording begun after that would run on unseen.
  await untilAppActive()
  const { uri } = device
  let started = false
  let stopping: Promise<string | null> | null = null

  const reports = device.addListener('recordingStatusUpdate', ({ isFinished, hasError, error }) => {
    if (stopping) return
    if (hasError) {
      started = false
      onError?.(new Error(error ?? 'the recorder failed'))
    }
    if (isFinished) stop().catch(() => undefined)
  })

  async function finish(): Promise<string | null> {
    reports.remove()
    let kept: string | null = null
    try {
      // The answer names no file when the recording was too short to make a valid one.
      const answer = (started ? await device.stop() : undefined) as { url?: string } | undefined
      if (answer?.url) kept = uri
    } finally {
      device.release()
      if (!kept && uri) deleteAudioFile(uri)
    }
    if (kept) onFinish?.(kept)
    return kept
  }
  const stop = () => (stopping ??= finish())

  // A released recorder throws whatever is asked of it.
  return {
    get isRecording() {
      return !stopping && device.isRecording
    },
    mime: 'audio/mp4',
    record(limitSeconds) {
      device.record(limitSeconds ? { forDuration: limitSeconds } : undefined)
      started = true
    },
    durationMs: () => (stopping ? 0 : device.getStatus().durationMillis),
    metering: () => (stopping ? null : (device.getStatus().metering ?? null)),
    stop,
    async discard() {
      onFinish = undefined
      await stop().catch(() => undefined)
      if (uri) deleteAudioFile(uri)
    },
  }
}
