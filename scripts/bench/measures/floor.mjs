// The late frames that this computer has without the app: no figure for scrolling can be better.
import { lateInFling } from '../frames.mjs'
import { openSignedIn } from '../hub.mjs'

const SLOWDOWN = 4
const LINES = 1500

export default async function floor(browser) {
  const { page, devtools, close } = await openSignedIn(browser)
  const text = Array.from({ length: LINES }, (_, n) => `tea number ${n}`).join('\n')
  await page.setContent(`<pre style="height: 800px; overflow-y: auto; line-height: 17px">${text}</pre>`)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
  const late = await lateInFling(devtools, page.locator('pre'), { frames: 500, step: 40 })
  await close()
  return [[`Late frames of a page without the app, ${SLOWDOWN}× slower`, ...late]]
}
