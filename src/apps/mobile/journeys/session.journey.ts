/*
 * Signs people in and out of the mobile app in a real browser, and checks what the screen shows,
 * what the service was asked and what stays behind. The tests act on `page` and steer the service
 * through `hub`, which gives codes and links, moves its clock, and cuts, holds or refuses chosen
 * requests until they are released. A disturbance has to be set before the action that it should
 * meet. Around each test a fixture collects secrets and afterwards looks for them in the places
 * where they must not be. Tabs of one context share cookies but not session storage, and many of
 * the later tests turn on that difference.
 */
import { randomUUID } from 'node:crypto'
import type { Browser, BrowserContext, Page } from '@playwright/test'
import { type HubControl, hubControl } from '../../hub/src/controlClient'
import { test as base, expect, isOfDataPort, open } from './journey'

const MINUTE_MS = 60_000

const test = base.extend<{
  /** What a journey types or is given. None of it may stay where others could read it. */
  secrets: string[]
}>({
  secrets: [
    async ({ page, context }, use) => {
      const secrets: string[] = []
      const logged: string[] = []
      // The listener is added before the test gets to run, so that the console is recorded from
      // the first load. It hears this page only, not further tabs.
      page.on('console', (message) => logged.push(message.text()))
      // The whole test runs inside this call. What follows sees the state that it left, so a test
      // may push its secrets as late as its last line.
      await use(secrets)
      // Looks at the addresses in the tab's history, the cookies that scripts can read, and
      // session storage. The app's own `corvane.session.` keys are left out, since a token may
      // stay there.
      const left = await page.evaluate(() => [
        navigation.entries().map(({ url }) => url),
        document.cookie,
        Object.entries(sessionStorage).filter(([key]) => !key.startsWith('corvane.session.')),
      ])
      // This adds local storage and IndexedDB for each origin. The cookies are not searched
      // themselves; they only supply further secrets below.
      const { origins, cookies } = await context.storageState({ indexedDB: true })
      const places = JSON.stringify([logged, left, origins])
      // The value of an `httpOnly` cookie is hidden from scripts, so a copy of it in any of these
      // places counts as left behind, without the test having to name it.
      for (const { httpOnly, value } of cookies) if (httpOnly) secrets.push(value)
      // A code of six digits may turn up by chance inside a longer number. With 123456 as the
      // secret, 1712345678 is no match, because digits stand on both sides of it.
      const isLeft = (secret: string) => new RegExp(`(?<!\\d)${secret}(?!\\d)`).test(places)
      expect(secrets.filter(isLeft)).toEqual([])
    },
    { auto: true },
  ],
})

// The mascot never rests, and without a graphics card drawing him takes a processor of its own.
test.use({ contextOptions: { reducedMotion: 'reduce' } })

/** Everything that the app asks of the service; its own files still come. */
const SERVICE = { path: '/api/**' }

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
/**
 * Matches the start of the name only, as the button of a machine may say more than what the
 * machine is called.
 */
const machine = (page: Page, name: string) => page.getByRole('button', { name: new RegExp(`^${name}`) })

/** Asks for a code with Enter, as the keyboard of a phone does, and gives it. */
async function askForCode(page: Page, hub: HubControl, label = 'Your email'): Promise<string> {
  await page.getByLabel(label).fill(hub.account)
  await page.getByLabel(label).press('Enter')
  // The code is read only once the page says that it was sent. Asked sooner, the hub could still
  // give none or an earlier one.
  await expect(page.getByText(`Check your inbox · ${hub.account}`)).toBeVisible()
  return (await hub.lastCode())!
}

async function enterCode(page: Page, code: string): Promise<void> {
  await page.getByLabel('Email code').fill(code)
  await page.getByLabel('Email code').press('Enter')
}

async function openMachines(page: Page): Promise<void> {
  await button(page, 'Machines').click()
}

/** Another browser, in which the account is signed in. */
async function startComputer(browser: Browser, hub: HubControl, baseURL?: string): Promise<BrowserContext> {
  // A context of its own has its own cookies, so signing in here leaves the phone's browser as it
  // was. Whoever calls this has to close it.
  const computer = await browser.newContext({ baseURL })
  await computer.addCookies(await hub.signIn())
  return computer
}

