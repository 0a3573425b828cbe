/*
 * Compares the processor time that one new message costs in a short and in a very long group
 * conversation, then flings through the long one and counts late frames. The length is made up
 * inside the page: a script changes the history as it comes in over the WebSocket. The long
 * conversation must be measured last, because the scrolling uses the page it leaves open, still
 * slowed down.
 */
import { aimed } from '../aim.mjs'
import { median } from '../browser.mjs'
import { fling } from '../fling.mjs'
import { busyMs, lateFrames } from '../frames.mjs'
import { openSignedIn } from '../hub.mjs'

const THROTTLE = 4
const [FEW, MANY] = [50, 10_000]
const NEW_MESSAGES = 15
const GROUP = 'Northlight film'
const TIMES_MAX = 1.5

/** Adds messages to the first page of a conversation: loading as many by pages of 50 would take minutes. */
function lengthenFirstPage() {
  const { set } = Object.getOwnPropertyDescriptor(WebSocket.prototype, 'onmessage')
  const lengthened = (data) => {
    if (!String(data).startsWith('{"type":"history"')) return data
    const page = JSON.parse(data)
    const own = page.messages
    // For 10 000 with 50 of its own, 9950 copies are made, dated from 9950 minutes to one minute
    // before the first real message, so the list stays in order of time. Each copy gets its own
    // id.
    const count = Number(sessionStorage.feedLength) - own.length
    const earlier = Array.from({ length: count }, (_, n) => ({
      ...own[n % own.length],
      id: `earlier-${n}`,
      sentAt: own[0].sentAt - (count - n) * 60_000,
    }))
    return JSON.stringify({ ...page, messages: [...earlier, ...own], more: false })
  }
  Object.defineProperty(WebSocket.prototype, 'onmessage', {
    set(listener) {
      // This calls the browser's own setter, fetched before it was replaced. A null listener
      // passes through unchanged.
      set.call(this, listener && (({ data }) => listener({ data: lengthened(data) })))
    },
  })
}

/** What a new message costs in a short conversation and in a very long one, and how the long one scrolls. */
export default async function talk(browser) {
  const { url, control, page, devtools, close } = await openSignedIn(browser, { reducedMotion: 'reduce' })
  const slow = (rate) => devtools.send('Emulation.setCPUThrottlingRate', { rate })
  const bubbles = page.getByTestId('talk-bubble')

  async function costAmong(length) {
    await slow(1)
    await page.goto(`${url}/talk`)
    // Storage belongs to the site, so a page must be open first; the length is read only when the
    // history arrives, after the click below.
    await page.evaluate((count) => sessionStorage.setItem('feedLength', count), length)
    await page.getByRole('button', { name: GROUP }).click()
    await bubbles.first().waitFor()
    await page.waitForTimeout(2000)
    await slow(THROTTLE)
    const costs = []
    for (let n = 0; n < NEW_MESSAGES; n++) {
      const text = `Shot ${n} of ${length} is in.`
      const started = await busyMs(devtools)
      await control.say('Mira', GROUP, text)
      await page.waitForTimeout(500)
      // The cost is taken before the wait for the bubble, which only proves that the message was
      // drawn.
      costs.push((await busyMs(devtools)) - started)
      await bubbles.filter({ hasText: text }).waitFor()
    }
    return median(costs)
  }

  try {
    await page.context().addCookies(await control.signIn({ workspace: 'Northlight Studio' }))
    await page.addInitScript(lengthenFirstPage)
    const few = await costAmong(FEW)
    const many = await costAmong(MANY)
    await page.emulateMedia({ reducedMotion: 'no-preference' })
    const { figure, note, cards } = await lateFrames(devtools, () =>
      bubbles.last().evaluate(fling, { frames: 300, step: -40, selector: '[data-testid="talk-bubble"]' }),
    )
    return [
      [
        `A new message among ${FEW}, ${THROTTLE}× slower`,
        `${few.toFixed(0)} ms`,
        'processor time, with reduced motion: an animation would count as its cost',
      ],
      [`… among ${MANY}`, ...aimed(many, { atMost: TIMES_MAX * few, unit: 'ms' })],
      ['… late frames while scrolling', figure, `${note}; ${cards} messages drawn at most`],
    ]
  } finally {
    await close()
  }
}
