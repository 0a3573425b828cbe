/*
 * Records the microphone of a browser page. Preparing opens the stream, builds the device's
 * recorder and, for speech, a level meter; `record` then starts the capture. A stop that is asked
 * for, the time limit, an unplugged microphone and a discard all end in the one shared promise of
 * `stop`, so the microphone is closed and the file is built a single time.
 */
import { deleteAudioFile } from './audioFiles'
import type { AudioMode, Recorder, RecorderEvents, RecordingQuality } from './audioTypes'

/**
 * The types stand in order of preference, and the first that the browser supports is taken.
 */
const QUALITIES = {
  speech: { sampleRate: 16_000, bitRate: 64_000, types: ['audio/webm', 'audio/mp4'] },
  note: { sampleRate: 44_100, bitRate: 96_000, types: ['audio/mp4', 'audio/webm'] },
}
const SILENCE_DB = -160

function openMicrophone(audio: MediaTrackConstraints = {}): Promise<MediaStream> {
  // A page that was not loaded securely has no `mediaDevices`.
  if (!navigator.mediaDevices || typeof MediaRecorder === 'undefined')
    return Promise.reject(new DOMException('Recording is not supported here', 'NotSupportedError'))
  return navigator.mediaDevices.getUserMedia({ audio })
}

function closeMicrophone(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop()
}

export async function isMicrophoneAllowed(): Promise<boolean> {
  // A browser that cannot be asked, or does not know this name, counts as "not yet allowed", so
  // the caller goes on to ask.
  const known = await navigator.permissions?.query({ name: 'microphone' }).catch(() => null)
  return known?.state === 'granted'
}

/** A page can only ask by opening the microphone. Rejects where there is none. */
export async function requestMicrophone(): Promise<boolean> {
  if (await isMicrophoneAllowed()) return true
  try {
    closeMicrophone(await openMicrophone())
    return true
  } catch (failure) {
    // A refusal is an answer; a missing microphone is a failure and goes to the caller.
    if (failure instanceof DOMException && failure.name === 'NotAllowedError') return false
    throw failure
  }
}

/** A page has no audio modes. */
export const setAudioMode = async (_mode: AudioMode): Promise<void> => undefined

/** Some browsers name it only with the first piece. */
const mimeOf = ([first]: Blob[]): string => first?.type.split(';')[0] ?? ''

/** Measures as the phone does: the peak of about the last tenth of a second. */
function meterOf(stream: MediaStream) {
  const context = new AudioContext()
  // 4096 samples are some 85 ms at 48 kHz.
  const analyser = new AnalyserNode(context, { fftSize: 4096 })
  const wave = new Float32Array(analyser.fftSize)
  context.createMediaStreamSource(stream).connect(analyser)
  return {
    read(): number {
      analyser.getFloatTimeDomainData(wave)
      const peak = wave.reduce((highest, sample) => Math.max(highest, Math.abs(sample)), 0)
      // A full-scale peak of 1 gives 0 dB and 0.1 gives -20; a peak of 0 would give minus
      // infinity.
      return peak ? 20 * Math.log10(peak) : SILENCE_DB
    },
    close: () => void context.close().catch(() => undefined),
  }
}

export async function prepareRecorder(
  quality: RecordingQuality,
  { onFinish, onError }: RecorderEvents = {},
): Promise<Recorder> {
  const { sampleRate, bitRate, types } = QUALITIES[quality]
  const stream = await openMicrophone({ channelCount: 1, sampleRate })
  let device: MediaRecorder
  let meter: ReturnType<typeof meterOf> | null
  try {
    const mimeType = types.find((type) => MediaRecorder.isTypeSupported(type))
    device = new MediaRecorder(stream, { mimeType, audioBitsPerSecond: bitRate })
    meter = quality === 'speech' ? meterOf(stream) : null
  } catch (failure) {
    // The caller gets no recorder to stop, so the microphone would stay open.
    closeMicrophone(stream)
    throw failure
  }
  const pieces: Blob[] = []
  let startedAt: number | null = null
  let limit: ReturnType<typeof setTimeout> | undefined
  let stopping: Promise<string | null> | null = null

  device.ondataavailable = ({ data }) => pieces.push(data)
  device.onerror = () => {
    onError?.(new Error('the recorder failed'))
    void discard()
  }
  // Listens before anything is started, so the event cannot be missed.
  const ended = new Promise((resolve) => device.addEventListener('stop', resolve))
  // Also comes unasked, when the microphone is unplugged.
  void ended.then(() => stop())

  async function finish(): Promise<string | null> {
    clearTimeout(limit)
    if (device.state !== 'inactive') device.stop()
    closeMicrophone(stream)
    meter?.close()
    // A recorder that never started sends no stop event, and waiting for it would hang. The last
    // piece comes before that event, so the pieces are complete here.
    if (startedAt !== null) await ended
    const file = new Blob(pieces, { type: mimeOf(pieces) })
    if (!file.size) return null
    const uri = URL.createObjectURL(file)
    onFinish?.(uri)
    return uri
  }
  const stop = () => (stopping ??= finish())

  async function discard(): Promise<void> {
    // `finish` looks at this only once the file is made, so a discard silences even a stop that is
    // already under way.
    onFinish = undefined
    const uri = await stop().catch(() => null)
    if (uri) deleteAudioFile(uri)
  }

  return {
    get isRecording() {
      return device.state === 'recording'
    },
    get mime() {
      return mimeOf(pieces)
    },
    record(limitSeconds) {
      // Started without an interval, the device hands over its data at the stop, so `mime` is
      // empty until then.
      device.start()
      startedAt = performance.now()
      if (limitSeconds) limit = setTimeout(stop, limitSeconds * 1000)
    },
    durationMs: () => (stopping || startedAt === null ? 0 : performance.now() - startedAt),
    metering: () => (stopping ? null : (meter?.read() ?? null)),
    stop,
    discard,
  }
}
