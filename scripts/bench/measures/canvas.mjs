// How the canvas takes a pan and a pinch over a full level, on a processor slowed four times.
import { lateFrames } from '../frames.mjs'
import { openSignedIn } from '../hub.mjs'

const SLOWDOWN = 4
const CARDS = 120
const MOVES = 300

const idOf = (n) => `shelf${(n % CARDS) % 4}/tea${n % CARDS}`
const places = Array.from({ length: CARDS }, (_, n) => n)
const MAP = {
  nodes: places.map((n) => ({ id: idOf(n), level: 'pkg', path: idOf(n), status: 'effect', doors: ['fs'] })),
  edges: places.flatMap((n) =>
    [1, 4, 31].map((step) => ({ from: idOf(n), to: idOf(n + step), kind: 'uses' })),
  ),
  progress: { mapped: 0, total: CARDS },
}

/** Runs in the page. `endWatch` gives the time of each frame, and how often the plane and its content changed. */
function watch(plane) {
  const seen = { times: [], moves: 0, changes: 0 }
  const observer = new MutationObserver((records) => {
    for (const { target } of records) seen[target === plane ? 'moves' : 'changes']++
  })
  observer.observe(plane, { subtree: true, childList: true, attributes: true, characterData: true })
  let before
  let frame = requestAnimationFrame(function tick(now) {
    if (before) seen.times.push(now - before)
    before = now
    frame = requestAnimationFrame(tick)
  })
  window.endWatch = () => {
    cancelAnimationFrame(frame)
    observer.disconnect()
    return seen
  }
}

export default async function canvas(browser) {
  const { url, page, devtools, close } = await openSignedIn(browser, { hasTouch: true })
  await page.route(/\/workspaces\/[^/]+\/map$/, (route) => route.fulfill({ json: MAP }))
  await page.goto(`${url}/canvas`)
  const plane = page.getByTestId('plane')
  await plane.waitFor()
  await page.waitForTimeout(1500)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })

  /** `fingers` gives the touch points for a swing between -1 and 1. */
  async function gesture(name, fingers) {
    const touch = (type, points) =>
      devtools.send('Input.dispatchTouchEvent', {
        type,
        touchPoints: points.map(([x, y], id) => ({ x, y, id })),
      })
    await touch('touchStart', fingers(0))
    const moveTo = (move) => touch('touchMove', fingers(Math.sin(move / 20)))
    // The first moves only tell a gesture from a tap on a card.
    for (let move = 1; move < 10; move++) await moveTo(move)
    const { figure, note, moves, changes } = await lateFrames(devtools, async () => {
      await plane.evaluate(watch)
      for (let move = 10; move <= MOVES + 10; move++) await moveTo(move)
      return page.evaluate(() => window.endWatch())
    })
    await touch('touchEnd', [])
    if (moves === 0) throw new Error(`the ${name} did not move the plane`)
    return [
      `A ${name} over ${CARDS} cards, ${SLOWDOWN}× slower: late frames`,
      figure,
      `${note}; ${changes} changes to cards and edges`,
    ]
  }

  const rows = [
    await gesture('pan', (swing) => [[200 + 150 * swing, 450 + 200 * swing]]),
    await gesture('pinch', (swing) =>
      [-1, 1].map((side) => [195, 480 + side * (70 + 200 * Math.abs(swing))]),
    ),
  ]
  await close()
  return rows
}
