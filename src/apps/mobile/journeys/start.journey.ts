/*
 * Loads the app while parts of its code are held back, late, missing or out of date, and looks for
 * what the person sees meanwhile. The routes are set before the navigation or click that fetches
 * the code, because a request already sent cannot be caught. The last two tests take away
 * something of the browser instead: functions of URL, and the open database.
 */
import { expect, open, test } from './journey'

const SHARED_CODE = '**/__common-*.js'

test('the first frame is drawn without the code that the screens share', async ({ page }) => {
  const held = page.waitForRequest(SHARED_CODE)
  // A handler that neither answers nor continues leaves the request hanging, so the shared code
  // never arrives in this test.
  await page.route(SHARED_CODE, () => undefined)
  // Waiting for the load event could take forever with a script hanging; commit returns once the
  // page has begun to arrive.
  await page.goto('/', { waitUntil: 'commit' })
  await held
  await expect(page.getByText('Opening your space…')).toBeVisible()
})

test('a link to a screen waits for shared code that comes later than its own', async ({ page }) => {
  const own = page.waitForResponse('**/switch-*.js')
  await page.route(SHARED_CODE, async (route) => {
    // Lets the shared code go only after the screen's own file has arrived in full, which turns
    // the usual luck of the network into a fixed order.
    await (await own).finished()
    await route.continue()
  })
  await page.goto('/switch')
  await expect(page.getByPlaceholder('Search surfaces…')).toBeVisible()
})

test('shared code that does not arrive is said so, and a new try brings the app', async ({ page }) => {
  await page.route(SHARED_CODE, (route) => route.abort())
  await page.goto('/switch')
  await expect(page.getByRole('heading', { name: 'This screen stopped' })).toBeVisible()
  // Has to come before the new try, which would be aborted like the first.
  await page.unroute(SHARED_CODE)
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(page.getByPlaceholder('Search surfaces…')).toBeVisible()
})

test('after an update, a tab loads itself anew for a screen whose code is gone, and keeps what was typed', async ({
  page,
  context,
  hub,
}) => {
  await context.addCookies(await hub.signIn({ workspace: 'Northlight Studio' }))
  const message = page.getByRole('textbox', { name: 'Message BOKO' })
  await open(page, '/')
  await message.fill('Half a thought')
  await page.getByRole('button', { name: /^BokoNet/ }).click()
  // The code of a conversation, whose failure takes the list and its navigator along.
  await page.route(/id(\]|%5D)-\w+\.js$/, (route) => route.fulfill({ status: 404 }), { times: 1 })
  const newer = '<script src="/_expo/newer.js"></script>'
  // The first fetch of the conversation's address gets a page that names another script, the mark
  // of an update. The next fetch gets the real page, which the tab needs to show the messages.
  await page.route('/talk/*', (route) => route.fulfill({ body: newer }), { times: 1 })
  await page.getByRole('button', { name: /Northlight film/ }).click()
  await expect(page.getByText('The dusk one is lovely')).toBeVisible()
  await expect(page).toHaveURL(/\/talk\/./)
  await open(page, '/')
  await expect(message).toHaveValue('Half a thought')
})

test('a browser without the newest functions for addresses shows every kind of screen', async ({ page }) => {
  await page.addInitScript(() => {
    // Runs before the page's own scripts at each load, so both screens opened below start without
    // these functions.
    for (const name of ['parse', 'canParse']) Reflect.deleteProperty(URL, name)
  })
  await open(page, '/')
  await expect(page.getByRole('textbox', { name: 'Message BOKO' })).toBeVisible()
  await open(page, '/bokostore')
  await expect(page.locator('iframe')).toBeVisible()
})

test('a note is kept also after the browser has closed the database of the page', async ({
  page,
  baseURL,
}) => {
  await open(page, '/note')
  const text = page.getByLabel('Note text')
  const saved = page.getByText('Draft saved on this device')
  await text.fill('long '.repeat(1000))
  await expect(saved).toBeVisible()
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Storage.clearDataForOrigin', { origin: baseURL!, storageTypes: 'indexeddb' })
  // Differs from the first text, so the reload tells which of the two was kept.
  await text.fill('longer '.repeat(1000))
  await expect(saved).toBeVisible()
  await page.reload()
  await expect(text).toHaveValue('longer '.repeat(1000))
})
