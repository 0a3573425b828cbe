import { randomBytes } from 'node:crypto'
import { hubControl } from '../../src/apps/hub/src/controlClient.ts'
import { freePort, startHub, WEB_ROOT } from '../tools.mjs'
import { openPage } from './browser.mjs'

/** Starts a hub for one measurement: its address, its test commands, and the function that ends it. */
export async function openHub(webRoot = WEB_ROOT) {
  const port = await freePort(4400)
  const url = `http://127.0.0.1:${port}`
  // Whoever knows the key can sign in, and so gets a shell on this computer.
  const key = randomBytes(24).toString('hex')
  const env = { HUB_QUIET: '1', HUB_CONTROL_KEY: key, HUB_WEB_ROOT: webRoot }
  const hub = startHub(port, { env, stdio: 'ignore' })
  // Ends the hub also when a measurement fails before it can.
  const end = () => hub.kill()
  process.once('exit', end)
  hub.once('exit', () => process.off('exit', end))
  for (let tries = 0; !(await fetch(url).catch(() => null)); tries++) {
    if (tries === 200) throw new Error(`nothing answers at ${url}`)
    await new Promise((resolve) => setTimeout(resolve, 100))
  }
  return { url, control: hubControl({ url, key }, 'bench@corvane.example'), close: end }
}

/** An empty page of a person who is signed in to a hub of their own. `close` ends both. */
export async function openSignedIn(browser, options) {
  const { url, control, close: closeHub } = await openHub()
  const { context, page } = await openPage(browser, options)
  await context.addCookies(await control.signIn())
  const devtools = await context.newCDPSession(page)
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
  return { url, control, page, devtools, close: () => context.close().finally(closeHub) }
}
