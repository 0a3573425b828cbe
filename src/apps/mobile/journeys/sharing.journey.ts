/*
 * Follows one shared shell from its link to its revocation, with the page playing the owner and a
 * bare request playing the guest. The guest has to come before the approval, and the approval
 * before the revoke, whose success is read from the driving notice going away.
 */
import { expect, open, test } from './journey'

test('a shell is shared, its guest is let drive, and a failed revoke is told', async ({ page, hub }) => {
  // A question repeats the name of the button that opened it; the last match is the one in the
  // question.
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  await open(page, '/runs')
  await press('New shell')
  await expect(page.getByRole('textbox', { name: 'Type a line…' })).toBeVisible()
  await expect(page.getByText('Connecting…')).toBeHidden()
  await press('Back')

  await press('Share this shell')
  await press('Can drive with my approval')
  await press('Create link')
  await page.request.post(await page.getByText(/\/guest\//).innerText())
  await press('Done')
  await expect(page.getByText('Share · 1')).toBeVisible()
  await press('Approve')
  await expect(page.getByText(/driving now/)).toBeVisible()

  const revoke = async () => {
    await press('Revoke')
    await expect(page.getByText(/^Revoke this link\?/)).toBeVisible()
    await press('Revoke')
  }
  // Fails one DELETE and then steps aside, so the second revoke goes through without a release.
  await hub.refuse({ method: 'DELETE', path: '/api/session-shares/*' }, { status: 500 }, { times: 1 })
  await revoke()
  await expect(page.getByText(/^Could not revoke the link/)).toBeVisible()
  await revoke()
  await expect(page.getByText(/driving now/)).toBeHidden()
})
