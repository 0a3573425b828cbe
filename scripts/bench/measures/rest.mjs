import { openSignedIn } from '../hub.mjs'

const MINUTE_MS = 60_000
/** After this long, the requests that the app makes at its start are over. */
const SETTLE_MS = 8000

/** Runs in the page. A browser without a window has no tab to put behind another. */
function hide() {
  Object.defineProperty(document, 'visibilityState', { value: 'hidden' })
  Object.defineProperty(document, 'hidden', { value: true })
  document.dispatchEvent(new Event('visibilitychange'))
}

/** How often each door is asked in a minute on the home tab, most often first. */
async function minute(browser, isHidden) {
  const { url, page, close } = await openSignedIn(browser)
  try {
    await page.goto(url)
    await page.getByRole('textbox').waitFor()
    await page.waitForTimeout(SETTLE_MS)
    if (isHidden) await page.evaluate(hide)
    const asked = new Map()
    const count = (address) => {
      const door = new URL(address).pathname.replace(/\/nodes\/[^/]+\/proxy/, '/nodes/…')
      asked.set(door, (asked.get(door) ?? 0) + 1)
    }
    page.on('request', (request) => count(request.url()))
    page.on('websocket', (socket) => count(socket.url()))
    await page.waitForTimeout(MINUTE_MS)
    return [...asked].sort(([, a], [, b]) => b - a)
  } finally {
    await close()
  }
}

const total = (doors) => String(doors.reduce((sum, [, times]) => sum + times, 0))
const rowsOf = (name, doors) => [
  [name, total(doors), ''],
  ...doors.map(([door, times]) => [`… ${door}`, String(times), '']),
]

/** What the app asks while nobody touches it. */
export default async function rest(browser) {
  const [shown, hidden] = await Promise.all([minute(browser, false), minute(browser, true)])
  return [
    ...rowsOf('Requests in a minute at rest on the home tab', shown),
    ...rowsOf('Requests in a minute in the background', hidden),
  ]
}
