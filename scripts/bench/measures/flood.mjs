import { aimed } from '../aim.mjs'
import { openSignedIn } from '../hub.mjs'

const FLOOD_MS = 5000
const LOG_MB = 50
/** The browser's own notes of what it ran; the log itself must leave nothing. */
const GROWTH_MAX_MB = 5

/** For a while: how often the output of the terminal was drawn anew in each frame. */
function countRedraws(output, ms) {
  let redraws = 0
  const frames = []
  // The observer is called once a redraw, however much that changes.
  new MutationObserver(() => {
    redraws += 1
  }).observe(output, { subtree: true, childList: true, characterData: true })
  return new Promise((resolve) => {
    const end = performance.now() + ms
    const tick = () => {
      frames.push(redraws)
      redraws = 0
      if (performance.now() < end) requestAnimationFrame(tick)
      else resolve(frames)
    }
    requestAnimationFrame(tick)
  })
}

/** Presses ^C; gives the milliseconds until the terminal shows it. */
function interrupt(output) {
  const pressed = performance.now()
  return new Promise((resolve) => {
    new MutationObserver(() => {
      if (output.textContent.includes('^C')) resolve(performance.now() - pressed)
    }).observe(output, { subtree: true, childList: true, characterData: true })
    document.querySelector('[aria-label="^C"]').click()
  })
}

/** What the page holds in memory once everything unused is gone. */
async function heapOf(devtools) {
  await devtools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devtools.send('Runtime.getHeapUsage')
  return usedSize / 1024 / 1024
}

/** How a terminal in the real app takes a program that prints without end, and a very long log. */
export default async function flood(browser) {
  const { url, control, page, devtools, close } = await openSignedIn(browser)
  const [machine] = await control.machines()
  await page.goto(`${url}/term?node=${machine.id}&ws=example&cmd=shell`)
  const run = async (command) => {
    const field = page.getByRole('textbox')
    await field.fill(command)
    // What the terminal cannot take yet stays in the field.
    for (; await field.inputValue(); await page.waitForTimeout(50)) await field.press('Enter')
  }
  const shown = (text) => page.getByText(text).last().waitFor({ timeout: 120_000 })

  await run('echo "started $((6 * 7))"')
  const output = await page.getByText('started 42').evaluateHandle((text) => text.parentElement)
  await run('yes')
  await shown('y\ny\ny')
  const frames = await output.evaluate(countRedraws, FLOOD_MS)
  const interrupted = await output.evaluate(interrupt)

  const before = await heapOf(devtools)
  await run(`yes "$(seq -s ' ' 30)" | head -c ${LOG_MB}000000; echo "printed $((6 * 7))"`)
  await shown('printed 42')
  const after = await heapOf(devtools)
  await close()

  const drawn = frames.filter((redraws) => redraws > 0).length
  const seconds = FLOOD_MS / 1000
  return [
    [
      'Redraws while output floods',
      ...aimed(Math.max(...frames), { atMost: 1, unit: 'a frame' }, `${drawn} in ${seconds} s of "yes"`),
    ],
    ['… frames that the screen keeps', `${(frames.length / seconds).toFixed(0)} a second`, ''],
    ['… from ^C to its answer', `${interrupted.toFixed(0)} ms`, ''],
    [
      `Memory after a log of ${LOG_MB} MB`,
      ...aimed(after, { atMost: before + GROWTH_MAX_MB, unit: 'MB' }, `${before.toFixed(0)} MB before it`),
    ],
  ]
}