/** The last request for the list of machines: as whom, and for which workspace. */
async function lastListing(hub: HubControl) {
  // Takes the newest matching request and throws if there is none, so a test should first wait
  // until a machine is visible. `token` is undefined when the request carried no authorization
  // header.
  const { headers } = (await hub.requests({ path: '/api/nodes' })).findLast(isOfDataPort)!
  return { token: headers.authorization?.replace('Bearer ', ''), workspace: headers['x-qv-org'] }
}

test.describe('signing in', () => {
  test.use({ signedIn: false })

  test('an address with blanks, a wrong code, one that is too late, and then the right one', async ({
    page,
    hub,
    secrets,
  }) => {
    await open(page, '/machines')
    await expect(page).toHaveURL('/sign-in')
    await page.getByLabel('Your email').fill(`  ${hub.account}  `)
    await page.getByLabel('Your email').press('Enter')
    await expect(page.getByText(`Check your inbox · ${hub.account}`)).toBeVisible()

    const first = (await hub.lastCode())!
    // Nothing is clicked before typing, so this also shows that the code field takes the focus by
    // itself. The blank and the letter are dropped, and four digits are too few to continue.
    await page.keyboard.type('12 34x')
    await expect(page.getByLabel('Email code')).toHaveValue('1234')
    await expect(button(page, 'Continue')).toBeDisabled()
    // The guess has to be wrong for certain: should the real code happen to be 123456, the other
    // one is used.
    const wrong = first === '123456' ? '654321' : '123456'
    await enterCode(page, wrong)
    await expect(page.getByRole('alert')).toHaveText(/^That code is not right/)

    // What is typed now replaces the wrong code.
    await hub.advance(11 * MINUTE_MS)
    // This is the right code, but the hub's clock has moved on by eleven minutes, so it is refused
    // for its age alone.
    await page.keyboard.type(first)
    await page.keyboard.press('Enter')
    await expect(page.getByRole('alert')).toHaveText(/^That code has expired/)

    await button(page, 'Use another email').click()
    // Continue works without typing again because the address is still in its field. It asks for a
    // second code, and the old digits must be gone from the code field by then.
    await button(page, 'Continue').click()
    await expect(page.getByLabel('Email code')).toHaveValue('')
    const second = (await hub.lastCode())!
    await enterCode(page, second)
    await openMachines(page)
    await expect(machine(page, 'atelier-mini')).toBeVisible()
    secrets.push(first, second)
  })

  test('after too many tries with one code, and too many codes', async ({ page, hub }) => {
    await open(page, '/sign-in')
    const code = await askForCode(page, hub)
    const wrong = code === '123456' ? '654321' : '123456'
    for (let tries = 1; tries <= 3; tries++) {
      await enterCode(page, wrong)
      // The alert reads the same after each wrong try, so on the second round the old one would
      // satisfy the check at once. Counting the requests makes sure that this try has reached the
      // service.
      await hub.waitForRequests({ path: '/api/auth/sign-in/email-otp' }, tries)
      await expect(page.getByRole('alert')).toHaveText(/^That code is not right/)
    }
    // Three wrong tries use the code up, so now even the right one is refused.
    await enterCode(page, code)
    await expect(page.getByRole('alert')).toHaveText(/^Too many wrong tries/)

    // Counting starts at 2 because `askForCode` already caused the first request. The rounds bring
    // the total to 2, 3 and 4, and the alert is expected after the fourth.
    for (let codes = 2; codes <= 4; codes++) {
      await button(page, 'Use another email').click()
      await button(page, 'Continue').click()
      await hub.waitForRequests({ path: '/api/auth/email-otp/*' }, codes)
    }
    await expect(page.getByRole('alert')).toHaveText(/^Too many codes in a row/)
    // The limit is over after a minute on the hub's clock, so the test need not wait for it. A new
    // code also makes up for the one that was used up.
    await hub.advance(MINUTE_MS)
    await enterCode(page, await askForCode(page, hub))
    await expect(button(page, 'Machines')).toBeVisible()
  })

  test('for a team, in the workspace that the person chooses', async ({ page, hub, secrets }) => {
    await open(page, '/sign-in')
    await button(page, 'For a team').click()
    const code = await askForCode(page, hub, 'Work email')
    secrets.push(code)
    // The code itself is accepted; only the list of workspaces that follows is lost. The person
    // can then load that list again without a second code.
    const lost = await hub.cut({ path: '/api/auth/organization/list' })
    await enterCode(page, code)
    await expect(page.getByRole('alert')).toBeVisible()
    await lost.release()
    await button(page, 'Refresh workspaces').click()
    await button(page, 'Northlight Studio').click()
    await openMachines(page)
    // The machine of the team is awaited first. Otherwise the check that the personal one is
    // hidden would also pass while no list had loaded yet.
    await expect(machine(page, 'render-01')).toBeVisible()
    await expect(machine(page, 'atelier-mini')).toBeHidden()
  })

  test('with the help of a computer that is signed in', async ({ page, hub, browser, baseURL, secrets }) => {
    await open(page, '/sign-in')
    await button(page, 'Other ways to sign in').click()
    await button(page, 'From another device').click()
    await button(page, 'Get a connection code').click()
    const box = page.getByRole('button', { name: /^Copy code/ })
    // The text of the button is its label with the code attached, so taking the label away leaves
    // the code.
    const code = (await box.textContent())!.replace('Copy code', '')

    const computer = await startComputer(browser, hub, baseURL)
    const link = await computer.newPage()
    await link.goto('/link')
    await link.getByLabel('Code').fill(code)
    await link.getByLabel('Code').press('Enter')
    await expect(link.getByText('Go back to your phone')).toBeVisible()
    // The computer is closed before the phone is looked at: once the code is confirmed, the phone
    // finishes without it.
    await computer.close()

    await openMachines(page)
    await expect(machine(page, 'atelier-mini')).toBeVisible()
    // The device code is never read from the screen, so it is taken from the body of the first
    // redeem request and given to the fixture as a secret too.
    const [start] = await hub.requests({ path: '/api/auth/handoff/redeem' })
    secrets.push(code, JSON.parse(start!.body).deviceCode)
  })

  test('on a phone that lies on its side, the field keeps the focus while the page scrolls', async ({
    page,
  }) => {
    await page.setViewportSize({ width: 844, height: 390 })
    await open(page, '/sign-in')
    const field = page.getByLabel('Your email')
    await field.click()
    const before = await field.boundingBox()
    await page.mouse.wheel(0, 40)
    // Scrolling takes effect some time after the wheel event, so the test polls until the field
    // has really moved before it types.
    await expect.poll(() => field.boundingBox()).not.toEqual(before)
    await page.keyboard.type('robin@corvane.example', { delay: 10 })
    await expect(field).toHaveValue('robin@corvane.example')

    const touches = [{ identifier: 0, clientX: 400, clientY: 200 }]
    // The wheel scrolled the page without a touch and the focus stayed. A finger that moves is the
    // other case: there the field has to give up the focus.
    await field.dispatchEvent('touchmove', { touches, changedTouches: touches })
    await expect(field).not.toBeFocused()
  })

  test('by way of another provider, also where only a press may open a tab', async ({
    page,
    hub,
    context,
  }) => {
    // Imitates a browser that blocks pop-ups. `window.open` works only during a click and returns
    // null afterwards, so an app that first awaited an answer from the network would get no tab.
    await page.addInitScript(() => {
      const { open } = window
      let isPressed = false
      const press = (pressed: boolean) => {
        isPressed = pressed
        if (pressed) setTimeout(press, 0, false)
      }
      // Listening in the capture phase on the window sets the flag before the handlers of the
      // buttons run. The timer of 0 ms clears it once the click has been handled.
      addEventListener('click', () => press(true), true)
      window.open = (...args) => (isPressed ? open(...args) : null)
    })
    await open(page, '/sign-in')
    // The wait has to begin before the click, or the new tab could open unnoticed.
    const opened = context.waitForEvent('page')
    await button(page, 'Google').click()
    const provider = await opened
    await provider.getByLabel('Email').fill(hub.account)
    await provider.getByLabel('Email').press('Enter')
    await provider.getByLabel('Email code').waitFor()
    await provider.getByLabel('Email code').fill((await hub.lastCode())!)
    await provider.getByLabel('Email code').press('Enter')
    const shown = await page.getByRole('button', { name: /^Copy code/ }).textContent()
    // Without `exact` the label "Code" would also match "Email code", the field of the step
    // before.
    await provider.getByLabel('Code', { exact: true }).fill(shown!.replace('Copy code', ''))
    await provider.getByRole('button', { name: 'Connect' }).click()
    await expect(provider.getByText('You are connected')).toBeVisible()
    await openMachines(page)
    await expect(machine(page, 'atelier-mini')).toBeVisible()
  })

  test('with an API token, which requests carry with its workspace', async ({
    page,
    hub,
    browser,
    baseURL,
    secrets,
  }) => {
    const computer = await startComputer(browser, hub, baseURL)
    // The id of the workspace is fetched through a signed-in computer, because the phone has no
    // session yet that could ask for it.
    const [studio] = await (await computer.request.get('/api/auth/organization/list')).json()
    await computer.close()
    await open(page, '/sign-in')
    await button(page, 'Other ways to sign in').click()
    await button(page, 'API token').click()
    await page.getByLabel('API token').fill('crvapi_mistyped')
    await button(page, 'Continue').click()
    await expect(page.getByRole('alert')).toHaveText(/^Could not verify the API token/)

    const token = await hub.token('api')
    secrets.push(token)
    // The blanks around the token have to be removed by the app: the last check compares the
    // header with the bare token.
    await page.getByLabel('API token').fill(` ${token} `)
    await page.getByLabel('Organization ID').fill(studio.id)
    await button(page, 'Continue').click()
    await openMachines(page)
    await expect(machine(page, 'render-01')).toBeVisible()
    expect(await lastListing(hub)).toEqual({ token, workspace: studio.id })
  })

  test('with the link of a computer, which is chosen then', async ({ page, hub, secrets }) => {
    const { code, link } = await hub.pairLink()
    secrets.push(code)
    await page.goto(link)
    await expect(page.getByText(`Sign in as ${hub.account}`)).toBeVisible()
    // Looking at the link and declining must not use up its code, since the same link is pasted
    // below and has to work.
    await button(page, 'Not now').click()
    await expect(page.getByText('Nothing changed. This phone was not signed in.')).toBeVisible()

    // The person changes their mind, and connects after all.
    await page.getByLabel('Or paste the link from the QR').fill(link)
    await button(page, 'Connect').click()
    await button(page, 'Sign in').click()
    await expect(page.getByText('Done, this phone is connected')).toBeVisible()
    await expect(page).toHaveURL('/machines')
    await expect(page.getByRole('button', { name: /active/ })).toHaveCount(1)

    // Signing in did use the code up, so opening the link a second time leads to a refusal.
    await page.goto(link)
    await expect(page.getByText('This code is no longer valid.')).toBeVisible()
  })

  test('a link that gives another account than it showed asks again', async ({ page, hub }) => {
    // Only the preview is made up. Signing in still goes to the hub, which answers with the
    // account of `hub`, so the name that was shown and the one received differ.
    await page.route('**/api/auth/pair/peek', (route) =>
      route.fulfill({ json: { email: 'mira@corvane.example', from: 'atelier' } }),
    )
    const { link } = await hub.pairLink()
    await page.goto(link)
    await expect(page.getByText('Sign in as mira@corvane.example from atelier?')).toBeVisible()
    await button(page, 'Sign in').click()
    await expect(page.getByText(`Sign in as ${hub.account}`)).toBeVisible()
    // The token has been issued by now, but the person has not agreed to this account, so nothing
    // of it may be stored yet.
    expect(await page.evaluate(() => Object.values(sessionStorage))).toEqual([])
    await button(page, 'Not now').click()
    // Declining is not just a matter of the screen: the token that was already given must be ended
    // at the service, with exactly one request.
    const ended = await hub.waitForRequests({ method: 'DELETE', path: '/api/device-tokens/*' })
    expect(ended).toHaveLength(1)
  })

  test('without it, the app shows made-up machines', async ({ page, hub }) => {
    // The path is `/machine`, which opens without an account, whereas `/machines` leads to the
    // sign-in. The demo must not ask the service for a list.
    await open(page, '/machine')
    await expect(page.getByText(/^Signed out this is a demo/)).toBeVisible()
    expect(await hub.requests({ path: '/api/nodes' })).toEqual([])
  })

  test('who leaves while the service is down stays out when it is back', async ({ page, hub }) => {
    await open(page, '/sign-in')
    await button(page, 'For a team').click()
    await enterCode(page, await askForCode(page, hub, 'Work email'))
    await expect(button(page, 'Northlight Studio')).toBeVisible()
    // With the service cut, leaving cannot be confirmed there, so the cookie of the session may
    // still be good when the connection returns.
    const down = await hub.cut(SERVICE)
    await button(page, 'Use another account').click()
    await expect(page.getByLabel('Work email')).toHaveValue(hub.account)

    await down.release()
    await open(page, '/')
    await expect(page).toHaveURL('/sign-in')
    // Opened twice on purpose: the first start must not bring the session back for the second to
    // find.
    await open(page, '/')
    await expect(page).toHaveURL('/sign-in')
  })
})

