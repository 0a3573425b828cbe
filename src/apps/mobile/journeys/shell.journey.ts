/*
 * Checks the frame around the screens: the dock, the search for places, links, and where the
 * keyboard's focus goes. The tests in the loop run once per language, with the words taken from
 * PEOPLE, while the later ones run in English. Where an answer must be late, refused or replaced,
 * the hub is told so before the step that depends on it. The keyboard tests build on one rule:
 * after a change the focus rests on a heading, a question or a group, where Space and Enter press
 * nothing.
 */
import { expect, open, test, touch } from './journey'

/**
 * The words the app must show per language, with device handed to test.use. The order of slots
 * matters, as tests pick them by index: 1 is the machines, 3 the search for places. The word in
 * find differs from the title in found, so a match proves that the search knows more than titles.
 */
const PEOPLE = [
  {
    who: 'in English',
    device: {},
    say: {
      opening: 'Opening your space…',
      email: 'Your email',
      slots: ['Chat', 'Machines', 'BokoNet', 'Other'],
      desktop: 'Desktop',
      whereTo: 'Where to?',
      search: 'Search surfaces…',
      find: 'kanban',
      found: 'Board',
      nothing: 'Nothing matches that.',
      lost: 'Nothing here',
      home: 'Go home',
    },
  },
  {
    who: 'in Russian',
    device: { locale: 'ru-RU' },
    say: {
      opening: 'Открываю твоё пространство…',
      email: 'Твоя почта',
      slots: ['Чат', 'Машины', 'BokoNet', 'Ещё'],
      desktop: 'Десктоп',
      whereTo: 'Куда?',
      search: 'Найти раздел…',
      find: 'канбан',
      found: 'Доска',
      nothing: 'Ничего не нашлось.',
      lost: 'Здесь ничего нет',
      home: 'На главную',
    },
  },
]

const SESSION = { path: '/api/auth/get-session' }

for (const { who, device, say } of PEOPLE) {
  test.describe(who, () => {
    test.use(device)

    test.describe('signed out', () => {
      test.use({ signedIn: false })

      test('the app shows its mark until it knows that nobody is signed in', async ({ page, hub }) => {
        // Held before the app opens; otherwise the answer could arrive before the opening words
        // have been seen.
        const answer = await hub.hold(SESSION)
        await open(page, '/')
        await expect(page.getByText(say.opening)).toBeVisible()
        await answer.release()
        await expect(page).toHaveURL('/sign-in')
        await expect(page.getByLabel(say.email)).toBeVisible()
        // The dock must not appear for someone who is not signed in.
        await expect(page.getByText(say.slots[1]!, { exact: true })).toHaveCount(0)
      })
    })

    test('a place is found by its words, and back leads to the screen beneath', async ({ page }) => {
      await open(page, '/machines')
      await page.getByRole('button', { name: say.slots[3] }).click()
      await expect(page.getByRole('heading', { name: say.whereTo })).toBeVisible()
      const search = page.getByPlaceholder(say.search)
      await search.fill('qqqq')
      await expect(page.getByText(say.nothing)).toBeVisible()
      await search.fill(say.find)
      await page.getByRole('button', { name: say.found }).click()
      await expect(page).toHaveURL('/board')
      // The search was open between the two screens, yet one step back passes it over: /board
      // leads to /machines and the question is gone.
      await page.goBack()
      await expect(page).toHaveURL('/machines')
      await expect(page.getByText(say.whereTo)).toHaveCount(0)
    })

    test('an old link says so and leads home', async ({ page }) => {
      await open(page, '/nope')
      await expect(page.getByText(say.lost)).toBeVisible()
      await page.getByRole('button', { name: say.home }).click()
      await expect(page).toHaveURL('/')
    })

    test('the dock counts what waits, and stands at the side of a tablet', async ({ page, hub, context }) => {
      await context.addCookies(await hub.signIn({ workspace: 'Northlight Studio' }))
      const [, friend] = await hub.people()
      // Ten messages are one more than the badge spells out, so it reads 9+ below.
      for (let count = 0; count < 10; count++) await hub.say(friend!.email, hub.account, `${count}`)
      await open(page, '/')
      // Matched by how the name begins, because a count may follow the word, as in the slot that
      // shows 9+.
      const [chat, machines, talk, other] = say.slots.map((name) =>
        page.getByRole('button', { name: new RegExp(`^${name}`) }),
      )
      for (const slot of [chat!, machines!, talk!, other!]) await expect(slot).toBeInViewport()
      await expect(page.getByRole('button', { name: 'Corvane' })).toBeInViewport()
      await expect(talk!).toContainText('9+')
      await expect(other!).toContainText(/^\d/)
      await expect(page.getByRole('button', { name: say.desktop })).toHaveCount(0)

      await page.setViewportSize({ width: 1180, height: 820 })
      await expect(page.getByRole('button', { name: say.desktop })).toBeInViewport()
      const beside = await machines!.boundingBox()
      // On a screen 1180 wide, a right edge below 100 means that the slot stands in a narrow strip
      // at the left and no longer in a row across.
      expect(beside!.x + beside!.width).toBeLessThan(100)
    })
  })
}

