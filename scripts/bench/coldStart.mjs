import { cpSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { BUILD, bin, freePort, ROOT, run, say, startHub, WEB_ROOT } from '../tools.mjs'
import { median, openPage, waitForHub } from './browser.mjs'

const RUNS = 11

async function buildBlank() {
  const source = join(BUILD, 'blank-app')
  const out = join(BUILD, 'web-blank')
  mkdirSync(source, { recursive: true })
  cpSync(join(ROOT, 'scripts/bench/blank'), source, { recursive: true })
  say('Building the blank app …')
  const args = ['export', '--platform', 'web', '--output-dir', out]
  const { code, output } = await run(bin('expo'), args, { cwd: source, env: { CI: '1' } })
  if (code !== 0) throw new Error(`the blank app could not be built:\n${output}`)
  return out
}

/** Milliseconds from the navigation to the first drawn text or picture, with an empty cache; and the bytes. */
async function firstDrawing(browser, url) {
  const { page, context } = await openPage(browser)
  const session = await context.newCDPSession(page)
  await session.send('Network.enable')
  let bytes = 0
  session.on('Network.loadingFinished', (event) => (bytes += event.encodedDataLength))
  await page.goto(url, { waitUntil: 'commit' })
  const ms = await page.evaluate(
    () =>
      new Promise((resolve) => {
        const answer = () => {
          const [paint] = performance.getEntriesByName('first-contentful-paint')
          if (paint) resolve(paint.startTime)
          return paint
        }
        if (!answer()) new PerformanceObserver(answer).observe({ type: 'paint', buffered: true })
      }),
  )
  // What the first screen loads behind its first drawing counts as transferred, too.
  await page.waitForTimeout(700)
  await context.close()
  return { ms, bytes }
}

/** The cold start of the web build to its first drawn screen, beside a blank app made with the same tools. */
export async function coldStart(browser) {
  const apps = { app: WEB_ROOT, blank: await buildBlank() }
  const figures = {}
  const started = []
  for (const [name, webRoot] of Object.entries(apps)) {
    const port = await freePort(4400)
    started.push(startHub(port, { env: { HUB_WEB_ROOT: webRoot, HUB_QUIET: '1' }, stdio: 'ignore' }))
    const url = `http://127.0.0.1:${port}`
    await waitForHub(url)
    figures[name] = { url, runs: [] }
  }
  // In turns, so that a busy moment of the machine meets both; the first round only warms up.
  for (let round = 0; round <= RUNS; round++) {
    for (const figure of Object.values(figures)) {
      const result = await firstDrawing(browser, figure.url)
      if (round > 0) figure.runs.push(result)
    }
  }
  for (const hub of started) hub.kill()
  const ms = (name) => median(figures[name].runs.map((one) => one.ms))
  const kb = (name) => Math.round(median(figures[name].runs.map((one) => one.bytes)) / 1024)
  const ratio = ms('app') / ms('blank')
  return [
    ['Cold start to the first drawn screen', `${ms('app').toFixed(0)} ms`, `${kb('app')} KB transferred`],
    ['The same of a blank app', `${ms('blank').toFixed(0)} ms`, `${kb('blank')} KB transferred`],
    ['Against the blank app', `${ratio.toFixed(2)} ×`, `at most 1.5; median of ${RUNS}`],
  ]
}
