/*
 * Opens a path without a screen and follows the offered button back to the root.
 */
import { expect, open, test } from './journey'

test('an old link says so and leads home', async ({ page }) => {
  await open(page, '/nope')
  await expect(page.getByText('Nothing here')).toBeVisible()
  await page.getByRole('button', { name: 'Go home' }).click()
  await expect(page).toHaveURL('/')
})
