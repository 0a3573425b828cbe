import { expect, open, test } from './journey'

// The browser's own made-up microphone, which beeps.
test.use({
  launchOptions: {
    executablePath: process.env.CHROMIUM_PATH || undefined,
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
})

test('a spoken turn is recorded, answered aloud and kept in the journal', async ({ page, hub }) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await hub.nextHeard('Is anybody there?')
  await open(page, '/converse')
  await button('Start talking').click()
  // Sound has reached the recorder once the meter moves.
  await page.waitForFunction(() => document.querySelector('[data-testid=level]')?.clientWidth)
  await page.waitForTimeout(300)
  await button('Done').click()
  await expect(page.getByText('Is anybody there?')).toBeVisible()
  await expect(page.getByText('on the phone 0 · in the cloud 1 · canned 0')).toBeVisible()
  await button('Stop').click()
  const [heartbeat] = await hub.waitForRequests({ method: 'PUT', path: '/api/profile/voice' }, 1)
  expect(JSON.parse(heartbeat!.body).speaking).toMatchObject({ kind: 'phone', voice: 'Cloud voice' })

  await page.reload()
  await button('Journal').click()
  await expect(page.getByText('Is anybody there?')).toBeVisible()
})
