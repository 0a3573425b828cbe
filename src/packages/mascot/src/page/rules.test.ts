/*
 * Checks the mascot's rules as plain functions, with times, sizes and positions passed in as
 * numbers and no mascot created. Many cases sit right at a limit, one step before it and then on
 * it, so a changed constant shows up here first. Where nothing should change, the state is
 * compared by identity, because the mood functions promise to return the same object.
 */
import { normalizeAvatar, onAvatarChange, setAvatar, setAvatarColor } from './avatars'
import { placeBubble } from './bubble'
import { DREAMS, type Dream, dreamAt, initialDreams, tickDreams, untilDreamChange } from './dreams'
import { earlyCube } from './earlyCube'
import { gazeToward } from './gaze'
import { bokoGuardSvg } from './guard'
import { initialMood, nudge, setFace, tick } from './mood'

test.each([
  [' O_O ', '-_-', true],
  ['xwx', '-w-', true],
  ['owo!', 'owo!', false],
])('the avatar "%s" shuts its eyes as %s', (text, shut, blinks) => {
  expect(normalizeAvatar(text)).toMatchObject({ open: text.trim(), shut, blinks })
})

test('listeners hear only of an avatar or colour that really changed', () => {
  const heard = jest.fn()
  onAvatarChange(heard)
  // The padded " O_O" trims to the text already worn, so it is no change. Of the seven calls here,
  // three are heard.
  for (const text of [null, 'O_O', ' O_O', ' ']) setAvatar(text)
  for (const text of ['yellow', 'teal', '#0E9488']) setAvatarColor(text)
  expect(heard).toHaveBeenCalledTimes(3)
})

test('an early cube has the looks of its serial', () => {
  expect(earlyCube(1)).toMatchObject({
    hue: 137.51,
    avatar: { open: '^o^', skin: 'oklch(0.72 0.15 137.51)' },
  })
  // Both hues fit a step of 137.508 degrees for each serial: 100 steps make 13750.8, and less 38
  // full turns that is 70.8.
  expect(earlyCube(100).ring).toBe('oklch(0.55 0.19 70.8)')
  for (const serial of [0, 101, 1.5]) expect(() => earlyCube(serial)).toThrow(`1..100, got ${serial}`)
})

test('a passing face ends in calm, not in sleep, and no nudge interrupts it', () => {
  const winking = setFace(initialMood(0, 'sleep'), 'wink', 10)
  expect(nudge(winking, 'wow', 20)).toBe(winking)
  // The wink began at 10 and holds for 900 ms, so 909 is its last moment.
  expect(tick(winking, 909)).toBe(winking)
  expect(tick(winking, 910).face).toBe('calm')
})

test('a talk lasts as long as the speech, then gives back the face under it', () => {
  const talking = setFace(setFace(initialMood(0, 'think'), 'talk', 0), 'talk', 100)
  expect(tick(talking, 1299)).toBe(talking)
  expect(tick(talking, 9000, true)).toBe(talking)
  // The second talk began at 100 and lingers for 1200 ms. It kept the "think" under the first
  // talk, and the strict comparison also proves that the field under is gone.
  expect(tick(talking, 1300)).toStrictEqual({ face: 'think', base: 'think', since: 1300, active: 100 })
})

test.each([
  [0.5, 0],
  [65, 0.4353],
  [520, 1],
])('a target %d px to the right turns the eyes by %d', (x, turn) => {
  expect(gazeToward({ x: 0, y: 0 }, { x, y: 0 }).x).toBeCloseTo(turn, 4)
})

// In the first case the anchor's middle is 345, so the bubble would end at 495; -143 brings that
// to 352, 8 short of the edge. In the last it is wider than the window, and its left edge is the
// one kept in view, at 8.
test.each([
  [330, 400, 300, { dx: -143, below: false }],
  [165, 10, 300, { dx: 0, below: true }],
  [165, 400, 400, { dx: 28, below: false }],
])('over an anchor at %d, %d a bubble %d wide stays in view', (left, top, width, place) => {
  expect(placeBubble({ left, top, width: 30 }, { width, height: 40 }, { x: 360, y: 640 })).toEqual(place)
})

test('dreams keep their times, take turns with hints, and repeat only after all were seen', () => {
  expect([0, 1, 2].map((n) => dreamAt(0, n))).toEqual([20000, 134300, 256817])
  const hints: Dream[] = [{ id: 'h', kind: 'hint', text: 'psst' }]
  let state = initialDreams()
  const jokes = new Set<string>()
  for (let n = 0; n < 2 * (DREAMS.length + 1); n++) {
    const at = untilDreamChange(state, 0)
    state = tickDreams(state, at, { hints })
    expect(state.dream?.kind).toBe(n % 2 ? 'joke' : 'hint')
    if (n % 2 && n < 2 * DREAMS.length) jokes.add(state.dream!.id)
    state = tickDreams(state, at + 7000)
  }
  // The last round shows one joke more than there are, which starts the list of seen ones again
  // with that joke.
  expect([jokes.size, state.seen.length]).toEqual([DREAMS.length, 1])
})

test('the guard is taller by its cap, escapes its name, and has a rim only in the dark', () => {
  const named = bokoGuardSvg({ size: 100, title: '<"a"&>' })
  // 64 and the cap's 15 make 79, and 100 * 79 / 64 rounds to 123.
  expect(named).toContain('viewBox="0 -15 64 79" width="100" height="123"')
  expect(named.split('&lt;&quot;a&quot;&amp;&gt;')).toHaveLength(3)
  expect(named).not.toContain('#e9e4d6')
  expect(bokoGuardSvg({ theme: 'dark', title: null })).toMatch(/aria-hidden="true"><rect.*#e9e4d6/)
})
