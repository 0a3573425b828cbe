/*
 * Times cold starts of the web build, signed out and signed in, against a blank app that it builds
 * first. Two hubs, one for each build, stay up through all rounds. Each start opens a browser
 * context and closes it again, and the page's own clock gives the times. The rows hold medians
 * over the kept rounds, so both hubs can close before the table is worked out.
 */
import { cpSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { BUILD, bin, ROOT, run, say, WEB_ROOT } from '../../tools.mjs'
import { aimed } from '../aim.mjs'
import { median, openPage } from '../browser.mjs'
import { openHub } from '../hub.mjs'

/**
 * Rounds that count: the loop runs from 0 to 21, which is 22 rounds, and round 0 is dropped.
 */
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
  // Installed before the page's own scripts run, so that no field comes unseen. Disconnecting at
  // the first match keeps a later field from overwriting the time.
  const changes = new MutationObserver(() => {
    if (!document.querySelector('input, textarea')) return
    window.firstField = performance.now()
    changes.disconnect()
  })
  changes.observe(document, { subtree: true, childList: true })
}

const firstPaint = () =>
  new Promise((resolve) => {
    const answer = () => {
      const [paint] = performance.getEntriesByName('first-contentful-paint')
      if (paint) resolve(paint.startTime)
      return paint
    }
    // The paint may be over already or still to come, so the same function looks back first and
    // then serves the observer. A promise settles once: further calls change nothing.
    if (!answer()) new PerformanceObserver(answer).observe({ type: 'paint', buffered: true })
  })

/** The page's files: when each had arrived, and its bytes on the wire. */
const loadedFiles = () =>
  [...performance.getEntriesByType('navigation'), ...performance.getEntriesByType('resource')].map(
    ({ name, responseEnd, transferSize }) => ({ name, at: responseEnd, bytes: transferSize }),
  )

/** One start with an empty cache: the milliseconds to the first drawing and to the named field, and the files. */
async function coldStart(browser, { url, cookies, fieldName }) {
  const { page, context } = await openPage(browser)
  if (cookies) await context.addCookies(cookies)
  await page.addInitScript(watchFirstField)
  await page.goto(url, { waitUntil: 'commit' })
  const drawn = await page.evaluate(firstPaint)
  // Filling waits for an editable field, so the observer's time is there to be read next. The
  // blank app names no field and skips this.
  if (fieldName) await page.getByRole('textbox', { name: fieldName }).first().fill('a')
  const field = await page.evaluate(() => window.firstField)
  const files = await page.evaluate(loadedFiles)
  await context.close()
  return { drawn, field, files }
}

const kilobytes = (bytes) => `${Math.round(bytes / 1024)} KB`
/**
 * With the field at 900 ms, a file that had arrived by 850 ms counts and one that ended at 950 ms
 * does not.
 */
const filesBefore = (run, moment) => run.files.filter(({ at }) => at <= run[moment])

/** The cold start of the web build, signed out and signed in, beside a blank app made with the same tools. */
export default async function start(browser) {
  const blankHub = await openHub(await buildBlank())
  const { url, control, close } = await openHub(WEB_ROOT)
  const blank = { url: blankHub.url, runs: [] }
  const signedOut = { url, fieldName: /./, runs: [] }
  const signedIn = { url, cookies: await control.signIn(), fieldName: 'Message BOKO', runs: [] }
  // In turns, so that a busy moment of the machine meets all; the first round only warms up.
  for (let round = 0; round <= RUNS; round++) {
    for (const kind of [signedOut, signedIn, blank]) {
      const run = await coldStart(browser, kind)
      if (round > 0) kind.runs.push(run)
    }
  }
  blankHub.close()
  close()

  const ms = (kind, moment) => median(kind.runs.map((run) => run[moment]))
  // The divisor is the blank app's first drawing, for either moment: 600 ms against 400 ms gives
  // 1.5×.
  const besideBlank = (kind, moment, atMost, note) => [
    '… against the blank app',
    ...aimed(ms(kind, moment) / ms(blank, 'drawn'), { atMost, unit: '×', digits: 2 }, note),
  ]
  const row = (what, kind, moment) => {
    const sums = kind.runs.map((run) => filesBefore(run, moment).reduce((sum, { bytes }) => sum + bytes, 0))
    return [what, `${ms(kind, moment).toFixed(0)} ms`, `${kilobytes(median(sums))} before it`]
  }
  // Looks at the first kept run alone. A name is cut before its 32 hex digits, so "entry-", the
  // digits and ".js" become "entry"; a name without them stays whole.
  const largest = filesBefore(signedIn.runs[0], 'field')
    .sort((a, b) => b.bytes - a.bytes)
    .slice(0, 4)
    .map(({ name, bytes }) => `${/([^/]+?)[-.][0-9a-f]{32}/.exec(name)?.[1] ?? name} ${kilobytes(bytes)}`)
  return [
    row('Cold start of a blank app to its drawn screen', blank, 'drawn'),
    row('Cold start, signed out, to the first drawing: a text that asks to wait', signedOut, 'drawn'),
    besideBlank(signedOut, 'drawn', 1.5, `median of ${RUNS}`),
    row('… to the sign-in field', signedOut, 'field'),
    row('Cold start, signed in, to a composer that takes a letter', signedIn, 'field'),
    besideBlank(signedIn, 'field', 2.2, `largest: ${largest.join(', ')}`),
  ]
}
