/*
 * Scrolls a list of 1000 made-up machines and reports late frames, the cards drawn at once and how
 * many machines the page asked about. The list is served in place of the real one, and the
 * listener for requests is set, before the page loads, so that the first requests count too.
 */
import { fling } from '../fling.mjs'
import { lateFrames } from '../frames.mjs'
import { openSignedIn } from '../hub.mjs'

const MACHINES = 1000
const FRAMES = 300
const POINTS_A_FRAME = 40
const CARD = '[data-testid^="machine-"]'

/** How the machines tab takes a very large fleet. */
export default async function machines(browser) {
  const { url, control, page, devtools, close } = await openSignedIn(browser)
  const devices = Array.from({ length: MACHINES }, (_, n) => ({
    id: `m${n}`,
    name: `worker-${n}`,
    os: 'linux',
    createdAt: 1,
    online: n % 3 > 0,
  }))
  await control.refuse({ method: 'GET', path: '/api/nodes' }, { status: 200, body: { devices } })
  const asked = { gates: new Set(), rest: new Set() }
  page.on('request', (request) => {
    // `/api/nodes/m12/proxy/approvals` gives `m12` and `/proxy/approvals`. The list's own address
    // does not match, and the empty array leaves `machine` undefined. The sets count a machine
    // once, however often it is asked.
    const [, machine, path] = /\/api\/nodes\/(m\d+)(\/.*)/.exec(request.url()) ?? []
    // The dock's badge counts the gates of every online machine, whatever is drawn.
    if (machine) asked[path === '/proxy/approvals' ? 'gates' : 'rest'].add(machine)
  })
  await page.goto(`${url}/machines`)
  const first = page.locator(CARD).first()
  await first.waitFor()
  const { figure, note, cards } = await lateFrames(devtools, () =>
    first.evaluate(fling, { frames: FRAMES, step: POINTS_A_FRAME, selector: CARD }),
  )
  await close()

  return [
    [`Late frames while ${MACHINES} machines scroll`, figure, note],
    ['… cards drawn at once', String(cards), ''],
    ['… machines asked by the list', String(asked.rest.size), `and ${asked.gates.size} for the dock's badge`],
  ]
}
