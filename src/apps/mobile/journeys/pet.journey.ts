/*
 * Follows BOKO through a first launch, a tap, a key press and a saved face, and checks that a
 * dragged sheet lets go. The first journey counts requests for the cube's code after the first
 * opening to show that the greeting is not repeated. The second drives the mouse by hand and
 * compares positions in whole pixels.
 */
import { expect, open, test } from './journey'

test.use({ firstLaunch: true })

test('BOKO greets once, answers a tap, and keeps his face over a reload', async ({ page }) => {
  await open(page, '/faces')
  await page.getByRole('button', { name: '> <' }).click()
  await page.getByRole('button', { name: 'Save' }).click()
  await expect(page.getByRole('button', { name: 'Saved' })).toBeDisabled()
  await page.getByRole('button', { name: 'Wear >_<' }).click()

  // Recording starts after the first opening, whose own loading does not count. Neither of the two
  // later openings may request this code.
  const cubeCode: string[] = []
  page.on('request', (request) => request.url().includes('CubeSplash') && cubeCode.push(request.url()))
  await open(page, '/buddy')
  await page.getByRole('button', { name: 'BOKO. Tap to say hi' }).click()
  await expect(page.getByText('Hey!')).toBeVisible()
  await expect(page.getByText('1 day streak')).toBeVisible()

  await open(page, '/faces')
  await expect(page.getByRole('button', { name: 'Wearing >_<' })).toBeVisible()
  expect(cubeCode).toEqual([])
})

test('BOKO answers a key, and a sheet stays where the mouse let go of it', async ({ page }) => {
  await open(page, '/buddy')
  await page.getByRole('button', { name: 'BOKO. Tap to say hi' }).press('Enter')
  await expect(page.getByText('Hey!')).toBeVisible()

  await open(page, '/create')
  const sheet = page.getByRole('dialog')
  const top = async () => Math.round((await sheet.boundingBox())!.y)
  // Two equal readings in a row mean that the sheet has stopped sliding, so `y` is its resting
  // place.
  await expect.poll(async () => (await top()) - (await top())).toBe(0)
  const y = await top()
  await page.mouse.move(200, y + 10)
  await page.mouse.down()
  await page.mouse.move(200, y - 100)
  await page.mouse.up()
  // The button is already up. A sheet that still believed itself held would follow this move from
  // 12 to 40 pixels below its edge.
  await page.mouse.move(200, y + 12)
  await page.mouse.move(200, y + 40, { steps: 4 })
  expect(await top()).toBe(y)
})