test('a restart without the service keeps the person signed in', async ({ page, hub }) => {
  await open(page, '/machines')
  await expect(machine(page, 'atelier-mini')).toBeVisible()
  const down = await hub.cut(SERVICE)
  await page.reload()
  // The first load asked once, so a count of 2 means that the reload has asked as well. Only then
  // does the unchanged address say something about a failed session check.
  await hub.waitForRequests({ path: '/api/auth/get-session' }, 2)
  await expect(page).toHaveURL('/machines')
  await down.release()
  await page.reload()
  await expect(machine(page, 'atelier-mini')).toBeVisible()
})

test('another account takes the place of the first, which stays signed out', async ({
  page,
  hub,
  context,
  baseURL,
}) => {
  await open(page, '/machines')
  await button(page, 'Scan QR').click()
  // A random address gives each run an account that no earlier run has touched, with a control of
  // its own beside `hub`.
  const other = hubControl(
    { url: baseURL!, key: process.env.HUB_CONTROL_KEY! },
    `journey-${randomUUID()}@corvane.example`,
  )
  await page.getByLabel('Or paste the link from the QR').fill((await other.pairLink()).link)
  await button(page, 'Connect').click()
  await expect(page.getByText(`This phone is signed in as ${hub.account}.`)).toBeVisible()
  // The request that should end the first account's session gets lost, so its cookie stays good at
  // the service while the phone already works as the other.
  const lost = await hub.cut({ path: '/api/auth/sign-out' })
  await button(page, 'Sign in').click()
  await expect(page).toHaveURL('/machines')
  await expect(machine(page, 'atelier-mini')).toBeVisible()
  expect((await lastListing(other)).token).toMatch(/^corvane_/)
  await lost.release()

  // The token ends with its tab; the cookie of the first account outlives it.
  const next = await context.newPage()
  // The new tab has the cookies but not the session storage, so it does not know the token. It
  // must show the sign-in and not fall back to the first account, also after a reload.
  await open(next, '/machines')
  await expect(next).toHaveURL('/sign-in')
  await next.reload()
  await expect(next.getByLabel('Your email')).toBeVisible()
  await expect(next).toHaveURL('/sign-in')
})

