import { expect, test } from './journey'

const SHARED_CODE = '**/__common-*.js'

test('the first frame is drawn without the code that the screens share', async ({ page }) => {
  const held = page.waitForRequest(SHARED_CODE)
  await page.route(SHARED_CODE, () => undefined)
  await page.goto('/', { waitUntil: 'commit' })
  await held
  await expect(page.getByText('Opening your space…')).toBeVisible()
})

test('a link to a screen waits for shared code that comes later than its own', async ({ page }) => {
  const own = page.waitForResponse('**/switch-*.js')
  await page.route(SHARED_CODE, async (route) => {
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
  await page.unroute(SHARED_CODE)
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(page.getByPlaceholder('Search surfaces…')).toBeVisible()
})
