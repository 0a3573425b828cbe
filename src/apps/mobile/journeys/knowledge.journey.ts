import { strToU8, zipSync } from 'fflate'
import { expect, open, test } from './journey'

const BOOK = zipSync({
  'book.opf': strToU8(
    '<dc:title>On Tea</dc:title><item id="a" href="a.html"/><item id="b" href="b.html"/><itemref idref="a"/><itemref idref="b"/>',
  ),
  'a.html': strToU8('<title>Water</title><body><p>Let it cool a little.</p></body>'),
  'b.html': strToU8('<title>Leaves</title><body><p>Oolong unfolds slowly.</p></body>'),
})

test('a picked book outlasts a reload, is found, and never leaves the device', async ({ page }) => {
  const sent: string[] = []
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
