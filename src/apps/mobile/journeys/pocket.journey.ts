/*
 * Edits the sample project, runs it on a computer and reads the result, then makes a run fail to
 * see the old result go.
 */
import { expect, open, test } from './journey'

test('an edit of the sample runs on a computer, which is greeted once', async ({ page, hub }) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const result = page.getByRole('group', { name: 'Result' })
  await open(page, '/pocket')
  await expect(button('Run')).toBeDisabled()
  // Picks the element that directly follows "This device" in the markup.
  await button('This device').locator('+ *').click()
  const editor = page.getByLabel('Source of src/routes.ts')
  // Turns the greeting's "!" into "?", so "Hello, Quill?" proves that the edited source ran.
  await editor.fill((await editor.inputValue()).replace('}!`', '}?`'))
  await expect(button('src/routes.ts •')).toBeVisible()

  await button('Run').click()
  await expect(result).toContainText('"text": "Hello, Quill?"', { timeout: 30_000 })
  await expect(result).toContainText('Types OK')

  await hub.refuse({ path: '/api/nodes/*/proxy/pocket/run' }, { status: 502 })
  await button('Run').click()
  await expect(page.getByText('The run did not start. Try again.')).toBeInViewport()
  await expect(result).toBeHidden()
  // Two runs were asked for, but the greeting went out once.
  expect(await hub.requests({ path: '/api/nodes/*/proxy/pocket/hello' })).toHaveLength(1)
})
