import { chromium } from '@playwright/test'
import { findChromium } from '../tools.mjs'

export const median = (values) => [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)]

export const launch = async () => chromium.launch({ executablePath: (await findChromium()) ?? undefined })

export async function openPage(browser, options = {}) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, ...options })
  return { context, page: await context.newPage() }
}
