import { cpSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { BUILD, bin, ROOT, run, say, WEB_ROOT } from '../../tools.mjs'
import { median, openPage } from '../browser.mjs'
import { openHub } from '../hub.mjs'

const RUNS = 21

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

/** Notes when the page first has something to type into. */
function watchFirstField() {
  const changes = new MutationObserver(() => {
    if (!document.querySelector('input')) return
    window.firstField = performance.now()
    changes.disconnect()
  })
  changes.observe(document, { subtree: true, childList: true })
}

/** Milliseconds from the navigation to the first drawn text or picture, with an empty cache; and the bytes. */
async function firstDrawing(browser, url, hasField) {
  const { page, context } = await openPage(browser)
  const session = await context.newCDPSession(page)
  await session.send('Network.enable')
  let bytes = 0
  session.on('Network.loadingFinished', (event) => (bytes += event.encodedDataLength))
  await page.addInitScript(watchFirstField)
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
  if (hasField) await page.locator('input').first().waitFor()
  await page.waitForTimeout(300)
  const field = await page.evaluate(() => window.firstField)
  await context.close()
  return { ms, field, bytes }
}

/** The cold start of the web build to its first drawn screen, beside a blank app made with the same tools. */
export default async function start(browser) {
  const apps = { app: WEB_ROOT, blank: await buildBlank() }
  const figures = {}
  for (const [name, webRoot] of Object.entries(apps))
    figures[name] = { ...(await openHub(webRoot)), runs: [] }
  // In turns, so that a busy moment of the machine meets both; the first round only warms up.
  for (let round = 0; round <= RUNS; round++) {
    for (const figure of Object.values(figures)) {
      const result = await firstDrawing(browser, figure.url, figure === figures.app)
      if (round > 0) figure.runs.push(result)
    }
  }
  for (const { close } of Object.values(figures)) close()
  const ms = (name) => median(figures[name].runs.map((one) => one.ms))
  const kb = (name) => Math.round(median(figures[name].runs.map((one) => one.bytes)) / 1024)
  const field = median(figures.app.runs.map((one) => one.field))
  const ratio = ms('app') / ms('blank')
  return [
    ['Cold start to the first drawn screen', `${ms('app').toFixed(0)} ms`, `${kb('app')} KB transferred`],
    ['The same of a blank app', `${ms('blank').toFixed(0)} ms`, `${kb('blank')} KB transferred`],
    ['Against the blank app', `${ratio.toFixed(2)} ×`, `at most 1.5; median of ${RUNS}`],
    [
      'Cold start to the sign-in field',
      `${field.toFixed(0)} ms`,
      'the rest of the code comes after the first frame',
    ],
  ]
}
