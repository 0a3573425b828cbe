import { aimed } from '../aim.mjs'
import { median } from '../browser.mjs'
import { openSignedIn } from '../hub.mjs'

const THROTTLE = 4
const ROUNDS = 12
const FRAME_MS = 1000 / 60

/** Watches one input: when the page has answered it with such a change, and the frames that follow. */
function watchInput(answer) {
  window.answer = new Promise((resolve) => {
    const begin = () => {
      const started = performance.now()
      let answered = 0
      const changes = new MutationObserver(() => {
        answered = performance.now() - started
        changes.disconnect()
      })
      changes.observe(document.body, { subtree: true, ...answer })
      const frames = []
      const tick = (now) => {
        frames.push(now)
        if (now - started < 500) return requestAnimationFrame(tick)
        resolve({ answered, frames: frames.slice(1).map((at, i) => at - frames[i]) })
      }
      requestAnimationFrame(tick)
    }
    window.addEventListener('click', begin, { capture: true, once: true })
    window.addEventListener('input', begin, { capture: true, once: true })
  })
}

/** The slot of the dock that is marked, and the places that are found: added, removed or put in order. */
const MARK = { attributeFilter: ['aria-pressed'] }
const FOUND = { childList: true }

async function measure(page, answer, act) {
  await page.evaluate(watchInput, answer)
  await act()
  return page.evaluate(() => window.answer)
}

const row = (name, answers) => {
  // A typed letter that leaves the found places as they were changes nothing on the screen, and has no time.
  const answered = answers.map((answer) => answer.answered).filter((ms) => ms > 0)
  const frames = answers.flatMap((answer) => answer.frames)
  const late = frames.filter((ms) => ms > FRAME_MS * 1.5).length
  return [
    name,
    ...aimed(
      median(answered),
      { atMost: FRAME_MS, unit: 'ms', digits: 1 },
      `at worst ${Math.max(...answered).toFixed(1)}; then ${late} of ${frames.length} frames late`,
    ),
  ]
}

/** How soon the dock and the switcher's search answer, on a processor that is slowed down. */
export default async function answers(browser) {
  const { url, page, devtools, close } = await openSignedIn(browser)
  await page.goto(url)
  const slot = (name) => page.getByRole('button', { name, exact: true })
  // Loads both tabs first, so that only the switch between them is measured.
  await slot('Machines').click()
  await slot('Chat').click()
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: THROTTLE })

  const tabs = []
  for (let round = 0; round < ROUNDS; round++) {
    tabs.push(await measure(page, MARK, () => slot(round % 2 ? 'Chat' : 'Machines').click()))
  }
  await page.getByRole('button', { name: 'Other' }).click()
  const search = page.getByPlaceholder('Search surfaces…')
  await search.click()
  const letters = []
  for (const letter of 'canvas board')
    letters.push(await measure(page, FOUND, () => search.press(letter === ' ' ? 'Space' : letter)))

  await close()
  return [
    row(`Press on the dock to its mark, processor slowed ${THROTTLE} times`, tabs),
    row('Letter in the search to the places found, the same', letters),
  ]
}
