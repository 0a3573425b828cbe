/*
 * Checks where a chat is answered: by a cloud model, on a computer, or on a machine picked from
 * the list of machines. The tests choose through the pill or the machines page, ask through the
 * message field, then compare what the page shows with the requests the hub received.
 */
import type { Page } from '@playwright/test'
import { expect, open, test } from './journey'

/**
 * One test expects a request that matches this, another expects none.
 */
const CLOUD = { method: 'POST', path: '/api/assistant/chat' }

async function ask(page: Page, text: string) {
  await page.getByRole('textbox', { name: 'Message BOKO' }).fill(text)
  await page.getByRole('button', { name: 'Send', exact: true }).click()
}

/**
 * Presses the entries in the order given: a cloud choice names its place and then its model, a
 * computer only its place.
 */
async function choose(page: Page, ...entries: string[]) {
  await page.getByTestId('where-pill').click()
  for (const entry of entries) await page.getByTestId(entry).click()
  await page.getByRole('button', { name: 'Back' }).click()
}

test('the chosen cloud model answers, also after a reload', async ({ page, hub }) => {
  await open(page, '/')
  await choose(page, 'where-place-cloud', 'where-model-cloud--anthropic/claude-opus-5')
  await expect(page.getByTestId('where-pill')).toHaveText('Opus 5 · Cloud')
  await page.reload()
  await expect(page.getByTestId('where-pill')).toHaveText('Opus 5 · Cloud')
  await ask(page, 'hi')
  await expect(page.getByTestId('chat-thread').getByText(/no language model behind me/)).toBeVisible()
  const [request] = await hub.requests(CLOUD)
  // The pill shows only a label; the model in the request proves that the choice outlasted the
  // reload in what is sent too.
  expect(JSON.parse(request!.body).model).toBe('anthropic/claude-opus-5')
})

test('a chat on a computer stays there: answered by its tool, or waiting for it to wake', async ({
  page,
  hub,
}) => {
  const machines = await hub.machines()
  const here = machines[0]!.id
  await open(page, '/')
  await choose(page, `where-place-node:${here}`)
  await ask(page, 'What changed?')
  await expect(page.getByText(/via Claude Code · sonnet/)).toBeVisible({ timeout: 20_000 })
  await expect(
    page.getByTestId('chat-thread').getByText(/I am a played agent of the local hub/),
  ).toBeVisible()
  // The star stands for the machine's id.
  const [run] = await hub.requests({ method: 'POST', path: '/api/nodes/*/proxy/runs' })
  expect(JSON.parse(run!.body)).toMatchObject({ readOnly: true, driver: 'claude-chat' })

  // Needs a machine that is asleep in the hub's list; without one, `find` gives undefined and the
  // test stops here.
  await choose(page, `where-place-node:${machines.find(({ state }) => state === 'asleep')!.id}`)
  await ask(page, 'And there?')
  await expect(page.getByText(/Your computer is asleep/)).toBeVisible()
  await page.getByRole('button', { name: 'Wake machine' }).click()
  await expect(page.getByText(/Wake packet sent/)).toBeVisible()
  // Waking takes a while, and a second try before the hub lists the machine as awake could meet it
  // still asleep.
  await expect.poll(async () => (await hub.machines()).some(({ state }) => state === 'asleep')).toBe(false)
  await page.getByRole('button', { name: 'Try again' }).click()
  // Two, because the run of the first question counts as well.
  await hub.waitForRequests({ method: 'POST', path: '/api/nodes/*/proxy/runs' }, 2)
  // Covers the whole test: neither question went to the cloud, not even while the computer slept.
  expect(await hub.requests(CLOUD)).toEqual([])
})

test('a machine picked before the chat was first shown takes the chat along', async ({ page, hub }) => {
  const [first, second] = await hub.machines()
  await open(page, '/')
  await choose(page, `where-place-node:${first!.id}`)
  // Makes sure that the first choice has taken hold before the page is left, so the second has
  // something to replace.
  await expect(page.getByTestId('where-pill')).toContainText(first!.name!)

  await open(page, '/machines')
  await page.getByText(second!.name!).click()
  await page.getByRole('button', { name: 'Chat', exact: true }).click()
  await expect(page.getByTestId('where-pill')).toContainText(second!.name!)
})
