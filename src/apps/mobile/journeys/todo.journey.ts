import { expect, open, test } from './journey'

test('a todo written without a network outlasts a reload, and is sent on the next return', async ({
  page,
  hub,
}) => {
  const down = [await hub.cut({ path: '/api/todo' }), await hub.cut({ path: '/api/board/cards' })]
  const waiting = page.getByText(/^on this device: 1$|^No network: the list/)
  await open(page, '/todo?compose=1')
  await expect(page.getByRole('textbox')).toBeFocused()
  await page.keyboard.type('Milk')
  await page.getByRole('button', { name: 'Add', exact: true }).click()
  await expect(waiting).toHaveCount(2)
  await expect(page.getByText('Added to Todo')).toBeVisible()

  await page.reload()
  await expect(page.getByRole('checkbox', { name: 'Complete: Milk' })).toBeVisible()
  await expect(waiting).toHaveCount(2)
  for (const rule of down) await rule.release()
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect(waiting).toHaveCount(0)
  expect(await hub.todoTitles()).toContain('Milk')
})
