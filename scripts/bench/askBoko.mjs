/** Sends a question from the home, whose measurement answers it through `window.tell`. */
export async function askBoko(page) {
  const field = page.getByRole('textbox', { name: 'Message BOKO' })
  const send = page.getByRole('button', { name: 'Send', exact: true })
  await field.fill('Go on')
  // Where the last answer has just ended, Send takes no press for a moment.
  while (await field.inputValue()) {
    await send.click({ timeout: 1000 }).catch(() => undefined)
    await page.waitForTimeout(100)
  }
  await page.waitForFunction(() => window.tell)
}
