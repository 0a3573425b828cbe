/** One bell. */
export const RING_BELL_MS = 380
/** The pause between the two bells of a ring. */
export const RING_INSIDE_MS = 180
/** The quiet after the second bell. */
export const RING_QUIET_MS = 2000
export const RING_PERIOD_MS = RING_BELL_MS + RING_INSIDE_MS + RING_BELL_MS + RING_QUIET_MS
/** The two pitches that a bell trills between. */
export const RING_HZ: readonly [number, number] = [1046.5, 784]
/** Pitch changes a second. */
export const RING_TRILL_HZ = 20
/** Where the two bells start within a period, in ms. */
export const RING_BEATS: readonly [number, number] = [0, RING_BELL_MS + RING_INSIDE_MS]

const DEFAULT_VOLUME = 0.14
/** Room between asking for a bell and hearing it, so that its first edge is not cut off. */
const LEAD_S = 0.02
const ATTACK_S = 0.004
const TAIL_S = 0.02

export interface RingPhase {
  /** Which of the two bells sounds. */
  beat: 0 | 1
  /** How far into that bell, in ms. */
  at: number
}

/** The bell that sounds `elapsed` ms after the ring began, if one does. */
export function ringPhase(elapsed: number): RingPhase | null {
  if (!Number.isFinite(elapsed) || elapsed < 0) return null
  const moment = elapsed % RING_PERIOD_MS
  for (const beat of [0, 1] as const) {
    const at = moment - RING_BEATS[beat]
    if (at >= 0 && at < RING_BELL_MS) return { beat, at }
  }
  return null
}

/** Schedules one bell at `when` seconds of the context's clock. */
export function bellAt(context: AudioContext, when: number, volume: number): void {
  const length = RING_BELL_MS / 1000
  const stage = context.createGain()
  stage.gain.setValueAtTime(0, when)
  stage.gain.setValueAtTime(volume, when + ATTACK_S)
  // Some audio graphs have no ramps; there the bell simply ends.
  stage.gain.linearRampToValueAtTime?.(0, when + length)
  stage.connect(context.destination)

  const tone = context.createOscillator()
  tone.type = 'sine'
  const steps = Math.max(1, Math.round(length * RING_TRILL_HZ))
  for (let i = 0; i < steps; i++) {
    tone.frequency.setValueAtTime(RING_HZ[i % 2]!, when + (i * length) / steps)
  }
  tone.connect(stage)
  tone.start(when)
  tone.stop(when + length + TAIL_S)
}

export interface Ringer {
  readonly ringing: boolean
  start(): void
  stop(): void
}

/** A bell that rings until it is stopped, and stays silent where there is no audio. */
export function createRinger(options: { volume?: number; context?: AudioContext } = {}): Ringer {
  const volume = Math.min(1, Math.max(0, options.volume ?? DEFAULT_VOLUME))
  let context = options.context
  let repeat: ReturnType<typeof setInterval> | null = null
  let ringing = false

  const ringOnce = (audio: AudioContext) => {
    try {
      const base = audio.currentTime + LEAD_S
      for (const beat of RING_BEATS) bellAt(audio, base + beat / 1000, volume)
    } catch {
      // A closed or refused context must not take the call down with it.
    }
  }

  return {
    get ringing() {
      return ringing
    },
    start() {
      if (ringing) return
      ringing = true
      context ??= openContext()
      if (!context) return
      const audio = context
      if (audio.state === 'suspended') void resume(audio)
      ringOnce(audio)
      repeat = setInterval(() => ringOnce(audio), RING_PERIOD_MS)
    },
    stop() {
      ringing = false
      if (repeat !== null) clearInterval(repeat)
      repeat = null
    },
  }
}

function openContext(): AudioContext | undefined {
  try {
    return new AudioContext()
  } catch {
    return undefined
  }
}

async function resume(context: AudioContext): Promise<void> {
  try {
    await context.resume()
  } catch {
    // The page has not been touched yet; the ring goes on without sound.
  }
}
