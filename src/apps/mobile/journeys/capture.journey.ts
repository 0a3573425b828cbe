/*
 * Saves links and a note from the capture screens and follows them into the Library, through an
 * outage and a page reload. What the device holds is checked first, then what the Library gives
 * back.
 */
import type { Page } from '@playwright/test'
import { expect, open, test } from './journey'

/**
 * Exact, because a loose name also matches parts of longer ones: "Save" would find "Save tags and
 * note" too.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('links saved while the service is down wait on the device, and reach the Library later', async ({
  page,
  hub,
}) => {
  const down = await hub.cut({ path: '/api/saved-links' })
  await open(page, '/capture')
  // The links stand among a comma, brackets and a full stop; the count of 2 below shows that both
  // were picked out of the text.
  await page.getByLabel('Link or text from Share').fill('See https://a.example/one, (https://b.example/two).')
  await button(page, 'Save').click()
  await expect(page.getByText('It will reach Library once there is a network.')).toBeVisible()

  await open(page, '/library')
  await expect(page.getByText('On the device, not in the cloud yet: 2')).toBeVisible()
  await expect(page.getByText('Could not refresh Library.')).toBeVisible()
  await down.release()
  await button(page, 'Send now').click()
  await page.getByRole('button', { name: /^https:\/\/b\.example\/two/ }).click()
  // Blank entries are dropped and spaces trimmed: "a, , b," becomes #a and #b.
  await page.getByLabel('Tags', { exact: true }).fill('a, , b,')
  await button(page, 'Save tags and note').click()
  await button(page, '← All items').click()
  await expect(page.getByText('#a #b')).toBeVisible()
  await expect(page.getByText('On the device, not in the cloud yet')).toBeHidden()
})

test('a draft and its original outlive a reload, and come back from the Library', async ({ page }) => {
  await open(page, '/note')
  await page.getByLabel('Note text').fill('The price list')
  const choosing = page.waitForEvent('filechooser')
  await button(page, '＋ Document, photo or file').click()
  await (await choosing).setFiles({ name: 'цены.txt', mimeType: 'text/plain', buffer: Buffer.from('tea 3') })
  await expect(page.getByText('Document · цены.txt')).toBeVisible()
  await expect(page.getByText('Draft saved on this device')).toBeVisible()

  // The reload clears the page's memory, so the text, and the file downloaded at the end, must
  // come from storage.
  await page.reload()
  await expect(page.getByLabel('Note text')).toHaveValue('The price list')
  await button(page, 'Save the note').click()
  await expect(page).toHaveURL('/library')
  await button(page, '▶ Open the original').click()
  const saving = page.waitForEvent('download')
  await button(page, '↓ Download / share the original').click()
  // Reads the download itself, since a right name alone would not prove that the bytes survived.
  const pieces = await (await (await saving).createReadStream()).toArray()
  expect(Buffer.concat(pieces).toString()).toBe('tea 3')
})
