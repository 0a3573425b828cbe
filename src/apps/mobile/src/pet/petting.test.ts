/*
 * Drives the petting object against the real mascot store, with the haptics mocked and the clock
 * faked. Each test reads the outcome from the petting's store, the recorded haptics, the
 * experience or the pending timers.
 */
import { loadBoko, useBoko } from '../mascot/bokoStore'
import { haptic } from './haptic'
import { createPetting } from './petting'

jest.mock('./haptic', () => ({ haptic: jest.fn() }))

/**
 * Each call has a single argument, so flattening yields the kinds in the order they were felt.
 */
const felt = () => jest.mocked(haptic).mock.calls.flat()

beforeEach(async () => {
  // Loaded while the timers are still real: anything that waited on a timer under the fake clock
  // would hang here.
  await loadBoko()
  useBoko.getState().reset()
  jest.mocked(haptic).mockClear()
  jest.useFakeTimers()
})
afterEach(() => jest.useRealTimers())

/**
 * Moves every 100 ms, so 1700 ms make 17 moves. The faked clock also drives `Date.now`, by which
 * the petting measures a stroke.
 */
function stroke(petting: ReturnType<typeof createPetting>, ms: number): void {
  for (let passed = 0; passed < ms; passed += 100) {
    jest.advanceTimersByTime(100)
    petting.move(80, 80)
  }
}

test('taps are answered in turn, and only the first of the day earns', () => {
  const petting = createPetting()
  const said = [true, false, false, false].map((isAsleep) => {
    petting.tap(isAsleep)
    return petting.shown.getState().said?.at(-1)
  })
  // The fourth tap starts the lines over, and 3 is the reward for one tap, not four.
  expect([said.join(''), felt(), useBoko.getState().xp]).toEqual(['0120', ['wake', 'tap', 'tap', 'tap'], 3])
})

test('a full stroke is answered once however long it goes on, and earns nothing', () => {
  const petting = createPetting()
  stroke(petting, 5000)
  expect(petting.shown.getState()).toMatchObject({ loved: true, hearts: { length: 5 } })
  stroke(petting, 1500)
  expect(petting.shown.getState()).toMatchObject({ loved: false, warmth: 0, hearts: [] })
  expect([felt(), useBoko.getState().xp]).toEqual([['purr', 'purr', 'purr', 'love'], 0])
})

test('the glow outlasts a short lift of the finger, and not a long one', () => {
  const petting = createPetting()
  stroke(petting, 1700)
  petting.lift()
  jest.advanceTimersByTime(500)
  stroke(petting, 300)
  // The timer of the first lift has fired or will fire on a stroke that lives again, so it leaves
  // the warmth alone.
  expect(petting.shown.getState().warmth).toBe(2)
  petting.lift()
  jest.advanceTimersByTime(701)
  expect(petting.shown.getState().warmth).toBe(0)
})

// The tap and the lift have each started a timer that the reset must clear.
test('leaving ends every timer', () => {
  const petting = createPetting()
  stroke(petting, 3600)
  petting.tap(false)
  petting.lift()
  petting.reset()
  expect(jest.getTimerCount()).toBe(0)
})