test('the space bar presses whatever has the focus', async ({ page }) => {
  await open(page, '/todo')
  const filter = page.getByRole('radio').last()
  // Makes sure that the check after the key press is a change and not the state the screen began
  // with.
  await expect(filter).not.toBeChecked()
  await filter.press('Space')
  await expect(filter).toBeChecked()
})

test('the keyboard’s focus goes where the person goes, and the page has the name of the screen', async ({
  page,
}) => {
  await open(page, '/machines')
  await page.getByRole('button', { name: 'Other' }).press('Enter')
  await expect(page.getByRole('heading', { name: 'Where to?' })).toBeFocused()
  await page.getByRole('button', { name: 'Devices' }).press('Enter')
  await expect(page.getByRole('heading', { name: 'Devices' })).toBeFocused()
  await expect(page).toHaveTitle('Devices · Corvane')

  await page.getByRole('button', { name: 'Sessions' }).press('Enter')
  // A question takes the place of the button that asks it, and gives it back.
  const everywhere = page.getByRole('button', { name: 'Sign out everywhere' })
  // Playwright's press puts the focus on the button before it sends the key, so the question has
  // to take the focus over from there.
  await everywhere.press('Enter')
  const question = page.getByRole('alert')
  await expect(question).toBeFocused()
  await page.keyboard.press('Tab')
  await expect(question.getByRole('button').first()).toBeFocused()
  // The first button of the question withdraws it; nobody is signed out here.
  await page.keyboard.press('Enter')
  await expect(question).toBeHidden()
  // The button was away while the question stood. One Tab reaches it again, so the focus kept its
  // place in the page and did not fall back to the top.
  await page.keyboard.press('Tab')
  await expect(everywhere).toBeFocused()
})

test('the focus goes on to the next request, and no key answers one that is not read', async ({
  page,
  hub,
}) => {
  for (let n = 0; n < 8; n += 1) await hub.ask({ subject: `Question ${n}`, options: ['Allow once'] })
  await open(page, '/zavivedod')
  const first = page.getByRole('group', { name: /half a portion of jam/ })
  await first.getByRole('button', { name: 'Approve' }).click()
  const next = page.getByRole('group', { name: /^Print the receipts/ })
  // The focus lands on the group and not on its Approve button, so a key meant for the last
  // request cannot answer this one.
  await expect(next).toBeFocused()

  const spaceAndBack = async () => {
    await page.keyboard.press('Space')
    // Gives the scrolling, and an answer sent by mistake, time to happen before the list is moved
    // back.
    await page.waitForTimeout(500)
    // The wheel scrolls what lies under the pointer, so the pointer has to be over the list first.
    await page.mouse.move(200, 400)
    await expect(async () => {
      // Repeated until nine tenths of the request are in view, since one turn of the wheel may
      // come while the page is still moving.
      await page.mouse.wheel(0, -5000)
      await expect(next).toBeInViewport({ ratio: 0.9, timeout: 500 })
    }).toPass()
  }
  // A space scrolls,
  await spaceAndBack()
  // also after a finger has scrolled by a button,
  await page.getByText(/^queue/).click()
  await touch(next.getByRole('button').last(), { down: -200 })
  await page.evaluate(() => document.body.append('a change of the page'))
  await spaceAndBack()
  // also one of a text whose field has been scrolled away.
  await next.getByRole('textbox').click()
  await page.mouse.wheel(0, 5000)
  await expect(next).toBeHidden()
  await page.waitForTimeout(200)
  // The sentence holds four spaces, and a button that had the focus would be pressed by them.
  await page.keyboard.type('yes but only once ', { delay: 20 })
  await page.waitForTimeout(500)
  // The one answer is the click on Approve at the start; none of the keys since then has sent
  // another.
  expect(await hub.requests({ path: '/api/ask/*/answer' })).toHaveLength(1)
})

