import { aimed } from './aim.mjs'
import { median } from './browser.mjs'

/** A list is drawn as far as it is seen, so that its length must hardly matter. */
const TIMES_MAX = 2

/** The figure and the note for how long `what` took to open: with much data, and with a hundredth of it. */
export function openingCells(what, small, large) {
  const [short, long] = [small, large].map((rounds) => median(rounds.map((round) => round[what])))
  return aimed(long, { atMost: TIMES_MAX * short, unit: 'ms' }, `a hundredth of it: ${short.toFixed(0)} ms`)
}

/** Runs in the page. Presses a control, and gives the time until the frame after the one that shows the text. */
export async function timeToText(control, text) {
  const start = performance.now()
  control.click()
  while (!document.body.textContent.includes(text)) await new Promise(requestAnimationFrame)
  await new Promise(requestAnimationFrame)
  return performance.now() - start
}
