/*
 * Checks the profile screen: switching workspace, signing out while the service is down, and
 * keeping language and theme. Answers are refused, held or cut at the hub, so that the moments
 * between a press and its result can be observed. Buttons are found by how their names begin,
 * because many rows add their current value after the label.
 */
import type { Page } from '@playwright/test'
import { expect, isOfDataPort, open, test } from './journey'

const SERVICE = { path: '/api/**' }

/** A row or button, by how its name begins. */
const button = (page: Page, name: string) => page.getByRole('button', { name: new RegExp(`^${name}`) })

test('another workspace shows its own machines, and nothing of the old one', async ({ page, hub }) => {
  await open(page, '/machines')
  await expect(button(page, 'atelier-mini')).toBeVisible()
  await open(page, '/profile')
  // The row reads just "My computer" until a machine is known, so any longer text means that the
  // list has arrived.
  await expect(button(page, 'My computer')).not.toHaveText('My computer')

  // The service refuses at first; the list stays for another try.
  const refused = await hub.refuse({ path: '/api/auth/organization/set-active' }, { status: 503 })
  await button(page, 'Workspace').click()
  await button(page, 'Harbour Garden').click()
  // The second reading of the list shows that the refused choice has been dealt with. Lifting the
  // refusal sooner could let the first press succeed.
  await hub.waitForRequests({ path: '/api/auth/organization/list' }, 2)
  await refused.release()

  // Holding the new list keeps the moment after the switch open, in which the old workspace's
  // machine must already be gone from the row.
  const slow = await hub.hold({ path: '/api/nodes' })
  await button(page, 'Harbour Garden').click()
  await expect(button(page, 'Workspace')).toContainText('Harbour Garden · tap to switch')
  await expect(button(page, 'My computer')).toHaveText('My computer')
  await slow.release()
  await expect(button(page, 'My computer')).not.toHaveText('My computer')

  // The last request is the one that succeeded; the refused one came before it. Its organization
  // id must match the header of the latest listing made for the screens.
  const [choice] = (await hub.requests({ path: '/api/auth/organization/set-active' })).slice(-1)
  const listing = (await hub.requests({ path: '/api/nodes' })).findLast(isOfDataPort)
  expect(listing!.headers['x-qv-org']).toBe(JSON.parse(choice!.body).organizationId)

  await button(page, 'Back').click()
  await button(page, 'Machines').click()
  await expect(button(page, 'greenhouse-pi')).toBeVisible()
  await expect(button(page, 'atelier-mini')).toBeHidden()
})

test('who signs out while the service is down stays out, and can come back', async ({ page, hub }) => {
  await open(page, '/profile')
  await expect(button(page, 'Sign out')).toBeVisible()
  const down = await hub.cut(SERVICE)
  await button(page, 'Sign out').click()
  await expect(page).toHaveURL('/sign-in')
  await down.release()
  // The service could not be told of the sign-out. The reload and the second opening check that
  // its return does not sign the person in again.
  await page.reload()
  await open(page, '/profile')
  await expect(page).toHaveURL('/sign-in')

  await page.getByLabel('Your email').fill(hub.account)
  await page.getByLabel('Your email').press('Enter')
  await expect(page.getByText(`Check your inbox · ${hub.account}`)).toBeVisible()
  await page.getByLabel('Email code').fill((await hub.lastCode())!)
  await page.getByLabel('Email code').press('Enter')
  await button(page, 'Machines').click()
  await expect(button(page, 'atelier-mini')).toBeVisible()
})

test.describe('on a Russian tablet', () => {
  test.use({ viewport: { width: 1024, height: 768 }, locale: 'ru-RU' })

  test('the language and the theme that are chosen stay', async ({ page }) => {
    await open(page, '/profile')
    await button(page, 'Тема').click()
    await expect(button(page, 'Тема')).toContainText('светлая')
    await button(page, 'Язык').click()
    // One press on the language row moves from Russian to English, so the rows are now found by
    // English names. The second press below leads back to Russian.
    await expect(button(page, 'Theme')).toContainText('light')
    await page.reload()
    await expect(button(page, 'Theme')).toContainText('light')
    await button(page, 'Language').click()
    await button(page, 'Выйти').click()
    await expect(page).toHaveURL('/sign-in')
  })
})
