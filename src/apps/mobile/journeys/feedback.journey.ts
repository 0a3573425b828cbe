/*
 * Three journeys through the feedback side of the app: terms that stand before an embedded store,
 * a note sent with a screenshot, and a crash record reported at the next start. Each opens a
 * screen, presses controls by their exact names and checks what the page or the hub then holds.
 * Where consent matters, it is set on the hub before the app first opens.
 */
import type { Page } from '@playwright/test'
import { expect, open, test } from './journey'

const NOTES = { method: 'POST', path: '/api/admin/notes' }
const CRASH = 'corvane.crash.last.v1'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('the store opens once the terms are accepted at its door', async ({ page, hub }) => {
  await hub.setConsent(null)
  await open(page, '/bokostore')
  await button(page, 'Review the terms').click()
  await expect(button(page, 'Accept and continue')).toBeDisabled()
  await page.getByRole('checkbox', { name: /I agree/ }).click()
  await button(page, 'Accept and continue').click()
  await expect(page.frameLocator('iframe').getByText('Canvas starter kits')).toBeVisible()
})

test('a screenshot goes out with a note, and comes back on its card', async ({ page }) => {
  await open(page, '/feedback')
  await button(page, 'Скриншоты и видео · инструмент BOKO').click()
  await page.getByPlaceholder('What happened and how to reproduce it?').fill('The dock jumps')
  await button(page, '📷 Screenshot of this screen').click()
  await expect(page.getByText(/^boko-screenshot.jpg · /)).toBeVisible()
  await button(page, 'Minimize').click()
  await button(page, 'Open the feedback draft').click()
  await button(page, 'Send').last().click()
  // The wait starts before the press, because the list may fetch the picture as soon as it opens
  // and a later wait would miss that answer.
  const picture = page.waitForResponse(/notes\/media\/./)
  await button(page, 'Sent · see it in “My feedback” →').click()
  await expect(page.getByText('The dock jumps')).toBeVisible()
  expect((await picture).headers()['content-type']).toBe('image/jpeg')
})

test('a crash is reported at the next start, with consent', async ({ page, hub }) => {
  await hub.setConsent({ diagnostics: true, analytics: false })
  await open(page, '/support')
  // Storage belongs to the origin, so a page has to be loaded before the record can be planted.
  // The next `open` is then the start that finds it.
  await page.evaluate((key) => localStorage.setItem(key, '{"message":"boom"}'), CRASH)
  await open(page, '/')
  const [note] = await hub.waitForRequests(NOTES, 1)
  expect(JSON.parse(note!.body).request).toContain('[bug] The app closed itself: Error: boom')
  // Polled, since the record may be removed a moment after the hub has the note.
  await expect.poll(() => page.evaluate((key) => localStorage.getItem(key), CRASH)).toBeNull()
})
