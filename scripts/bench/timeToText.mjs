/** Runs in the page. Presses a control, and gives the time until the frame after the one that shows the text. */
export async function timeToText(control, text) {
  const start = performance.now()
  control.click()
  while (!document.body.textContent.includes(text)) await new Promise(requestAnimationFrame)
  await new Promise(requestAnimationFrame)
  return performance.now() - start
}
