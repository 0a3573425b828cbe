/*
 * Rings the signed-in person from the hub and checks the ways into the call's room, which opens as
 * a separate tab while the app's page keeps showing the call. The sign-in cookies must be set
 * before the page opens, since Mira belongs to that workspace.
 */
import { expect, open, test } from './journey'

test('a ring is answered over any screen, and the call goes on in its room', async ({
  page,
  context,
  hub,
}) => {
  await context.addCookies(await hub.signIn({ workspace: 'Northlight Studio' }))
  await open(page, '/profile')
  await hub.ring('Mira')
  await expect(page.getByText('Mira Lindqvist').filter({ visible: true })).toBeVisible()

  // The wait begins before the click, as a tab that opened sooner would be missed.
  const opened = context.waitForEvent('page')
  await page.getByRole('button', { name: 'Accept' }).click()
  const room = await opened
  await expect(room).toHaveURL(/\/m\/\w{12}\?n=journey-/)
  await room.close()

  // Closing the room's tab does not end the call for the app; Leave does.
  await expect(page.getByText('2 people')).toBeVisible()
  await page.getByRole('button', { name: 'Leave' }).click()
  await expect(page.getByText('In a room')).toBeHidden()
})

test('the home feed answers a ring, and leads back into the call', async ({ page, context, hub }) => {
  await context.addCookies(await hub.signIn({ workspace: 'Northlight Studio' }))
  await open(page, '/')
  await hub.ring('Mira')

  // The first pass answers the ring, the second returns to the call after its tab was closed.
  for (const name of [/is calling\. Answer$/, /\. Return$/]) {
    const opened = context.waitForEvent('page')
    await page.getByRole('button', { name }).click()
    const room = await opened
    await expect(room).toHaveURL(/\/m\/\w{12}\?n=journey-/)
    await room.close()
  }
})

test('a browser that blocks the tab of a call leaves a way into the room', async ({ page, context, hub }) => {
  await context.addCookies(await hub.signIn({ workspace: 'Northlight Studio' }))
  await open(page, '/profile')
  // Blocks one tab only: the stub returns null, as a popup blocker does, and puts the real `open`
  // back, so that the Open button works later.
  await page.evaluate(() => {
    const { open } = window
    window.open = () => {
      window.open = open
      return null
    }
  })
  await hub.ring('Mira')
  await page.getByRole('button', { name: 'Accept' }).click()
  await expect(page.getByText('Could not open the room, tap Open')).toBeVisible()
  const opened = context.waitForEvent('page')
  await page.getByRole('button', { name: 'Open', exact: true }).click()
  await expect(await opened).toHaveURL(/\/m\/\w{12}/)
  await expect(page.getByText('2 people')).toBeVisible()
})
