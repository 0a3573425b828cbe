import { expect, open, test } from './journey'

test('a todo written without a network outlasts a reload, and is sent on the next return', async ({
  page,
  hub,
}) => {
  const down = [await hub.cut({ path: '/api/todo' }), await hub.cut({ path: '/api/board/cards' })]
  // Matches two notices, the count kept on this device and the line about the network, so 2 means
  // both show and 0 means both are gone.
  const waiting = page.getByText(/^on this device: 1$|^No network: the list/)
  await open(page, '/todo?compose=1')
  await expect(page.getByRole('textbox')).toBeFocused()
  await page.keyboard.type('Milk')
  await page.getByRole('button', { name: 'Add', exact: true }).click()
  await expect(waiting).toHaveCount(2)
  await expect(page.getByText('Added to Todo')).toBeVisible()

  await page.reload()
  await expect(page.getByRole('checkbox', { name: 'Complete: Milk' })).toBeVisible()
  await expect(waiting).toHaveCount(2)
  for (const rule of down) await rule.release()
  // Plays the return to the page. The cuts are released first, or the sending that this sets off
  // would fail again.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect(waiting).toHaveCount(0)
  expect(await hub.todoTitles()).toContain('Milk')
})

/** Runs in the page: whether its databases hold the text. */
async function isInDatabase(text: string): Promise<boolean> {
  // Declared inside because `page.evaluate` sends only the function's source to the page, where
  // nothing from this module exists.
  const done = <T>(request: IDBRequest<T>) =>
    new Promise<T>((resolve, reject) => {
      request.onsuccess = () => resolve(request.result)
      request.onerror = () => reject(request.error)
    })
  for (const { name } of await indexedDB.databases()) {
    const database = await done(indexedDB.open(name!))
    try {
      for (const store of database.objectStoreNames) {
        const values = await done(database.transaction(store).objectStore(store).getAll())
        if (JSON.stringify(values).includes(text)) return true
      }
    } finally {
      // Also runs on the early return. A connection left open could block the app from upgrading
      // or deleting the database.
      database.close()
    }
  }
  return false
}

test('a long list to which two tabs add at the same time keeps what both have added', async ({
  page,
  context,
  hub,
}) => {
  const other = await context.newPage()
  for (const tab of [page, other]) await open(tab, '/todo?compose=1')
  await hub.cut({ path: '/api/**' })
  const add = async (tab: typeof page, text: string) => {
    await tab.getByRole('textbox').fill(text)
    await tab.getByRole('button', { name: 'Add', exact: true }).click()
    // The emptied field shows that the text was taken, so the next `fill` cannot overwrite it.
    await expect(tab.getByRole('textbox')).toHaveValue('')
  }
  // Five characters 30,000 times make 150,000, so the list is long before the tabs compete.
  await add(page, 'Long '.repeat(30_000))
  const added = { milk: page, bread: other, jam: page, tea: other, salt: page, rice: other }
  // The tabs run side by side, each in its own order: milk, jam, salt in one and bread, tea, rice
  // in the other.
  await Promise.all(
    [page, other].map(async (tab) => {
      for (const [text, by] of Object.entries(added)) if (by === tab) await add(tab, text)
    }),
  )
  // A long list is written in the background, and a page that is closed before loses what it had not written.
  for (const text of Object.keys(added)) await expect.poll(() => page.evaluate(isInDatabase, text)).toBe(true)
  await page.reload()
  for (const text of Object.keys(added)) {
    await expect(page.getByRole('checkbox', { name: `Complete: ${text}` })).toBeVisible()
  }
})
