/*
 * Two journeys about what a person adds to their knowledge and who gets to use it. The first picks
 * a small book, finds it again after a reload and checks the recorded traffic for the search word.
 * The second saves a note as one person, then signs another in on the same browser and compares
 * the chat requests of both. What counts there is the body of the request, not the answer.
 */
import { randomUUID } from 'node:crypto'
import { strToU8, zipSync } from 'fflate'
import { hubControl } from '../../hub/src/controlClient'
import { expect, open, test } from './journey'

/**
 * A minimal book: the `itemref` entries give the reading order, a before b. Its two short pages
 * are the "2 passages" expected below.
 */
const BOOK = zipSync({
  'book.opf': strToU8(
    '<dc:title>On Tea</dc:title><item id="a" href="a.html"/><item id="b" href="b.html"/><itemref idref="a"/><itemref idref="b"/>',
  ),
  'a.html': strToU8('<title>Water</title><body><p>Let it cool a little.</p></body>'),
  'b.html': strToU8('<title>Leaves</title><body><p>Oolong unfolds slowly.</p></body>'),
})

test('a picked book outlasts a reload, is found, and never leaves the device', async ({ page }) => {
  const sent: string[] = []
  // Listening starts before the app opens, so the picking, the reload and the search are all
  // recorded, each request with its address and body.
  page.on('request', (request) => sent.push(`${request.url()} ${request.postData()}`))
  await open(page, '/knowledge')
  const choosing = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: /Add a book/ }).click()
  await (await choosing).setFiles({
    name: 'tea.epub',
    mimeType: 'application/epub+zip',
    buffer: Buffer.from(BOOK),
  })
  await expect(page.getByText('Added. BOKO can answer from it now.')).toBeVisible()

  await page.reload()
  await expect(page.getByRole('group', { name: 'On Tea' })).toContainText('2 passages · ready for search')
  await page.getByLabel('Search my knowledge').fill('oolong')
  await page.getByRole('link', { name: /On Tea · Leaves/ }).click()
  await expect(page.getByText('Let it cool a little.')).toBeVisible()
  expect(sent.filter((line) => /oolong/i.test(line))).toEqual([])
})

test("one person's notes go into another's chat only once that person turns it on", async ({
  page,
  context,
  baseURL,
  hub,
}) => {
  // Asks the same question each time and returns the body of the request that carries it. The wait
  // is set up before the typing so that the request cannot slip past.
  const ask = async () => {
    const asking = page.waitForRequest((request) => !!request.postData()?.includes('Where is the gate key?'))
    const message = page.getByRole('textbox', { name: 'Message BOKO' })
    await message.fill('Where is the gate key?')
    // Where the last answer has just ended, Send takes no press for a moment.
    await expect(async () => {
      // An empty field means that an earlier press was taken, so a retry then only checks and does
      // not press again.
      if (await message.inputValue()) await page.getByRole('button', { name: 'Send', exact: true }).click()
      await expect(message).toHaveValue('', { timeout: 1000 })
    }).toPass()
    return (await asking).postData()
  }
  const uses = page.getByRole('switch', { name: /knowledge/i })
  const other = hubControl(
    { url: baseURL!, key: process.env.HUB_CONTROL_KEY! },
    `${randomUUID()}@corvane.example`,
  )
  // Without a computer, the cloud answers.
  for (const { refuse } of [hub, other])
    await refuse({ method: 'GET', path: '/api/nodes' }, { status: 200, body: { devices: [] } })

  await open(page, '/knowledge')
  await page.getByLabel('A note for BOKO to remember').fill('The gate key lies under the fern')
  await page.getByRole('button', { name: 'Save note' }).click()
  await expect(page.getByText('Added. BOKO can answer from it now.')).toBeVisible()
  await open(page, '/')
  await expect(uses).toBeChecked()
  expect(await ask()).toContain('under the fern')

  // Only the cookies change. The browser context and its storage stay, which makes this a second
  // person on the same device.
  await context.addCookies(await other.signIn())
  await open(page, '/')
  await expect(uses).not.toBeChecked()
  expect(await ask()).not.toContain('under the fern')
  await uses.click()
  expect(await ask()).toContain('under the fern')
})
