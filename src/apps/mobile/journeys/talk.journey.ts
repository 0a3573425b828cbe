/*
 * Tests conversations: a group of two signed-in people, a search that opens the middle of a long
 * history, and older messages loading above the reader. beforeEach signs the phone in to the
 * workspace; the other person gets a browser context of her own. The scrolling tests poll a
 * function that scrolls a little at each try, because older pages arrive while one is moving up.
 */
import type { Page } from '@playwright/test'
import { expect, open, test } from './journey'

const workspace = 'Northlight Studio'
/**
 * Playwright ignores exact when the name is a pattern, so one helper serves both kinds.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
const bubble = (page: Page, text: string) => page.getByTestId(/talk-(bubble|found)/).filter({ hasText: text })

test.beforeEach(async ({ hub, context }) => context.addCookies(await hub.signIn({ workspace })))

test('two people begin a group, mention one another and react', async ({ page, hub, browser, baseURL }) => {
  const [, mira] = await hub.people()
  // Cookies belong to the context; a second page in the first one would be the same person.
  const hers = await browser.newContext({ baseURL })
  await hers.addCookies(await hub.signIn({ workspace, email: mira!.email }))
  const other = await hers.newPage()
  await Promise.all([open(page, '/talk'), open(other, '/talk')])

  await button(page, 'New').click()
  await button(page, 'Mira Lindqvist').click()
  await button(page, 'Hana Ikeda').click()
  await page.getByRole('textbox', { name: 'Group name' }).fill(' Dailies ')
  await button(page, 'Create group').click()
  await expect(page.getByText('3 people')).toBeVisible()
  const field = page.getByRole('textbox', { name: 'Write a message' })
  await field.fill('At four, @mi')
  await button(page, '@Mira Lindqvist').click()
  await button(page, 'Send').click()
  await expect(bubble(page, 'At four, @Mira Lindqvist')).toBeVisible()
  await expect(field).toHaveValue('')

  await button(other, /# Dailies.*1 mention you/).click()
  // Held for half a second, the press counts as a long one and offers the reactions.
  await bubble(other, 'At four').click({ delay: 500 })
  await button(other, 'Got it').click()
  await expect(button(page, 'Got it · 1')).toBeVisible()
  await hers.close()

  await button(page, 'Back').click()
  await expect(page).toHaveURL('/talk')
})

test('a search leads to an old message, and older ones come in above what is being read', async ({
  page,
  hub,
}) => {
  await hub.lengthen('Northlight film', 300)
  await open(page, '/talk')
  await button(page, 'Find').click()
  const search = page.getByRole('textbox', { name: 'Search messages' })
  await search.fill('take 150')
  await button(page, /Take 150/).click()
  await expect(page.getByText('An older part of this conversation')).toBeVisible()
  await expect(bubble(page, 'Take 150')).toBeInViewport()

  const feed = page.getByTestId('talk-feed')
  // Scrolls up by 200 and returns the text of the feed, so that each poll both moves and looks.
  const step = async () => {
    await feed.evaluate((list) => {
      list.scrollTop -= 200
    })
    return feed.evaluate((list) => list.textContent)
  }
  // The window begins with take 101: the one before it comes with the next page.
  await expect.poll(step, { intervals: [100], timeout: 30_000 }).toContain('Take 100 ')
  // Still in view after take 100 came in above: the new page did not push away what was being
  // read.
  await expect(bubble(page, 'Take 103 ')).toBeInViewport()

  await button(page, 'To the latest').click()
  await expect(bubble(page, 'The dusk one is lovely')).toBeInViewport()
  await button(page, 'Back').click()
  // Back returns to the search with its field, and a second find must open its own part of the
  // history after the latest has been shown.
  await search.fill('take 270')
  await button(page, /Take 270/).click()
  await expect(bubble(page, 'Take 270')).toBeInViewport()
})

test('an older page moves nothing, also for one who waits for it at the very top', async ({ page, hub }) => {
  const asked: (() => void)[] = []
  await page.routeWebSocket(/talk\/connect/, (app) => {
    // Frames from the server pass to the app untouched, as only the app's side gets a handler.
    const server = app.connectToServer()
    app.onMessage((frame) => {
      // Requests for older messages are kept as functions that send them later, so the test
      // decides when the page may come. The other frames go on at once.
      if (String(frame).includes('"before"')) asked.push(() => server.send(frame))
      else server.send(frame)
    })
  })
  await hub.lengthen('Northlight film', 300)
  await open(page, '/talk')
  await button(page, /Northlight film/).click()
  const feed = page.getByTestId('talk-feed')
  const toTop = async () => {
    await feed.evaluate((list) => {
      list.scrollTop -= 600
    })
    // True once an older page has been asked for and the list stands at exactly 0. Browsers do not
    // hold the content in place by themselves at that offset, so the app has to.
    return asked.length > 0 && (await feed.evaluate((list) => list.scrollTop)) === 0
  }
  await expect.poll(toTop, { intervals: [100], timeout: 30_000 }).toBe(true)
  const placeOfRead = async () => (await bubble(page, 'Take 257 ').boundingBox())!.y
  const before = await placeOfRead()
  asked[0]!()
  // Take 254 belongs to the older page, so the place is measured again only when that page is in
  // the list.
  await expect(bubble(page, 'Take 254 ')).toBeAttached()
  // A precision of -0.5 allows a difference below 10^0.5 / 2, about 1.6 pixels, which leaves room
  // for rounding but not for a moved line.
  expect(await placeOfRead()).toBeCloseTo(before, -0.5)
})
