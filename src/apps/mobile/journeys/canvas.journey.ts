/*
 * Walks the canvas from building a map to handing one card to a propose run, and checks that a
 * palette choice ends up as text in the message box.
 */
import { expect, open, test } from './journey'

test('a map is built, panned, opened and handed to a propose run', async ({ page }) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await open(page, '/canvas')
  await button('Build the map').click()

  // A pan that begins on a card moves the plane and opens nothing.
  await button('till').hover()
  const before = (await button('till').boundingBox())!
  await page.mouse.down()
  // Hovering put the pointer at the card's centre, so a card 100 wide is dragged 90 to the right.
  // The steps send moves in between, as a hand would.
  await page.mouse.move(before.x + before.width + 40, before.y + 100, { steps: 8 })
  await page.mouse.up()
  await expect.poll(async () => (await button('till').boundingBox())!.x).toBeGreaterThan(before.x)
  await expect(page.getByRole('dialog')).toHaveCount(0)

  await button('till').click({ delay: 100 })
  await button('What leaves the machine').click()
  await button('Expand').click()
  await button('Up').click()
  await button('till').click()
  await button('Propose (RLM)').click()
  // The address must carry the card that was opened last as its target.
  await expect(page).toHaveURL(/\/propose\?node=.+&ws=.+&target=till$/)
})

test('the palette closes and leaves its request in the composer', async ({ page }) => {
  await open(page, '/create')
  await page.getByRole('button', { name: 'Integration' }).click()
  await expect(page.getByRole('textbox', { name: 'Message BOKO' })).toHaveValue(/`avataxAPI` \(effect\)/)
})
