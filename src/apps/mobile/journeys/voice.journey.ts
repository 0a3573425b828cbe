/*
 * Tests speaking with the app in a browser with a fake microphone. The first test records a turn
 * on the talk page and follows it to the journal; the second asks from the overlay and checks when
 * the reading aloud stops. The hub's record of requests shows what the page really sent.
 */
import { expect, open, test, touch } from './journey'

// The browser's own made-up microphone, which beeps.
test.use({
  launchOptions: {
    executablePath: process.env.CHROMIUM_PATH || undefined,
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
  hasTouch: true,
})

test('a spoken turn is recorded, answered aloud and kept in the journal', async ({ page, hub }) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  // Set before the recording starts: the microphone only beeps, so the words expected below have
  // to come from here.
  await hub.nextHeard('Is anybody there?')
  await open(page, '/converse')
  await button('Start talking').click()
  // Sound has reached the recorder once the meter moves.
  await page.waitForFunction(() => document.querySelector('[data-testid=level]')?.clientWidth)
  // Lets some more sound in after the meter's first movement, so that the recording is not almost
  // empty.
  await page.waitForTimeout(300)
  await button('Done').click()
  await expect(page.getByText('Is anybody there?')).toBeVisible()
  await expect(page.getByText('on the phone 0 · in the cloud 1 · canned 0')).toBeVisible()
  await button('Stop').click()
  const [heartbeat] = await hub.waitForRequests({ method: 'PUT', path: '/api/profile/voice' }, 1)
  expect(JSON.parse(heartbeat!.body).speaking).toMatchObject({ kind: 'phone', voice: 'Cloud voice' })

  // Drops what the page held in memory, so the journal has to show a turn that was stored.
  await page.reload()
  await button('Journal').click()
  await expect(page.getByText('Is anybody there?')).toBeVisible()
})

test('what is said in the overlay ends on home, sent once and read aloud', async ({ page, hub }) => {
  // A browser without a screen has no voice: this one starts to read and never ends.
  await page.addInitScript(() => {
    // The event comes after `speak` has returned, as in a real browser. No `end` follows, so the
    // pill stays until something stops the reading.
    speechSynthesis.speak = (utterance) => void setTimeout(() => utterance.dispatchEvent(new Event('start')))
  })
  await open(page, '/machines')
  await expect(page.getByText('atelier-mini').first()).toBeVisible()
  await touch(page.getByLabel('Corvane', { exact: true }).last(), { ms: 1500 })
  await expect(page.getByText('Microphone on')).toBeVisible()
  await page.getByRole('button', { name: 'why is the run red?' }).click()

  const pill = page.getByRole('button', { name: 'BOKO speaks on this phone · System voice. Stop' })
  await pill.click()
  await expect(pill).toBeHidden()
  await expect(page.getByText('try saying')).toBeHidden()
  // The question passes from the overlay to home, and a second request here would mean that both
  // had sent it.
  expect(await hub.requests({ path: '/api/assistant/chat' })).toHaveLength(1)

  // Another answer is read until a microphone opens.
  await touch(page.getByLabel('Corvane', { exact: true }).last(), { ms: 1500 })
  await page.getByRole('button', { name: 'why is the run red?' }).click()
  await expect(pill).toBeVisible()
  // The pill is not pressed this time, and the speech never ends by itself, so only the opening
  // microphone can make it go.
  await page.getByRole('button', { name: 'Say it' }).click()
  await expect(page.getByRole('button', { name: 'Done' })).toBeVisible()
  await expect(pill).toBeHidden()
})
