/*
 * Measures how a terminal page in a real browser copes with endless output and with a very long
 * log. It starts a hub, signs in with a key and opens a shell on the first machine, with counters
 * put into the page before its own scripts run. First `yes` floods the screen for five seconds
 * while commits are counted for each frame; then ^C is pressed and the next command timed. Last, a
 * long log is printed between two readings of the heap. The order matters, since all steps share
 * one shell and one page.
 */
import { tsImport } from 'tsx/esm/api'
import { freePort, startHub } from '../tools.mjs'
import { openPage, waitForHub } from './browser.mjs'

const FLOOD_MS = 5000
const LOG_MB = 50
const KEY = 'bench'

/** Counts React's commits, and the frames that the browser draws, from the page's start on. */
function countRedraws() {
  const seen = { commits: 0, frames: [] }
  globalThis.redraws = seen
  // React looks for this hook while it loads, so it has to stand there before the page's scripts
  // do; put in later, it would count nothing.
  globalThis.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: () => {
      seen.commits += 1
    },
    onCommitFiberUnmount() {},
    onPostCommitFiberRoot() {},
    checkDCE() {},
  }
  // Each entry holds the commits since the frame before, and the count then starts again. Two
  // commits between two frames give one entry of 2.
  const tick = (at) => {
    seen.frames.push({ at, commits: seen.commits })
    seen.commits = 0
    requestAnimationFrame(tick)
  }
  requestAnimationFrame(tick)
}

/** What the page holds in memory once everything unused is gone. */
async function heapOf(devtools) {
  await devtools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devtools.send('Runtime.getHeapUsage')
  return usedSize / 1024 / 1024
}

async function openTerminal(browser, url) {
  const { HubControl } = await tsImport('../../src/apps/hub/src/controlClient.ts', import.meta.url)
  const control = new HubControl({ url, key: KEY }, 'bench@corvane.example')
  const { context, page } = await openPage(browser)
  await context.addCookies(await control.signIn())
  await page.addInitScript(countRedraws)
  const [machine] = await control.machines()
  await page.goto(`${url}/term?node=${machine.id}&ws=example&cmd=shell`)
  return { context, page }
}

/** How a terminal in the real app takes a program that prints without end, and a very long log. */
export async function flood(browser) {
  const port = await freePort(4400)
  const hub = startHub(port, { env: { HUB_QUIET: '1', HUB_CONTROL_KEY: KEY }, stdio: 'ignore' })
  const url = `http://127.0.0.1:${port}`
  await waitForHub(url)
  const { context, page } = await openTerminal(browser, url)
  const devtools = await context.newCDPSession(page)
  const run = async (command) => {
    await page.getByRole('textbox').fill(command)
    await page.keyboard.press('Enter')
  }
  const shown = (text) => page.getByText(text).last().waitFor({ timeout: 120_000 })

  await run('yes')
  await shown('y\ny\ny')
  // Drops the frames from loading and signing in. The counter reads `frames` from the same object
  // each time, so it goes on in the new list.
  await page.evaluate(() => {
    globalThis.redraws.frames = []
  })
  await page.waitForTimeout(FLOOD_MS)
  const frames = await page.evaluate(() => globalThis.redraws.frames)
  const stopping = performance.now()
  await page.getByRole('button', { name: '^C' }).click()
  // The typed line shows on the screen as well, but with the sum unsolved. "stopped 42" can only
  // come from the shell having run the command.
  await run('echo "stopped $((6 * 7))"')
  await shown('stopped 42')
  const stopped = performance.now() - stopping

  const before = await heapOf(devtools)
  // Lines of about 80 characters, the numbers 1 to 30, are cut off at 50 million bytes: some 600
  // 000 lines.
  await run(`yes "$(seq -s ' ' 30)" | head -c ${LOG_MB}000000; echo "printed $((6 * 7))"`)
  await shown('printed 42')
  const after = await heapOf(devtools)
  await context.close()
  hub.kill()

  const most = Math.max(...frames.map(({ commits }) => commits))
  const drawn = frames.filter(({ commits }) => commits > 0).length
  const seconds = (frames.at(-1).at - frames[0].at) / 1000
  return [
    [
      'Redraws while output floods',
      `${most} a frame`,
      `at most 1; ${drawn} in ${seconds.toFixed(1)} s of "yes"`,
    ],
    ['… frames that the screen keeps', `${(frames.length / seconds).toFixed(0)} a second`, ''],
    ['… from ^C to the next command', `${stopped.toFixed(0)} ms`, ''],
    [`Memory after a log of ${LOG_MB} MB`, `${after.toFixed(1)} MB`, `${before.toFixed(1)} MB before it`],
  ]
}
