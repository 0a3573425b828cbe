/*
 * Drives a task from its description to its diff, and two sessions placed on a machine beforehand.
 * What the app sends is read from the POST itself, what the person sees from the thread. The
 * counts of exactly one guard the moment when words shown early are replaced by those of the
 * transcript.
 */
import { expect, open, test } from './journey'

test('a task is started, stopped, followed up and read as a diff', async ({ page }) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  // Called before the click that sends, and awaited after it; a wait begun later could miss the
  // request.
  const posted = (path: RegExp) =>
    page.waitForRequest((one) => one.method() === 'POST' && path.test(one.url()))
  await open(page, '/tasks')
  await button('Describe a task').click()
  // Of the two lines, the first alone becomes the heading checked below.
  await page.getByLabel('What should the agent do?').fill('Check the menu slowly\nand mind the jam')
  // Until the machine has named its projects.
  await expect(button('Pick')).toHaveCount(0)
  const started = posted(/\/proxy\/runs$/)
  await button('Start task').click()
  const first = (await started).postDataJSON()
  expect(first).toMatchObject({ isolation: 'worktree', driver: 'claude-cli', node: { depth: 0 } })
  // No base was chosen, so the field is left out altogether.
  expect(first).not.toHaveProperty('base')
  await expect(page.getByRole('heading', { name: 'Check the menu slowly' })).toBeVisible()

  await button('Stop').click()
  // Withdraws the question. The run goes on and Stop is offered again, which the next press relies
  // on.
  await button('Keep running').click()
  await button('Stop').click()
  await button('Stop agent').click()
  await expect(page.getByText('Stopped', { exact: true }).last()).toBeVisible()

  await page.getByLabel('Request changes or ask a question').fill('Add half portions')
  const followed = posted(/\/proxy\/runs$/)
  await button('Send').click()
  // The follow-up names the run it continues and lies one deeper: depth 0 for the first, 1 for
  // this one.
  expect((await followed).postDataJSON()).toMatchObject({ continue: expect.any(String), node: { depth: 1 } })
  await expect(page.getByText('Add half portions', { exact: true })).toHaveCount(1)
  // A screen reader hears the finished answer, without the marks of its Markdown.
  const spoken = page.locator('[aria-live]').filter({ hasText: /^Half portions of jam are on the menu/ })
  await expect(spoken).toBeAttached({ timeout: 30_000 })

  await page.getByRole('button', { name: /^Diff \+\d+ -\d+$/ }).click({ timeout: 30_000 })
  // Nothing was pressed to unfold the file; the diff opens with it unfolded.
  await expect(button('till/menu.js')).toHaveAttribute('aria-expanded', 'true')
  await expect(page.getByTestId('task-diff')).toContainText('halfJam')
})

test('the live answer of a turn gives way to the transcript', async ({ page, hub }) => {
  const node = (await hub.machines())[0]!.id
  // The session exists before the screen opens, and its two ids with the machine's make up the
  // address.
  const { id, workspaceId } = await hub.on(node).addSession({ title: 'Tea talk' })
  await open(page, `/task?kind=session&node=${node}&ws=${workspaceId}&id=${id}`)
  const thread = page.getByTestId('task-thread')
  await expect(thread).toContainText('Tea talk')

  await page.getByLabel('Request changes or ask a question').fill('What is on the menu?')
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  await expect(page.getByTestId('task-live')).toContainText('played agent')
  // The live answer has to be gone before counting, since the same words may stand in both places
  // during the change.
  await expect(page.getByTestId('task-live')).toHaveCount(0, { timeout: 30_000 })
  await expect(thread.getByText(/played agent/)).toHaveCount(1)
  await expect(thread.getByText('What is on the menu?')).toHaveCount(1)
})

test('words that a terminal session refuses reach the new task letter for letter', async ({ page, hub }) => {
  // The escapes are the point: decoded once too often on the way to the new task, tea%20%26%20jam
  // would become 'tea & jam' and change the address.
  const words = 'Fix https://shop.example/find?q=tea%20%26%20jam&back=%2Fmenu'
  const node = (await hub.machines())[0]!.id
  // Being live makes this the session that refuses the words; the one in the test before took
  // them.
  const { id, workspaceId } = await hub.on(node).addSession({ title: 'Tea talk', live: true })
  await open(page, `/task?kind=session&node=${node}&ws=${workspaceId}&id=${id}`)
  await page.getByLabel('Request changes or ask a question').fill(words)
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  await page.getByRole('button', { name: 'Send as a new task' }).click()
  await expect(page.getByLabel('What should the agent do?')).toHaveValue(words)
})