test('an account that signs in on another tab is the one that both tabs show', async ({
  page,
  hub,
  context,
  baseURL,
}) => {
  await open(page, '/profile')
  await expect(page.getByText(hub.account)).toBeVisible()
  const other = hubControl(
    { url: baseURL!, key: process.env.HUB_CONTROL_KEY! },
    `journey-${randomUUID()}@corvane.example`,
  )
  const second = await context.newPage()
  await open(second, '/sign-in')
  await enterCode(second, await askForCode(second, other))
  await expect(button(second, 'Machines')).toBeVisible()
  // Signing in as the other account must also end the session of the first, and do so once.
  expect(await hub.requests({ path: '/api/auth/sign-out' })).toHaveLength(1)

  // In a browser without a window every page has the focus all the time, so the event must be made here.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  await expect(page.getByText(hub.account)).toBeHidden()
  await expect(page).not.toHaveURL('/sign-in')
  const shown = () => page.evaluate(() => sessionStorage.getItem('corvane.session.email'))
  // The address is gone from the screen before the tab need know its new account, so the stored
  // one is polled until it changes.
  await expect.poll(shown).toBe(other.account)
})

test('a sign-out that is answered late does not sign out who signs in on another tab meanwhile', async ({
  page,
  hub,
  context,
  baseURL,
}) => {
  await open(page, '/profile')
  const second = await context.newPage()
  await open(second, '/sign-in')
  const other = hubControl(
    { url: baseURL!, key: process.env.HUB_CONTROL_KEY! },
    `journey-${randomUUID()}@corvane.example`,
  )
  // The code is fetched in advance, so that signing in takes just one step while the sign-out is
  // held.
  const code = await askForCode(second, other)
  const late = await hub.hold({ path: '/api/auth/sign-out' })
  await button(page, 'Sign out').click()
  // The sign-out must have reached the service before the other account signs in; otherwise the
  // two would not overlap as intended.
  await hub.waitForRequests({ path: '/api/auth/sign-out' })
  await enterCode(second, code)
  await second.waitForTimeout(1000)
  await late.release()
  // Checked only after the release, so it holds whether the app finished the sign-in meanwhile or
  // waited for the sign-out.
  await expect(button(second, 'Machines')).toBeVisible()
  await expect(page).toHaveURL('/sign-in')
  // These requests use the cookies of the context, so the answer shows whose session the browser
  // holds. A late answer that cleared the cookie would leave no user here.
  const session = await (await context.request.get('/api/auth/get-session')).json()
  expect(session).toMatchObject({ user: { email: other.account } })
})

