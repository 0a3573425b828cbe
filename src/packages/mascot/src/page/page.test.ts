/** @jest-environment jsdom */

import { resetAvatarForTests } from './avatars'
import { attachBoko, createBoko } from './createBoko'
import { BOKO } from './embed'
import type { Instance } from './view/instance'
import type { BokoOptions } from './view/options'
import { liveCount } from './view/pump'

/**
 * Holds what make() creates, so that the cleanup can destroy it even when a test fails halfway.
 */
const made: Instance[] = []
const pass = (ms: number) => jest.advanceTimersByTime(ms)
const point = (target: Element, type: string, init: MouseEventInit = {}) =>
  target.dispatchEvent(new MouseEvent(type, { bubbles: type !== 'pointerenter', ...init }))
const place = (el: HTMLElement) => ['x', 'y'].map((axis) => el.style.getPropertyValue(`--boko-${axis}`))

function make(options?: BokoOptions) {
  // A fixed seed makes the times of dreams repeatable; a test can still pass its own.
  const boko = createBoko({ seed: 0, ...options })
  made.push(boko)
  return { boko, el: boko.el, part: (name: string) => boko.el.querySelector(`.boko-${name}`)! }
}

function stroke(el: Element, ms: number, buttons = 0) {
  // Both ends count: 4000 ms gives 41 moves and lets 4100 ms pass.
  for (let at = 0; at <= ms; at += 100) {
    point(el, 'pointermove', { buttons })
    pass(100)
  }
}

beforeEach(() => {
  jest.useFakeTimers()
  // jsdom has no matchMedia. This one answers that motion is welcome, and a test may replace it
  // before it makes a mascot.
  window.matchMedia = () => ({ matches: false }) as MediaQueryList
})

// Whatever a mascot was in the middle of, nothing of it is left.
afterEach(() => {
  for (const boko of made.splice(0)) boko.destroy()
  // The embed is not in the list above, as it is mounted through BOKO.
  BOKO.destroy()
  resetAvatarForTests()
  // Has to come before the real timers return, since the fake clock does the counting. A loop or
  // timeout that outlives its mascot fails the test that left it.
  expect([liveCount(), jest.getTimerCount()]).toEqual([0, 0])
  jest.useRealTimers()
})

test('mascots share one stylesheet and one loop, which sleeps between blinks', () => {
  const { boko } = make()
  make().boko.suspend(true)
  const frame = jest.spyOn(boko, 'frame')
  pass(10_000)
  expect([liveCount(), jest.getTimerCount(), document.querySelectorAll('style').length]).toEqual([1, 1, 1])
  // A loop that ran on every animation frame would make about 600 calls in these 10 seconds.
  expect(frame.mock.calls.length).toBeLessThan(30)
})

test('a second line restarts the time, and closing gives back the face from before the first', () => {
  const { boko, part } = make({ face: 'think' })
  boko.say('One')
  pass(2000)
  boko.say('<b>')
  // Counted from the second line: 2334 ms after it the bubble still stands, and 1 ms later it is
  // gone. As markup, "<b>" would have left the text empty.
  pass(2334)
  expect([boko.face, part('bubble').textContent]).toEqual(['talk', '<b>'])
  pass(1)
  expect([boko.face, part('bubble').textContent]).toEqual(['think', ''])
})

test('left alone it dozes off and dreams; the pointer can reach the cloud and open the dream', () => {
  const hint = { id: 'h', kind: 'hint', text: 'A review waits', open: '/reviews' } as const
  const onDream = jest.fn()
  const { boko, el, part } = make({ dreams: () => [null, hint], onDream })
  // 240 seconds until it dozes off, 20 more until the first dream with seed 0, and 100 ms to
  // spare.
  pass(260_100)
  // Over the cloud, these events must not wake the mascot, or the dream would be gone before it
  // could be clicked.
  point(part('dream'), 'pointerover')
  point(el, 'pointerenter')
  point(part('dream'), 'pointermove')
  expect([boko.face, part('dream').textContent]).toEqual(['sleep', 'A review waits'])
  point(part('dream'), 'pointerdown')
  expect(onDream.mock.calls).toEqual([[hint]])
  expect([boko.face, el.matches('.is-wake:not([data-dream])')]).toEqual(['calm', true])
})

