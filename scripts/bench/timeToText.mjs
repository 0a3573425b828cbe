import { median } from './browser.mjs'

/** The figure and the note for how long `what` took to open: with much data, and with a hundredth of it. */
export function openingCells(what, small, large) {
  const [short, long] = [small, large].map((rounds) => median(rounds.map((round) => round[what])))
  return [
    `${long.toFixed(0)} ms`,
    `${(long / short).toFixed(1)} times a hundredth of it (${short.toFixed(0)} ms)`,
  ]
}

/** Runs in the page. Presses a control, and gives the time until the frame after the one that shows the text. */
export async function timeToText(control, text) {
  const start = performance.now()
  control.click()
  while (!document.body.textContent.includes(text)) await new Promise(requestAnimationFrame)
  await new Promise(requestAnimationFrame)
  return performance.now() - start
}