test('what one person queued never goes out as the next, who signs in on another tab', async ({
  page,
  hub,
  context,
  baseURL,
}) => {
  const second = await context.newPage()
  await open(second, '/sign-in')
  const other = hubControl(
    { url: baseURL!, key: process.env.HUB_CONTROL_KEY! },
    `journey-${randomUUID()}@corvane.example`,
  )
  const code = await askForCode(second, other)

  await open(page, '/todo?compose=1')
  // Only this tab loses the network. The second tab is in the same context, but its requests still
  // go through, so it can sign in.
  await page.route('**/api/**', (route) => route.abort())
  await page.getByRole('textbox').fill('Milk')
  await page.getByRole('button', { name: 'Add', exact: true }).click()
  await expect(page.getByText(/^on this device: 1$/)).toBeVisible()
  // This replaces the cookie that both tabs share. The first tab still holds an entry queued by
  // `hub.account`, but anything it sends now would go out as `other`.
  await enterCode(second, code)
  await expect(button(second, 'Machines')).toBeVisible()

  // The network is back, and the first tab has its syncs ready long before it hears whose the cookie is.
  const slow = await other.hold({ path: '/api/auth/get-session' })
  await page.unroute('**/api/**')
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  // For two seconds the network works while the answer about the session is held back. An entry
  // sent without knowing the account would go out in this time.
  await page.waitForTimeout(2000)
  await slow.release()
  await expect(page.getByRole('checkbox', { name: 'Complete: Milk' })).toBeHidden()
  // Two requests for the list show that the tab has been in touch as the new account. Without
  // them, the missing title could just mean that nothing was sent yet.
  await other.waitForRequests({ path: '/api/todo' }, 2)
  expect(await other.todoTitles()).not.toContain('Milk')

  await second.close()
  // The first account comes back by its cookies. The entry has to appear again and reach the
  // service, so it was kept for its owner and not thrown away.
  await context.addCookies(await hub.signIn())
  await open(page, '/todo')
  await expect(page.getByRole('checkbox', { name: 'Complete: Milk' })).toBeVisible()
  await expect.poll(() => hub.todoTitles()).toContain('Milk')
})

