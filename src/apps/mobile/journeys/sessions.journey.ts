/*
 * Ends sessions of an account from the phone and reads the outcome in a second browser that was
 * signed in beforehand. openLaptop makes that browser with cookies from the hub, openSessions
 * brings the phone to the list, and the tests reload the laptop to learn whether its session still
 * counts. The laptop comes first, so that its session is there when the list is opened.
 */
import type { Browser, Page } from '@playwright/test'
import type { HubControl } from '../../hub/src/controlClient'
import { expect, open, test } from './journey'

/**
 * The first test finds the laptop by the card 'Linux · Firefox', which has to agree with the
 * system and browser named here.
 */
const LAPTOP = 'Mozilla/5.0 (X11; Linux x86_64; rv:145.0) Gecko/20100101 Firefox/145.0'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** The app in another browser of the account. */
async function openLaptop(browser: Browser, hub: HubControl, baseURL?: string): Promise<Page> {
  const context = await browser.newContext({ baseURL, userAgent: LAPTOP, reducedMotion: 'reduce' })
  await context.addCookies(await hub.signIn())
  const laptop = await context.newPage()
  await open(laptop, '/machines')
  // A machine on screen shows that the cookies were accepted, so a sign-in field seen later means
  // that the session has ended.
  await expect(laptop.getByRole('button', { name: /^atelier-mini/ })).toBeVisible()
  return laptop
}

async function openSessions(page: Page): Promise<void> {
  await open(page, '/devices')
  await page.getByRole('button', { name: /^Sessions/ }).click()
}

test('a browser left signed in is signed out from the phone', async ({ page, hub, browser, baseURL }) => {
  const laptop = await openLaptop(browser, hub, baseURL)
  await openSessions(page)
  const card = page.getByRole('group', { name: 'Linux · Firefox' })
  await expect(card.getByText(/active now$/)).toBeVisible()

  // Stays in force until release, so both the failed try and the laptop's reload happen under it.
  const down = await hub.refuse({ method: 'DELETE', path: '/api/sessions/*' }, { status: 500 })
  await card.getByRole('button', { name: 'Sign it out' }).click()
  // The first press brings the question and the second confirms it, both under the same name.
  await card.getByRole('button', { name: 'Sign it out' }).click()
  await expect(card.getByText(/^Could not sign that device out right now/)).toBeVisible()
  await laptop.reload()
  await expect(laptop).toHaveURL('/machines')

  await down.release()
  await card.getByRole('button', { name: 'Sign it out' }).click()
  await card.getByRole('button', { name: 'Sign it out' }).click()
  await expect(card).toBeHidden()
  await laptop.reload()
  await expect(laptop.getByLabel('Your email')).toBeVisible()
  await laptop.context().close()
})

test('signing out everywhere leaves only this phone', async ({ page, hub, browser, baseURL }) => {
  const laptop = await openLaptop(browser, hub, baseURL)
  await openSessions(page)
  await button(page, 'Sign out everywhere').click()
  await expect(page.getByText(/^Sign out 3 other places,/)).toBeVisible()
  await button(page, 'Sign out everywhere').click()
  await expect(page.getByText(/^Every other device is signed out/)).toBeVisible()
  // Three other places and this phone made four sessions; one is left.
  await expect(button(page, 'Sessions · 1')).toBeVisible()
  await expect(page.getByText('this phone', { exact: true })).toBeVisible()
  await laptop.reload()
  await expect(laptop.getByLabel('Your email')).toBeVisible()
  await laptop.context().close()

  await page.reload()
  // Had the phone ended its own session too, this reload would not stay on the screen.
  await expect(page).toHaveURL('/devices')
})
