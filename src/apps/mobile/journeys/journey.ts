import { randomUUID } from 'node:crypto'
import { test as base, expect, type Locator, type Page } from '@playwright/test'
import { type HubControl, hubControl } from '../../hub/src/controlClient'

interface Journey {
  /** An account of this journey's own, and the means to steer what it meets at the hub. */
  hub: HubControl
  /** Whether the journey begins signed in; `test.use({ signedIn: false })` for the ones that sign in. */
  signedIn: boolean
  /** The page's own faults, which no journey may cause. */
  faults: string[]
  /** Whether the app has never been opened in this browser, and greets with the cube. */
  firstLaunch: boolean
}

function markCubeSeen(): void {
  if (location.protocol === 'http:') localStorage.setItem('corvane.document.corvane.launch.cube.txt', '1')
}

/** Begins each journey as a new person on a new phone. Journeys share one hub and never meet. */
export const test = base.extend<Journey>({
  signedIn: [true, { option: true }],
  firstLaunch: [false, { option: true }],
  hub: [
    async ({ baseURL, signedIn, firstLaunch, context }, use) => {
      if (!firstLaunch) await context.addInitScript(markCubeSeen)
      const address = `journey-${randomUUID()}@corvane.example`
      const hub = hubControl({ url: baseURL!, key: process.env.HUB_CONTROL_KEY! }, address)
      await context.addCookies(signedIn ? await hub.signIn() : await hub.cookies())
      await use(hub)
    },
    { auto: true },
  ],
  faults: [
    async ({ page }, use) => {
      const faults: string[] = []
      page.on('pageerror', (error) => faults.push(error.message))
      await use(faults)
      expect(faults).toEqual([])
    },
    { auto: true },
  ],
})

export { expect }

/** The page once the app has drawn the place at `path`. */
export async function open(page: Page, path: string): Promise<void> {
  await page.goto(path)
  await expect(page.locator('#root > *')).not.toHaveCount(0)
}

/**
 * Touches a control as a finger does, which moves by `down` and rests for `ms` before it lifts. The browser then clicks
 * on what lies there by that time.
 */
export async function touch(
  target: Locator,
  { down = 0, ms = 0 }: { down?: number; ms?: number },
): Promise<void> {
  const page = target.page()
  const { x, y, width, height } = (await target.boundingBox())!
  const devtools = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', moved?: number) => {
    const touchPoints = moved === undefined ? [] : [{ x: x + width / 2, y: y + height / 2 + moved }]
    return devtools.send('Input.dispatchTouchEvent', { type, touchPoints })
  }
  await send('touchStart', 0)
  for (let step = 1; down && step <= 10; step += 1) await send('touchMove', (down * step) / 10)
  await page.waitForTimeout(ms)
  await send('touchEnd')
}

/** Tells the screens' requests for the machines from those of the fleet's reader, which name no type of answer. */
export const isOfDataPort = ({ headers }: { headers: { accept?: unknown } }) =>
  headers.accept === 'application/json'
