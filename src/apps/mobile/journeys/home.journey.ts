import { expect, open, test } from './journey'

const CHAT = { method: 'POST', path: '/api/assistant/chat' }

test('a link fills the composer; the long answer is followed, left, found again and kept', async ({
  page,
  hub,
}) => {
  const thread = page.getByTestId('chat-thread')
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await hub.refuse({ method: 'GET', path: '/api/nodes' }, { status: 200, body: { devices: [] } })
  const lines = Array.from({ length: 60 }, (_, n) => ({ type: 'text', delta: `Line ${n}.\n\n` }))
  await hub.nextReply({ events: lines, pauseMs: 5 })

  await open(page, '/?q=Plan%20it')
  await expect(page.getByRole('textbox', { name: 'Message BOKO' })).toHaveValue('Plan it')
  await expect(page).not.toHaveURL(/Plan/)
  expect(await hub.requests(CHAT)).toEqual([])

  await button('Send').click()
  await expect(button('＋ save to my knowledge')).toBeInViewport()
  await thread.getByText('Line 55.').hover()
  await expect(async () => {
    await page.mouse.wheel(0, -400)
    await expect(button('Latest messages ↓')).toBeVisible({ timeout: 500 })
  }).toPass()
  await button('Latest messages ↓').click()
  await expect(thread.getByText('Line 59.')).toBeInViewport()

  await page.reload()
  await expect(thread.getByText('Line 59.')).toBeInViewport()
  await button('New chat').click()
  await expect(page.getByText('Ask me anything, or hold the cube to talk.')).toBeVisible()
  await button('Projects and chats').click()
  await page.getByRole('button', { name: /^Plan it/ }).click()
  await expect(thread.getByText('Line 59.')).toBeInViewport()
})
