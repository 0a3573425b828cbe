/** @jest-environment jsdom */

import { APP_ORIGIN, createInstallController, MOBILE_ORIGIN, mountInstallBanner } from './index'

const IPHONE = 'Mozilla/5.0 (iPhone) Version/17.0 Mobile/15E148 Safari/604.1'
const ANDROID = 'Mozilla/5.0 (Linux; Android 14) Mobile Safari/537.36'
const DAY_MS = 86_400_000
const KEY = 'crv.pwa.install.dismissed'

/**
 * Just enough of a window for the controller: events, a navigator and the storage. There is no
 * matchMedia or screen unless a test passes it in more, which can also replace the storage.
 */
function device(userAgent: string, maxTouchPoints = 5, more = {}) {
  const navigator = { userAgent, maxTouchPoints }
  return Object.assign(new EventTarget(), { navigator, localStorage, ...more }) as unknown as Window
}

function offerPrompt(win: Window, outcome = 'accepted') {
  const event = new Event('beforeinstallprompt', { cancelable: true })
  win.dispatchEvent(
    Object.assign(event, { prompt: async () => {}, userChoice: Promise.resolve({ outcome }) }),
  )
  return event
}

beforeEach(() => localStorage.clear())

// Each row names only the plan fields that matter to it, since toMatchObject ignores the others.
test.each([
  ['Safari on an iPhone', device(IPHONE), { action: 'guide-ios', target: 'mobile' }],
  ['Chrome on an iPhone', device(`${IPHONE} CriOS/120`), { reason: 'no-prompt' }],
  ['an iPad that calls itself a Mac', device('Macintosh'), { action: 'open', url: APP_ORIGIN }],
  ['a Mac', device('Macintosh', 0), { reason: 'desktop' }],
  ['an Android tablet', device('Android 14'), { action: 'open', target: 'app' }],
  ['a touch laptop', device('Windows', 5, { screen: { width: 1280, height: 800 } }), { target: 'app' }],
  [
    'a small unknown device',
    device('x', 1, { screen: { width: 599, height: 900 } }),
    { reason: 'no-prompt' },
  ],
  [
    'an installed page',
    device(IPHONE, 5, { matchMedia: () => ({ matches: true }) }),
    { reason: 'installed' },
  ],
])('on the front end for phones, %s', (_, win, plan) => {
  expect(createInstallController({ surface: 'mobile', win }).plan()).toMatchObject(plan)
})

test('a phone on the large front end is sent to its own', async () => {
  const assign = jest.fn()
  const win = device(IPHONE, 5, { location: { assign } })
  expect(await createInstallController({ surface: 'app', win }).act()).toBe('navigated')
  expect(assign).toHaveBeenCalledWith(MOBILE_ORIGIN)
})

// A dismissal holds for less than 14 days. From day 87 to day 100 is 13 days, so nothing is
// offered; from day 86 it is exactly 14, so the offer is back. Text that is not a number counts as
// no dismissal.
test.each([
  [String(87 * DAY_MS), 'none'],
  [String(86 * DAY_MS), 'guide-ios'],
  ['soon', 'guide-ios'],
])('on day 100, a dismissal stored as %s gives %s', (stored, action) => {
  // This has to come before the controller, which computes its first plan while it is being
  // created.
  localStorage.setItem(KEY, stored)
  const controller = createInstallController({
    surface: 'mobile',
    win: device(IPHONE),
    now: () => 100 * DAY_MS,
  })
  expect(controller.plan().action).toBe(action)
})

test("the browser's prompt is held, shown once, and listeners hear only of changes", async () => {
  const win = device(ANDROID)
  const controller = createInstallController({ surface: 'mobile', win })
  const heard = jest.fn()
  controller.subscribe(heard)
  expect(offerPrompt(win, 'dismissed').defaultPrevented).toBe(true)
  // The second prompt replaces the held one, which is why the answer below is "accepted". The plan
  // stays the same, so the listener is not called again.
  offerPrompt(win)
  // The first call lets go of the prompt before it waits for anything, so the second finds none to
  // show.
  expect(await Promise.all([controller.act(), controller.act()])).toEqual(['accepted', 'noop'])
  // Accepting has already set the plan to installed, so this event adds no third call.
  win.dispatchEvent(new Event('appinstalled'))
  expect(heard.mock.calls.flat()).toEqual([
    { action: 'prompt', target: 'mobile' },
    { action: 'none', reason: 'installed' },
  ])
})

// A null storage throws on every use, so the dismissal then lives only in the controller's memory.
test.each([
  ['works', {}],
  ['is forbidden', { localStorage: null }],
])('the banner comes with the prompt, and "Not now" ends it where the storage %s', (_, more) => {
  const win = device(ANDROID, 5, more)
  const { destroy } = mountInstallBanner({ surface: 'mobile', win })
  expect(document.querySelector('.crv-pwa')).toBeNull()
  offerPrompt(win)
  document.querySelector<HTMLElement>('.crv-pwa-later')!.click()
  expect(document.querySelector('.crv-pwa')).toBeNull()
  destroy()
  // An event that is no longer prevented shows that destroy took the listener off the window.
  expect(offerPrompt(win).defaultPrevented).toBe(false)
})
