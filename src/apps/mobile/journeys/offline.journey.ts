import type { Page } from '@playwright/test'
import type { HubControl } from '../../hub/src/controlClient'
import { expect, open, test } from './journey'

/** Everything that the first person writes has this word in it. */
const MARK = 'quince'
const JAM = 'What should half a portion of jam cost?'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const composer = (page: Page) => page.getByRole('textbox', { name: 'Message BOKO' })
/** The chat's button is the first: the strip about the account terms below it has one of the same name. */
const askAgain = (page: Page) => button(page, 'Try again').first()

/** Goes there without a reload, so that whatever the app holds in memory comes along. */
async function go(page: Page, path: string): Promise<void> {
  // `pushState` changes the address without firing `popstate`, so the event is sent by hand to
  // tell the app that it has moved.
  await page.evaluate((to) => {
    history.pushState(null, '', to)
    dispatchEvent(new PopStateEvent('popstate'))
  }, path)
}

async function signOut(page: Page): Promise<void> {
  await go(page, '/profile')
  await button(page, 'Sign out').click()
  await expect(page).toHaveURL('/sign-in')
}

/**
 * Expects the sign-in screen to be open already. The inbox message is awaited before the hub is
 * asked for the code, since there is none to read until the email has been handled. The composer
 * marks the end: signing in leads to the chat.
 */
async function signIn(page: Page, hub: HubControl, email: string): Promise<void> {
  await page.getByLabel('Your email').fill(email)
  await page.getByLabel('Your email').press('Enter')
  await expect(page.getByText(`Check your inbox · ${email}`)).toBeVisible()
  await page.getByLabel('Email code').fill((await hub.lastCode(email))!)
  await page.getByLabel('Email code').press('Enter')
  await expect(composer(page)).toBeVisible()
}

