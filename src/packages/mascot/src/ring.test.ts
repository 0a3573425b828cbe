/*
 * Checks the timing of the ring twice: `ringPhase` as plain arithmetic, and the ringer through a
 * fake audio graph under fake timers. The graph records what was scheduled, so no sound is needed.
 */
import { createRinger, RING_PERIOD_MS, ringPhase } from './ring'

// A bell's start belongs to it and its end does not. A period is 380 + 180 + 380 + 2000 = 2940 ms,
// where the first bell begins again.
test.each([
  [0, { beat: 0, at: 0 }],
  [379.5, { beat: 0, at: 379.5 }],
  [380, null],
  [559.9, null],
  [560, { beat: 1, at: 0 }],
  [940, null],
  [2940, { beat: 0, at: 0 }],
  [-1, null],
  [Number.NaN, null],
  [Number.POSITIVE_INFINITY, null],
])('%d ms into a ring', (at, phase) => {
  expect(ringPhase(at)).toEqual(phase)
})

/** An audio graph that notes when its oscillators sound, and at which pitches. */
function fakeAudio(state = 'running') {
  const bells: { from: number; to: number; pitches: number[] }[] = []
  const context = {
    state,
    currentTime: 5,
    destination: {},
    resume: jest.fn(async () => Promise.reject(new Error('not touched yet'))),
    // The gain has no `linearRampToValueAtTime`, so `bellAt` has to get by without the fade.
    createGain: () => ({ gain: { setValueAtTime() {} }, connect() {} }),
    createOscillator() {
      const bell = { from: 0, to: 0, pitches: [] as number[] }
      bells.push(bell)
      return {
        frequency: { setValueAtTime: (pitch: number) => bell.pitches.push(pitch) },
        connect() {},
        start: (at: number) => (bell.from = at),
        stop: (at: number) => (bell.to = at),
      }
    },
  }
  return { bells, context: context as unknown as AudioContext, resume: context.resume }
}

describe('the ringer', () => {
  // Must come before `start()`, whose repeat would otherwise run on the real clock.
  beforeEach(() => jest.useFakeTimers())
  afterEach(() => jest.useRealTimers())

  test('rings two trilling bells at once and again every period until it is stopped', () => {
    // A suspended context makes `start` call `resume`, whose rejection must not stop the bells.
    const { bells, context, resume } = fakeAudio('suspended')
    const ringer = createRinger({ context })
    ringer.start()
    ringer.start()
    expect(resume).toHaveBeenCalledTimes(1)
    expect(bells).toHaveLength(2)
    // 0.38 s at 20 changes a second is 7.6, rounded to eight steps.
    expect(bells[0]!.pitches).toEqual([1046.5, 784, 1046.5, 784, 1046.5, 784, 1046.5, 784])
    expect(bells[0]!.from).toBeCloseTo(5.02)
    // Clock 5 + lead 0.02 + bell 0.38 + tail 0.02.
    expect(bells[0]!.to).toBeCloseTo(5.42)
    expect(bells[1]!.from).toBeCloseTo(5.58)

    jest.advanceTimersByTime(RING_PERIOD_MS)
    expect(bells).toHaveLength(4)
    ringer.stop()
    jest.advanceTimersByTime(3 * RING_PERIOD_MS)
    expect(bells).toHaveLength(4)
    expect(ringer.ringing).toBe(false)
  })

  test('stays silent without an audio facility', () => {
    const ringer = createRinger()
    ringer.start()
    expect(ringer.ringing).toBe(true)
    ringer.stop()
    expect(ringer.ringing).toBe(false)
  })
})
