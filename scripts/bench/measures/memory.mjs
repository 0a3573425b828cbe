import { readdirSync } from 'node:fs'
import { openSignedIn } from '../hub.mjs'

const ROUNDS = 3
/** For a screen to ask for its data and draw it. */
const STAY_MS = 400

const ROUTES = readdirSync(new URL('../../../src/apps/mobile/routes', import.meta.url), { recursive: true })
  .filter((file) => file.endsWith('.tsx') && !/(^|\/)[_+]/.test(file))
  .map((file) => `/${file.replace(/\(tabs\)\/|\/?(index)?\.tsx$/g, '').replace(/\[\w+\]/, 'x')}`)
  .sort()

/** Runs in the page. A reload would free whatever the screen before has left behind. */
function goTo(path) {
  history.pushState(null, '', path)
  dispatchEvent(new PopStateEvent('popstate'))
}

async function held(devtools) {
  await devtools.send('HeapProfiler.collectGarbage')
  await devtools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devtools.send('Runtime.getHeapUsage')
  const { nodes, jsEventListeners } = await devtools.send('Memory.getDOMCounters')
  return [`${(usedSize / 1e6).toFixed(1)} MB`, `${nodes} nodes, ${jsEventListeners} listeners`]
}

/** What stays in memory after each round through all screens. The first round also loads their code. */
export default async function memory(browser) {
  const { url, page, devtools, close } = await openSignedIn(browser, { reducedMotion: 'reduce' })
  try {
    const { devices } = await (await page.request.get(`${url}/api/nodes`)).json()
    const { id } = devices.find(({ online }) => online)
    await page.goto(url)
    await page.getByRole('textbox').waitFor()
    const rows = [['Memory on the home tab', ...(await held(devtools))]]
    for (let round = 1; round <= ROUNDS; round++) {
      for (const route of ROUTES) {
        await page.evaluate(goTo, `${route}?node=${id}&id=${id}&ws=example`)
        await page.waitForTimeout(STAY_MS)
        await page.evaluate(goTo, '/')
      }
      await page.getByRole('textbox').waitFor()
      await page.waitForTimeout(STAY_MS)
      rows.push([`… after round ${round} through ${ROUTES.length} screens`, ...(await held(devtools))])
    }
    return rows
  } finally {
    await close()
  }
}