test('what is done offline waits for its person, is hidden from the next, and arrives once', async ({
  page,
  hub,
}) => {
  test.slow()
  const arrived = async () =>
    (await hub.requests({ path: '/api/**' }))
      .filter(({ body, status }) => status !== 0 && body.includes(MARK))
      .map(({ path }) => path.replace(/^\/api\/ask\/.*\//, '/api/ask/*/'))
      .sort()
  await hub.refuse({ method: 'GET', path: '/api/nodes' }, { status: 200, body: { devices: [] } })
  await open(page, '/zavivedod')
  const ask = page.getByRole('group', { name: JAM })
  await ask.getByRole('textbox').fill(`${MARK} price`)
  // Cut only now, because the question has to be loaded before it can be answered offline.
  const offline = await hub.cut({ path: '/api/**' })

  await test.step('without a network', async () => {
    await ask.getByRole('button', { name: 'Send' }).click()
    await expect(page.getByText('Saved, it goes out when online')).toBeVisible()

    await go(page, '/todo?compose=1')
    await page.getByRole('textbox').fill(`Buy ${MARK}`)
    await button(page, 'Add').click()
    await expect(page.getByText('Added to Todo')).toBeVisible()

    await go(page, '/capture')
    await page.getByLabel('Link or text from Share').fill(`https://${MARK}.example/jam`)
    await button(page, 'Save').click()
    await expect(page.getByText('It will reach Library once there is a network.')).toBeVisible()

    await go(page, '/note')
    await page.getByLabel('Note text').fill(`A ${MARK} recipe`)
    await expect(page.getByText('Draft saved on this device')).toBeVisible()

    await go(page, '/')
    await composer(page).fill(`Is ${MARK} sour?`)
    await button(page, 'Send').click()
    await expect(askAgain(page)).toBeVisible()

    // The reload empties the memory, so the question can only come back from what the device has
    // stored.
    await page.reload()
    await expect(page.getByText(`Is ${MARK} sour?`).last()).toBeVisible()
    // Signing out happens while the network is still cut, so the waiting work cannot leave before
    // the next person signs in.
    await signOut(page)
  })
  await offline.release()

  await test.step('somebody else', async () => {
    const [, teammate] = await hub.people()
    await signIn(page, hub, teammate!.email)
    // Each path is paired with something that shows its screen is ready. Without that wait, a page
    // still empty would pass the check for `MARK`.
    for (const [path, ready] of [
      ['/', page.getByText('Ask me anything, or hold the cube to talk.')],
      ['/zavivedod', page.getByText('Queue clear, all verdicts in.')],
      ['/todo', page.getByRole('checkbox').first()],
      ['/library', page.getByRole('button', { name: /^https:/ }).first()],
      ['/note', page.getByLabel('Note text').and(page.locator(':read-write'))],
    ] as const) {
      await go(page, path)
      await expect(ready).toBeVisible()
      expect(await page.content()).not.toContain(MARK)
    }
    // Checked apart from the loop, because text typed into a field need not appear in the markup
    // that `page.content()` returns.
    await expect(page.getByLabel('Note text')).toHaveValue('')
    await signOut(page)
    // The network has been back for this whole step, yet nothing may have gone out under the wrong
    // person.
    expect(await arrived()).toEqual([])
  })

  await test.step('the first person again', async () => {
    // The answer, the card and the link go out by themselves after sign-in. They are written in
    // sorted order, because `arrived` returns them so.
    const queued = ['/api/ask/*/answer', '/api/board/cards', '/api/saved-links']
    await signIn(page, hub, hub.account)
    await expect.poll(arrived).toEqual(queued)

    // A question and a draft go out only when the person says so.
    await hub.nextReply({ events: [{ type: 'text', delta: 'Quite sour.' }] })
    await askAgain(page).click()
    await expect(page.getByTestId('chat-thread').getByText('Quite sour.')).toBeVisible()
    await go(page, '/note')
    await expect(page.getByLabel('Note text')).toHaveValue(`A ${MARK} recipe`)
    await button(page, 'Save the note').click()
    await expect(page).toHaveURL('/library')

    await open(page, '/todo')
    await expect(page.getByRole('checkbox', { name: `Complete: Buy ${MARK}` })).toBeVisible()
    // Gives a late second delivery time to show before the final count of exactly five requests.
    await page.waitForLoadState('networkidle')
    expect(await arrived()).toEqual([...queued, '/api/assistant/chat', '/api/notes'].sort())
  })
})

test('what two tabs do offline is kept by both, and arrives once', async ({ page, context, hub }) => {
  test.slow()
  // A second page of the same context shares cookies and storage with the first, as two tabs of
  // one browser do.
  const other = await context.newPage()
  for (const tab of [page, other]) {
    await open(tab, '/zavivedod')
    await expect(tab.getByRole('group', { name: JAM })).toBeVisible()
    await go(tab, '/todo?compose=1')
  }
  const offline = await hub.cut({ path: '/api/**' })
  const add = async (tab: Page, title: string) => {
    await tab.bringToFront()
    await tab.getByRole('textbox').fill(title)
    await button(tab, 'Add').click()
    await expect(tab.getByRole('checkbox', { name: `Complete: ${title}` })).toBeVisible()
  }
  await add(page, `${MARK} one`)
  await add(other, `${MARK} two`)
  await add(page, `${MARK} three`)
  // Two of the three were added in this tab and one in the other, so the count shows that both
  // work on one queue.
  await expect(page.getByText('on this device: 3')).toBeVisible()

  await go(page, '/zavivedod')
  const ask = page.getByRole('group', { name: JAM })
  await ask.getByRole('textbox').fill(`${MARK} price`)
  await ask.getByRole('button', { name: 'Send' }).click()
  await expect(page.getByText('Saved, it goes out when online')).toBeVisible()
  await go(other, '/zavivedod')

  // Both come back, and the answer is slow: the other tab learns of the verdict while it is on its way.
  const answers = { path: '/api/ask/*/answer' }
  // Tries recorded before the release are counted first, so that the wait below is for a new one:
  // after two old tries it waits for the third. The hold has to be in place before the network
  // returns, or the answer could pass unheld.
  const tries = (await hub.requests(answers)).length
  const slow = await hub.hold(answers)
  await offline.release()
  await hub.waitForRequests(answers, tries + 1)
  await expect(other.getByRole('group', { name: JAM }).getByRole('textbox')).toHaveCount(0, {
    timeout: 30_000,
  })
  await slow.release()

  await go(other, '/todo')
  await expect(other.getByText('on this device')).toHaveCount(0)
  expect(await hub.todoTitles()).toEqual(
    expect.arrayContaining([`${MARK} one`, `${MARK} two`, `${MARK} three`]),
  )
  // A browser may tell of changed storage a moment after it gives the lock: a second try is then refused, and harmless.
  const taken = (await hub.requests(answers)).filter(({ status }) => status && status < 400)
  // Only a status from 1 to 399 counts as taken. A try that was cut has 0 and a refused one 400 or
  // more, so neither adds to the number.
  expect(taken).toHaveLength(1)
})

test('a camera that does not load without a network is only said, and the note goes on', async ({
  page,
  context,
}) => {
  await open(page, '/note?mode=video')
  const record = page.getByRole('button', { name: 'Record video' })
  await expect(record).toBeEnabled()
  // Unlike `hub.cut`, this takes the whole browser context off the network, so code that the
  // camera still has to load fails too.
  await context.setOffline(true)
  await record.click()
  await expect(page.getByText('Could not add the original.')).toBeVisible()
  await context.setOffline(false)
  // The same page tries again without a reload, so one failed load must not block the camera for
  // good.
  await record.click()
  await expect(page.getByRole('dialog', { name: 'Camera' })).toBeVisible()
})
