import { isAppActive, onAppActivity } from '../../platform/activity'
import { takeAudioFocus } from '../../platform/audio/audioFocus'
import type { Recorder } from '../../platform/audio/audioTypes'
import { prepareRecorder, setAudioMode } from '../../platform/audio/recorder'
import { keepScreenOn } from '../../platform/screenOn'

const LIMIT_SECONDS = 600
const TICK_MS = 500

export type RecordingEnd =
  | { kind: 'file'; uri: string; mime: string }
  /** The recorder gave up by itself. */
  | { kind: 'broken'; failure: unknown }
  /** It could not be stopped, or left no file. */
  | { kind: 'unfinished'; failure: unknown }

export interface VoiceRecording {
  /** Settles once, in whatever order the stop, the time limit and the recorder's events come. Never rejects. */
  ended: Promise<RecordingEnd>
  stop(): void
}

const leaveRecordingMode = () => setAudioMode({ allowsRecording: false }).catch(() => undefined)

/**
 * Records until it is stopped, ten minutes are over, the app leaves the screen or another sound begins. `check` runs
 * after each wait of the start, and calls the recording off by throwing.
 */
export async function startVoiceRecording(
  check: () => void,
  onSeconds: (seconds: number) => void,
): Promise<VoiceRecording> {
  let end = (_how: RecordingEnd) => {}
  const ending = new Promise<RecordingEnd>((resolve) => (end = resolve))
  let opened: Recorder | undefined
  const fileAt = (uri: string): RecordingEnd => ({ kind: 'file', uri, mime: opened?.mime ?? '' })
  let hasFocus = true
  let yieldFocus = () => {
    hasFocus = false
  }
  takeAudioFocus(() => yieldFocus())
  try {
    await setAudioMode({ allowsRecording: true, playsInSilentMode: true })
    check()
    opened = await prepareRecorder('note', {
      onFinish: (uri) => end(fileAt(uri)),
      onError: (failure) => end({ kind: 'broken', failure }),
    })
    check()
    opened.record(LIMIT_SECONDS)
  } catch (failure) {
    await opened?.discard()
    await leaveRecordingMode()
    throw failure
  }

  const recorder = opened
  const stop = () =>
    void recorder.stop().then(
      (uri) => end(uri ? fileAt(uri) : { kind: 'unfinished', failure: new Error('no recording') }),
      (failure) => end({ kind: 'unfinished', failure }),
    )
  const ticks = setInterval(() => onSeconds(Math.floor(recorder.durationMs() / 1000)), TICK_MS)
  const stopFollowing = onAppActivity((active) => active || stop())
  yieldFocus = stop
  if (!isAppActive() || !hasFocus) stop()
  const letScreenOff = keepScreenOn()

  const ended = ending.then(async (how) => {
    clearInterval(ticks)
    stopFollowing()
    letScreenOff()
    if (how.kind !== 'file') await recorder.discard()
    await leaveRecordingMode()
    return how
  })
  return { ended, stop }
}
