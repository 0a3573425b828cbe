/*
 * Covers the calendar and the inbox against the hub: an event saved although its reply never
 * arrives, and reminders and notices handled after connecting by a code. Page texts show what the
 * person sees, and the hub's recorded requests show what was sent, and how often.
 */
import type { Page } from '@playwright/test'
import { expect, open, test } from './journey'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

// India is five and a half hours ahead of UTC, so a mix-up shows: 14:30 here would read 09:00.
test.use({ timezoneId: 'Asia/Kolkata' })

test('an event whose answer was lost is saved once, and can be cancelled', async ({ page, hub }) => {
  await open(page, '/calendar')
  await button(page, 'New event').click()
  await button(page, 'Save').click()
  await expect(page.getByText('Give the event a name.')).toBeVisible()
  await page.getByLabel('What', { exact: true }).fill('Tasting')
  await page.getByRole('group', { name: 'Day', exact: true }).getByRole('button').nth(1).click()
  await page.getByLabel('Starts at').fill('1430')

  // The hub receives and handles the request, but the page sees a network failure. This happens
  // once, so a repeated save would get through and be counted below.
  await page.route('**/api/time/event', (route) => route.fetch().then(() => route.abort()), { times: 1 })
  await button(page, 'Save').click()
  await expect(button(page, 'New event')).toBeVisible()
  const event = page.getByRole('group', { name: /^Tomorrow/ }).getByRole('group', { name: 'Tasting' })
  await expect(event).toContainText('14:30 → 15:00')
  await expect(event).toContainText('10 min before · Normal')
  expect(await hub.requests({ path: '/api/time/event' })).toHaveLength(1)

  await event.getByRole('button', { name: 'Cancel event' }).click()
  await button(page, 'Yes, cancel it').click()
  await expect(event).toBeHidden()
})

test('the inbox connects by a code, snoozes a reminder and follows a notice', async ({ page, hub }) => {
  const refused = await hub.refuse({ path: '/api/notifications' }, { status: 401 })
  await open(page, '/inbox')
  await button(page, 'Get a code').click()
  await expect(page.getByText('Waiting for confirmation…')).toBeVisible()
  await refused.release()
  const userCode = await page.getByText(/^\w{4}-\w{4}$/).innerText()
  // The approval is sent from inside the page, so it carries that page's cookies. The body is
  // passed as an argument because the function runs in the browser and cannot see `userCode`.
  await page.evaluate(
    (body) =>
      fetch('/api/auth/handoff/approve', {
        method: 'POST',
        headers: { 'content-type': 'application/json' },
        body,
      }),
    JSON.stringify({ userCode }),
  )

  await button(page, '10 min').click()
  await expect(button(page, 'All · 2')).toBeVisible()
  const [snooze] = await hub.requests({ path: '/api/reminders/snooze' })
  expect(JSON.parse(snooze!.body)).toEqual({ id: 'r1', minutes: 10 })
  // Snoozing must not mark anything as read; only following the notice below does.
  expect(await hub.requests({ path: '/api/notifications/read' })).toEqual([])

  await page.getByText('The run has finished').click()
  await hub.waitForRequests({ path: '/api/notifications/read' }, 1)
  await expect(page).toHaveURL(/\/(runs|tasks)/)
})