test('after a sign-out without a network no request carries the old session, which is ended as soon as it can be', async ({
  page,
  hub,
  context,
}) => {
  await open(page, '/profile')
  const down = await hub.cut(SERVICE)
  await button(page, 'Sign out').click()
  await expect(page).toHaveURL('/sign-in')
  await down.release()
  // The service is back except for the sign-out, so the old session stays alive there and its
  // cookie stays in the browser.
  const lost = await hub.cut({ path: '/api/auth/sign-out' })
  // Remembers how many requests there were, so that those from before the sign-out can be cut off
  // below.
  const since = (await hub.requests(SERVICE)).length
  for (const path of ['/buffer', '/inbox', '/machine']) {
    // Changes the address and announces it by hand, which moves through the app without loading it
    // anew. What it holds in memory is kept, and the `open` after the loop covers a fresh start.
    await page.evaluate((to) => history.pushState(null, '', to), path)
    await page.evaluate(() => window.dispatchEvent(new PopStateEvent('popstate')))
    await expect(page).toHaveURL(path)
    await page.waitForTimeout(1500)
  }
  await open(page, '/buffer')
  await page.waitForTimeout(1500)
  const later = (await hub.requests(SERVICE)).slice(since)
  const carriers = later.filter(({ headers }) => /corvane_session/.test(String(headers.cookie)))
  // The sign-out has to carry the old cookie, as it names the session to end. It may be tried many
  // times, so the paths are reduced to distinct ones before comparing.
  expect([...new Set(carriers.map(({ path }) => path))]).toEqual(['/api/auth/sign-out'])
  const isOver = async () => (await context.request.get('/api/auth/get-session')).json()
  // Shows that the old session was still good all along; had it ended, the check above would prove
  // little. This request comes after the list was read, so it is not counted.
  expect(await isOver()).toMatchObject({ user: { email: hub.account } })
  await lost.release()
  // Nothing is pressed here: the app has to repeat the sign-out by itself, and it gets up to 15
  // seconds for that.
  await expect.poll(isOver, { timeout: 15_000 }).toMatchObject({ user: null })
})

