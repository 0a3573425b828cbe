/*
 * Two journeys through the chat, both fed by a scripted answer that the hub streams line by line.
 * The first follows one long answer through scrolling, a reload and the list of chats; the second
 * checks where keyboard focus goes while an answer is still running. In both, the empty list of
 * machines and the scripted reply are set before the page opens, so they are in place when the
 * question is sent.
 */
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
  // The link only fills the field: nothing may reach the chat service until Send is pressed.
  expect(await hub.requests(CHAT)).toEqual([])

  await button('Send').click()
  await expect(button('＋ save to my knowledge')).toBeInViewport()
  // The wheel acts on whatever lies under the mouse, so the pointer is first brought over the
  // thread.
  await thread.getByText('Line 55.').hover()
  // Scroll and check are repeated together: each round goes another 400 pixels up and gives the
  // button half a second to show.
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

test('a space after "Send" leaves the answer alone, and one Tab leads to "Stop"', async ({ page, hub }) => {
  await hub.refuse({ method: 'GET', path: '/api/nodes' }, { status: 200, body: { devices: [] } })
  // 40 lines with 600 ms between them take about 24 seconds, which leaves the answer running while
  // the keys are pressed.
  const lines = Array.from({ length: 40 }, (_, n) => ({ type: 'text', delta: `Line ${n}.\n\n` }))
  // "Stop" takes no presses before the first line is there: the second one of a double click would be for "Send".
  await hub.nextReply({ events: lines, pauseMs: 600 })
  await open(page, '/?q=Plan%20it')
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  await expect(page.getByText('Line 0.')).toBeVisible()
  await page.keyboard.press('Space')
  await expect(page.getByText('Line 2.')).toBeVisible()

  const stop = page.getByRole('button', { name: 'Stop response' })
  await page.keyboard.press('Tab')
  await expect(stop).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(stop).toBeHidden()
})
