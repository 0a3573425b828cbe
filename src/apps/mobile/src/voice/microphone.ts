import { getLang, t } from '../languages/useT'
import type { Recorder, RecorderEvents } from '../platform/audio/audioTypes'
import { prepareRecorder, requestMicrophone, setAudioMode } from '../platform/audio/recorder'
import { ownerScope } from '../session/ownerScope'
import { transcribeRecording } from './transcription'

export const forbidRecording = (): Promise<void> =>
  setAudioMode({ allowsRecording: false }).catch(() => undefined)

/** Never fails, and does not wait. */
export function stopIfRecording(recorder: Pick<Recorder, 'isRecording' | 'stop'>): void {
  try {
    if (recorder.isRecording) recorder.stop().catch(() => undefined)
  } catch {
    // It has stopped already.
  }
}

/** Frees the microphone and deletes what was recorded. Never fails, and does not wait. */
export function dropRecording(recorder: Recorder): void {
  stopIfRecording(recorder)
  void recorder.discard()
  void forbidRecording()
}

/** Starts a recording of speech. Null, with the microphone free, when `isWanted` has turned false meanwhile. */
export async function startRecording(
  isWanted: () => boolean,
  { limitSeconds, ...events }: RecorderEvents & { limitSeconds?: number } = {},
): Promise<Recorder | null> {
  let recorder: Recorder | null = null
  let started = false
  try {
    await setAudioMode({ playsInSilentMode: true, allowsRecording: true })
    if (!isWanted()) return null
    recorder = await prepareRecorder('speech', events)
    if (!isWanted()) return null
    recorder.record(limitSeconds)
    started = true
    return recorder
  } finally {
    if (!started) {
      void recorder?.discard()
      void forbidRecording()
    }
  }
}

/** Asks the person for the microphone, then starts a recording of speech. */
export async function askAndRecord(isWanted: () => boolean, limitSeconds: number): Promise<Recorder | null> {
  const allowed = await requestMicrophone()
  if (!isWanted()) return null
  if (!allowed) throw new Error(t('listen.permission', getLang()))
  return startRecording(isWanted, { limitSeconds })
}

/**
 * Ends a recording and gives its words, or fails when there are none. The file is gone afterwards. Null when the
 * person who spoke has signed out meanwhile.
 */
export async function wordsOf(recorder: Recorder): Promise<string | null> {
  const mine = ownerScope()
  try {
    const uri = await recorder.stop().finally(forbidRecording)
    if (mine.ended) return null
    const words = uri ? await transcribeRecording(uri, getLang()) : ''
    if (mine.ended) return null
    if (!words) throw new Error(t('listen.empty', getLang()))
    return words
  } finally {
    void recorder.discard()
  }
}
