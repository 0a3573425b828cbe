import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { WEB_ROOT } from '../../tools.mjs'
import { aimed } from '../aim.mjs'
import { openSignedIn } from '../hub.mjs'

const ROUNDS = 3
/** The time that each screen is given to fetch its data and draw it. */
const STAY_MS = 400

const ROUTES = readdirSync(new URL('../../../src/apps/mobile/routes', import.meta.url), { recursive: true })
  .filter((file) => file.endsWith('.tsx') && !/(^|\/)[_+]/.test(file))
  .map((file) => `/${file.replace(/\(tabs\)\/|\/?(index)?\.tsx$/g, '').replace(/\[\w+\]/, 'x')}`)
  .sort()

/** The number under which the start bundle keeps the router. */
function routerModule() {
  const read = (path) => readFileSync(join(WEB_ROOT, path), 'utf8')
  const [, bundle] = /src="([^"]*\/index-[^"]*)"/.exec(read('index.html'))
  return Number(/"router",\{enumerable.*\},(\d+),\[/.exec(read(bundle))[1])
}

/** Runs in the page, and goes as a button does. A change of the address would build the whole app anew, and hide leaks. */
const goTo = ([module, path]) => __r(module).router.navigate(path)

/** The bytes in the heap by their kind, such as "code", "object" or "string". */
async function heapByKind(devtools) {
  const pieces = []
  const keep = ({ chunk }) => pieces.push(chunk)
  devtools.on('HeapProfiler.addHeapSnapshotChunk', keep)
  await devtools.send('HeapProfiler.takeHeapSnapshot')
  devtools.off('HeapProfiler.addHeapSnapshotChunk', keep)
  const { snapshot, nodes } = JSON.parse(pieces.join(''))
  const { node_fields: fields, node_types: types } = snapshot.meta
  const [kindAt, sizeAt] = [fields.indexOf('type'), fields.indexOf('self_size')]
  const bytes = {}
  for (let at = 0; at < nodes.length; at += fields.length) {
    const kind = types[kindAt][nodes[at + kindAt]]
    bytes[kind] = (bytes[kind] ?? 0) + nodes[at + sizeAt]
  }
  return bytes
}

const megabytes = (bytes) => `${(bytes / 1e6).toFixed(2)} MB`
const GROWTH_MAX = 1.05

/**
 * The app's data, and beside it what is no leak of the app: the engine goes on compiling what runs often, and the
 * browser keeps notes of its own, among them one of each request for this measurement's tools.
 */
async function held(devtools) {
  await devtools.send('HeapProfiler.collectGarbage')
  const { code, native, ...data } = await heapByKind(devtools)
  const { nodes, jsEventListeners } = await devtools.send('Memory.getDOMCounters')
  return {
    data: Object.values(data).reduce((sum, bytes) => sum + bytes),
    beside: `and compiled code ${megabytes(code)}, the browser's ${megabytes(native)}; ${nodes} nodes, ${jsEventListeners} listeners`,
  }
}

/** What stays in memory after each round through all screens. The first round also loads their code. */
export default async function memory(browser) {
  const { url, page, devtools, close } = await openSignedIn(browser)
  try {
    const { devices } = await (await page.request.get(`${url}/api/nodes`)).json()
    const { id } = devices.find(({ online }) => online)
    const router = routerModule()
    await page.goto(url)
    await page.getByRole('textbox', { name: 'Message BOKO' }).waitFor()
    const atStart = await held(devtools)
    const rows = [["The app's data in memory on the home tab", megabytes(atStart.data), atStart.beside]]
    let atMost = Infinity
    for (let round = 1; round <= ROUNDS; round++) {
      for (const route of ROUTES) {
        // Without the name of a shell, the terminal would open one more in each round.
        await page.evaluate(goTo, [router, `${route}?node=${id}&id=${id}&ws=example&sid=bench`])
        await page.waitForTimeout(STAY_MS)
        await page.evaluate(goTo, [router, '/'])
      }
      await page.getByRole('textbox', { name: 'Message BOKO' }).waitFor()
      await page.waitForTimeout(STAY_MS)
      const { data, beside } = await held(devtools)
      const name = `… after round ${round} through ${ROUTES.length} screens`
      if (round === 1) rows.push([name, megabytes(data), beside])
      else rows.push([name, ...aimed(data / 1e6, { atMost, unit: 'MB', digits: 2 }, beside)])
      atMost = Math.min(atMost, (GROWTH_MAX * data) / 1e6)
    }
    return rows
  } finally {
    await close()
  }
}
