import { expect, open, test, touch } from './journey'

const SIZE = { width: 390, height: 844 }

/** Notes, at each frame, the most that the page has been wide since it knows that it stands on a phone. */
function watchWidth(): void {
  const seen = window as Window & { widest?: number }
  const look = () => {
    seen.widest = Math.max(seen.widest ?? 0, innerWidth)
    requestAnimationFrame(look)
  }
  addEventListener('DOMContentLoaded', look)
}

// A phone with a finger on it, where everything moves.
test.use({
  viewport: SIZE,
  isMobile: true,
  hasTouch: true,
  contextOptions: { reducedMotion: 'no-preference' },
  signedIn: false,
})

test('the first ten minutes on a phone', async ({ page, hub }) => {
  // Everything moves, which a busy computer draws slowly.
  test.slow()
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
  const capture = button('Add a note, photo, document, voice or round video')
  /** A screen has slid in at `path`, neither taken for a keyboard nor wider than the phone. */
  const arrive = async (path: string) => {
    await expect(page).toHaveURL(({ pathname }) => pathname === path)
    await expect(capture).toBeInViewport({ ratio: 1 })
  }
  const [here] = await hub.machines()
  await hub.on(here!.id).paceAgents(100)
  await page.addInitScript(watchWidth)

  await test.step('sign in with a code', async () => {
    await open(page, '/')
    await page.getByLabel('Your email').tap()
    await page.keyboard.type(hub.account)
    await button('Continue').tap()
    await expect(page.getByText(`Check your inbox · ${hub.account}`)).toBeVisible()
    await page.getByLabel('Email code').fill((await hub.lastCode())!)
    await button('Continue').tap()
    await expect(page.getByText('Happening now.')).toBeVisible()
  })

  const reply = page.getByLabel('Request changes or ask a question')
  const task = page.getByTestId('task-thread')
  await test.step('start a task, answer its question and come back to it', async () => {
    await button(/^Other/).tap()
    await arrive('/switch')
    await button(/^Tasks/).tap()
    await arrive('/tasks')
    await button('Describe a task').tap()
    await page.getByLabel('What should the agent do?').fill('Mind the jam, and ask me')
    await button('Start task').tap()
    await expect(task.getByText('Should the evening discount hold for half portions too?')).toBeVisible()
    await reply.fill('Yes')
    await button('Send').tap()
    await expect(task.getByText('on a branch of the example project')).toBeVisible()
    const place = await reply.boundingBox()

    await button('Back').tap()
    await arrive('/tasks')
    await button(/^Mind the jam/).tap()
    await expect(task.getByText('on a branch of the example project')).toBeVisible()
    await expect.poll(() => reply.boundingBox()).toEqual(place)
    await button('Back').tap()

    await capture.tap()
    const sheet = page.getByRole('heading', { name: 'Add' })
    // It is still rising: a finger would land beside it.
    await sheet.tap({ trial: true })
    // A finger that lifted as it moves would fling, and the browser takes the next tap for the fling's end.
    await touch(sheet, { down: 200, ms: 200 })
    await expect(sheet).toBeHidden()
  })

  await test.step('move the chat to this computer', async () => {
    await button('Machines').tap()
    await page.getByTestId(`machine-${here!.id}`).getByRole('button').first().tap()
    await button('Open').tap()
    await arrive('/machine')
    await button('Back').tap()
    await button('Chat').tap()
    await page.getByTestId('where-pill').tap()
    await arrive('/models')
    await page.getByTestId(`where-place-node:${here!.id}`).tap()
    await button('Back').tap()
    await page.getByRole('textbox', { name: 'Message BOKO' }).fill('What is on the menu?')
    await button('Send').tap()
    await expect(
      page.getByTestId('chat-thread').getByText(/^I am a played agent of the local hub/),
    ).toBeVisible()
  })

  await test.step('look at the example in a terminal', async () => {
    await button('Machines').tap()
    await button('Terminal').tap()
    await arrive('/runs')
    await button('New shell').tap()
    const line = page.getByRole('textbox', { name: 'Type a line…' })
    await line.fill('git log')
    // Until the shell is there, the line stays in the field.
    await expect(async () => {
      await line.press('Enter')
      await expect(line).toHaveValue('', { timeout: 1000 })
    }).toPass()
    await expect(page.getByText('Keep the menu and add up an order')).toBeVisible()
  })

  expect(await page.evaluate(() => (window as Window & { widest?: number }).widest)).toBe(SIZE.width)
})
