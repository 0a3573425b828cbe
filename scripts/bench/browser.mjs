import { chromium } from '@playwright/test'
import { findChromium } from '../tools.mjs'

export const median = (values) => [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)]

export const launch = async () => chromium.launch({ executablePath: (await findChromium()) ?? undefined })

export async function openPage(browser, options = {}) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, ...options })
  // What is measured is every launch but the first, which alone plays the cube.
  await context.addInitScript(() => localStorage.setItem('corvane.document.corvane.launch.cube.txt', '1'))
  return { context, page: await context.newPage() }
}