test('no key approves again what was refused, nor what has come under the same id', async ({ page, hub }) => {
  const answer = { path: '/api/nodes/*/proxy/approvals/answer' }
  await hub.refuse(answer, { status: 500 })
  await open(page, '/zavivedod')
  const approve = page.getByRole('group', { name: /^Install/ }).getByRole('button', { name: 'Approve' })
  await approve.click()
  // Before the request is out the button is enabled anyway, so the next check would pass too early
  // without this wait.
  await hub.waitForRequests(answer)
  await expect(approve).toBeEnabled()
  // A further key press after the failure must not repeat the approval; the person has to go back
  // to the button first.
  await expect(approve).not.toBeFocused()

  // Puts the focus on Approve itself, the worst place for it to be when another request takes over
  // the id.
  await approve.press('Enter')
  await expect(approve).toBeFocused()
  const node = (await hub.machines())[0]!.id
  const other = await hub.on(node).raiseGate({ id: 'install-packages', subject: 'Erase the disk' })
  // From now on the list holds just the new request under the old id. The focus must move from the
  // button to the group, or the next Enter would approve erasing the disk. The long wait below
  // leaves time for the app to ask for the list again.
  await hub.refuse({ method: 'GET', path: '/api/nodes/*/proxy/approvals' }, { status: 200, body: [other] })
  await expect(page.getByRole('group', { name: 'Erase the disk' })).toBeFocused({ timeout: 30_000 })
})

test('links from outside land where they point', async ({ page, context, baseURL }) => {
  // The app's own web address, as a link names it; behind it answers the hub.
  const site = 'https://m.corvane.example'
  // The browser keeps these cookies for the host of baseURL and would not send them to the site's
  // address, so they are carried over by hand.
  const cookies = (await context.cookies(baseURL)).map(({ name, value }) => `${name}=${value}`).join('; ')
  await page.route(`${site}/**`, async (route) => {
    // Swaps the origin and keeps the rest: the site's /link/pair is fetched from baseURL as
    // /link/pair, while the page goes on seeing the site's address.
    const url = route.request().url().replace(site, baseURL!)
    await route.fulfill({ response: await route.fetch({ url, headers: { cookie: cookies } }) })
  })
  // Pairs of a link and the place it must end at. %2F%2Fstranger.example decodes to
  // //stranger.example, which a browser takes for another host, so it leads home; so do words that
  // are no path.
  const links = [
    ['/link/open?to=%2Fmachines', '/machines'],
    ['/link/open?to=%2F%2Fstranger.example', '/'],
    ['/link/open?to=two%20words', '/'],
    ['/link/pair', '/pair'],
    // It would open the microphone.
    ['/listen', '/'],
  ]
  for (const [link, place] of links) {
    await open(page, site + link)
    await expect(page).toHaveURL(site + place)
  }
  // Requests may still be on their way through the route when the test ends, and their failure
  // must not count against it.
  await page.unrouteAll({ behavior: 'ignoreErrors' })
})
