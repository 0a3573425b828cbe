/*
 * Drives the approvals screens in a browser against a test hub, whose routes can be cut or held,
 * to check that a verdict is neither lost, doubled nor overtaken. Each test first shapes the hub
 * or its network, then acts as a person would, and at last compares the page with the requests
 * that were made.
 */
import { expect, open, test } from './journey'

const JAM = 'What should half a portion of jam cost?'
/**
 * Without the `g` flag, `test` keeps no position between calls, so one pattern can serve every
 * request.
 */
const ANSWER = /\/api\/ask\/.*\/answer$/

test('a verdict given without a network outlasts a restart and goes out once', async ({ page, hub }) => {
  const answers: unknown[] = []
  await open(page, '/zavivedod')
  const card = page.getByRole('group', { name: JAM })
  await card.getByRole('textbox').fill('blue')

  // Both the list and the answers are cut, so the page can neither refresh its asks nor deliver
  // the verdict.
  const cuts = [await hub.cut({ path: '/api/ask' }), await hub.cut({ path: '/api/ask/*/answer' })]
  await card.getByRole('button', { name: 'Send' }).click()
  await expect(page.getByText('Saved, it goes out when online')).toBeVisible()
  await expect(page.getByTestId('approvals-offline')).toBeVisible()

  // The cuts still hold during this reload, so the asks shown next come from what the device kept.
  await page.reload()
  await expect(page.getByText(/This list is from the last sync at \d\d:\d\d/)).toBeVisible()
  await expect(page.getByText('queue: 3')).toBeVisible()

  // Listening starts before the cuts are released, so an answer sent as soon as the network
  // returns is counted too. A second delivery would make the array longer than the one entry
  // expected below.
  page.on('request', (request) => ANSWER.test(request.url()) && answers.push(request.postDataJSON()))
  for (const cut of cuts) await cut.release()
  await page.reload()
  await expect(page.getByText('Back online, saved answers sent: 1')).toBeVisible()
  expect(answers).toEqual([{ approved: true, answer: 'blue' }])
})

test('the verdict given last wins over an earlier one that hangs on another screen', async ({
  page,
  hub,
}) => {
  const door = { path: '/api/nodes/*/proxy/approvals/answer' }
  const gate = page.getByRole('group', { name: 'Install the packages of example' })
  await open(page, '/')
  const hanging = await hub.hold(door, { cut: true })
  await gate.getByRole('button', { name: 'Approve' }).click()
  // Approve must be on its way before Deny is given, or the two would not overlap.
  await hub.waitForRequests(door)

  await page.getByRole('button', { name: /^Approvals/ }).click()
  const offline = await hub.cut(door)
  await gate.getByRole('button', { name: 'Deny' }).last().click()
  await page.getByRole('dialog').getByRole('button', { name: 'Deny' }).click()
  await expect(page.getByText('Saved, it goes out when online')).toBeVisible()
  // The old request ends first, while Deny still waits behind its own cut. Whatever that ending
  // does to the saved answers, it must leave the later verdict in place.
  await hanging.release()
  await offline.release()
  await expect(page.getByText('Back online, saved answers sent: 1')).toBeVisible({ timeout: 20_000 })
  expect((await hub.requests(door)).at(-1)).toMatchObject({
    body: expect.stringContaining('"approved":false'),
  })
})

test('a key pressed twice answers one request, also when the next has the same id in another lane', async ({
  page,
  hub,
}) => {
  const node = (await hub.machines())[0]!.id
  const at = new Date(Date.now() - 60_000).toISOString()
  await hub.on(node).raiseGate({ id: 'install-packages', lane: 'publish', subject: 'Publish them', at })
  await open(page, '/')
  const first = page.getByRole('group', { name: 'Install the packages of example' })
  await first.getByRole('button', { name: 'Approve' }).press('Enter')
  await expect(page.getByRole('group', { name: 'Publish them' })).toBeVisible()
  // The key goes to whatever has focus now that the next request is showing. The pause after it
  // gives a wrong second answer time to reach the hub before the count is taken.
  await page.keyboard.press('Enter')
  await page.waitForTimeout(500)
  expect(await hub.requests({ path: '/api/nodes/*/proxy/approvals/answer' })).toHaveLength(1)
})

test('a link brings its ask into view, however far down it stands', async ({ page, hub }) => {
  for (let n = 0; n < 12; n++) await hub.ask({ subject: `Question ${n}` })
  const { id } = await hub.ask({ subject: 'The linked one' })
  await open(page, `/zavivedod?ask=${id}`)
  await expect(page.getByText('The linked one')).toBeInViewport()
  // The link is used up once followed: its id leaves the address.
  await expect(page).not.toHaveURL(new RegExp(id))
})