test('in another workspace nothing of the old one is left', async ({ page, hub }) => {
  await open(page, '/machines')
  await expect(machine(page, 'atelier-mini')).toBeVisible()
  await button(page, 'Scan QR').click()
  const { link } = await hub.pairLink({ workspace: 'Harbour Garden' })
  await page.getByLabel('Or paste the link from the QR').fill(link)
  await button(page, 'Connect').click()
  // Holding the list of machines keeps the app in its loading state long enough to see that it
  // does not show the old workspace's machines meanwhile.
  const slow = await hub.hold({ path: '/api/nodes' })
  await button(page, 'Sign in').click()
  await expect(page).toHaveURL('/machines')
  await expect(page.getByText('Looking for your machines')).toBeVisible()
  await expect(machine(page, 'atelier-mini')).toBeHidden()
  await slow.release()
  await expect(machine(page, 'greenhouse-pi')).toBeVisible()
  expect((await lastListing(hub)).workspace).toMatch(/^org_/)
})

test('a session that ended while the app was open leads to the sign-in, not to empty lists', async ({
  page,
  hub,
  browser,
  baseURL,
}) => {
  await open(page, '/')
  await expect(button(page, 'Machines')).toBeVisible()
  const computer = await startComputer(browser, hub, baseURL)
  // Ends all sessions of the account, the phone's included, while its page stays open. The test
  // does nothing more on that page, so the app must notice by itself.
  await computer.request.post('/api/sessions/everywhere')
  await computer.close()
  await expect(page).toHaveURL('/sign-in')
  await enterCode(page, await askForCode(page, hub))
  await expect(button(page, 'Machines')).toBeVisible()
})

test('a phone that was removed from afar says why it is signed out', async ({
  page,
  hub,
  browser,
  baseURL,
}) => {
  await page.goto((await hub.pairLink()).link)
  await button(page, 'Sign in').click()
  await expect(page).toHaveURL('/machines')

  // The page is closed meanwhile: an open one may hear of it first, and say so before it is loaded anew.
  await page.goto('about:blank')
  const computer = await startComputer(browser, hub, baseURL)
  const { tokens } = await (await computer.request.get('/api/device-tokens')).json()
  // Every token of the account is deleted, so the test need not know which one belongs to this
  // phone.
  for (const { id } of tokens) await computer.request.delete(`/api/device-tokens/${id}`)
  await computer.close()

  await open(page, '/machines')
  await expect(page.getByText(/^This phone was signed out: a QR connection ends/)).toBeVisible()
  await enterCode(page, await askForCode(page, hub))
  await expect(button(page, 'Machines')).toBeVisible()
})

test('the deletion of the account is asked for once, until the team has closed it', async ({ page, hub }) => {
  await open(page, '/account-deletion')
  await button(page, 'Request account deletion').click()
  await button(page, 'Cancel').click()
  await button(page, 'Request account deletion').click()
  // `carryOut` lets the hub save the request although the answer is a 504. The person sees a
  // failure, yet the note exists, so the button must stay disabled or a second one could be made.
  const lost = await hub.refuse(
    { method: 'POST', path: '/api/admin/notes' },
    { status: 504 },
    { carryOut: true },
  )
  await button(page, 'Confirm deletion request').click()
  await expect(page.getByRole('alert')).toHaveText(/^No response received/)
  await expect(button(page, 'Request account deletion')).toBeDisabled()
  await lost.release()
  // Asking for the saved requests settles what the lost answer left open, without sending the
  // deletion again.
  await button(page, 'Check requests').click()
  await expect(page.getByRole('alert')).toHaveText(/^Request saved/)

  const id = (await page.getByText(/^note_/).textContent())!
  // Closing the note stands for the team's part. After a reload the state comes from the service,
  // and a new request is possible again.
  await hub.patchNote(id, { status: 'closed' })
  await page.reload()
  await expect(button(page, 'Request account deletion')).toBeEnabled()
})