test("when the page's dreams fail it has its own; kept awake, it has none", () => {
  // The parse throws on each call, which stands for a page whose source of dreams is broken.
  const { boko, el } = make({ face: 'sleep', dreams: () => JSON.parse('{') })
  // It starts asleep, so the 20 seconds to the first dream are the whole wait.
  pass(20_100)
  expect(el.hasAttribute('data-dream')).toBe(true)
  boko.keepAwake(true)
  boko.setFace('sleep')
  // Longer than the 260 seconds that dozing off and a first dream take together.
  pass(300_000)
  expect([el.dataset.face, el.hasAttribute('data-dream')]).toEqual(['calm', false])
})

test('stroking brings a wink, then love and hearts; dragging brings nothing', () => {
  const { boko, el } = make()
  // With a button held, the same moves count as a drag, however long they last.
  stroke(el, 4000, 1)
  expect(boko.face).toBe('calm')
  stroke(el, 1500)
  expect([boko.face, el.dataset.pet]).toEqual(['wink', '1'])
  stroke(el, 1900)
  expect([boko.face, el.dataset.pet, el.querySelectorAll('.boko-heart').length]).toEqual([
    'loved',
    undefined,
    5,
  ])
})

test('under reduced motion it neither looks, speaks nor dreams, but still dozes off', () => {
  window.matchMedia = () => ({ matches: true }) as MediaQueryList
  const { boko, el, part } = make()
  boko.lookAt({ x: 500, y: 0 })
  boko.speak(5000)
  pass(300)
  expect([part('face').textContent, el.style.getPropertyValue('--boko-tilt')]).toEqual(['^_^', ''])
  // Past the 260 seconds at which a dream would otherwise have come.
  pass(262_000)
  expect([el.dataset.face, el.hasAttribute('data-dream')]).toEqual(['sleep', false])
})

test('an arm that comes out points where the eyes already look', () => {
  const { boko, el } = make()
  boko.lookAt({ x: 0, y: 300 })
  // One frame, enough for the gaze to be taken while the arm is still hidden. The target lies
  // straight below, which is 90 degrees.
  pass(20)
  boko.setFace('point')
  expect(el.style.getPropertyValue('--boko-arm')).toBe('90.0deg')
})

test("only a mascot that wears the page's avatar follows it", () => {
  const both = [make({ avatar: true }), make()]
  window.dispatchEvent(new CustomEvent('qv:boko-face', { detail: 'x_x' }))
  expect(both.map(({ part }) => part('face').textContent)).toEqual(['x_x', '^_^'])
})

test('an element that was lent is handed back empty, and later calls change nothing', () => {
  const el = document.body.appendChild(document.createElement('p'))
  const boko = attachBoko(el)
  boko.destroy()
  boko.say('Hi')
  boko.ring(true)
  expect([el.isConnected, el.childNodes.length, el.matches('.boko-mascot, [data-say], [data-ring]')]).toEqual(
    [true, 0, false],
  )
})

test('the embed is one a page, is dragged with the main button only, and returns to its corner', () => {
  expect(BOKO.say('Hello')).toBe(BOKO.say('Again'))
  const { el } = BOKO.mount({ draggable: true })
  const drag = (button: number) => {
    // jsdom's window is 1024 by 768, so the cube starts at 952, 696 and is gripped 8 and 4 pixels
    // inside its corner.
    point(el, 'pointerdown', { button, clientX: 960, clientY: 700 })
    point(el, 'pointermove', { buttons: 1, clientX: 860, clientY: 500 })
    point(el, 'pointerup')
    return place(el)
  }
  expect(document.querySelectorAll('#boko-mascot-host')).toHaveLength(1)
  // The right button goes first: it must leave the cube in its corner, from where the main button
  // then moves it by -100, -200.
  expect([drag(2), drag(0)]).toEqual([
    ['952px', '696px'],
    ['852px', '496px'],
  ])
  window.dispatchEvent(new Event('resize'))
  expect(place(el)).toEqual(['952px', '696px'])
})
