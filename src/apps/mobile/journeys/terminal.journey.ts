/*
 * Runs real commands in the terminal and disturbs its connection, once on a phone and once on a
 * tablet in Russian. openShell dials by address, run types a line and waits for its output, and
 * the hub holds, cuts or drops the connections that TERMINAL matches. Tests that count dials
 * install the page's clock before opening the shell, since dialsInTheEnd moves that clock forward
 * and then asks the hub for the number.
 */
import type { Page } from '@playwright/test'
import type { HubControl } from '../../hub/src/controlClient'
import { expect, open, test } from './journey'

/**
 * The words of the screen per device and language. In ended, 'the shell ended' stays English in
 * both, as the reason comes from the machine and is shown as it is.
 */
const PEOPLE = [
  {
    who: 'on a phone',
    device: {},
    say: {
      line: 'Type a line…',
      reconnecting: 'Reconnecting…',
      watching: 'Watching, tap Take control',
      take: 'Take control',
      signIn: 'The machine does not know this sign in. Sign in again.',
      ended: 'Closed by the machine: the shell ended',
      lost: 'Connection lost.',
      reconnect: 'Reconnect',
      terminal: 'Terminal',
      newShell: 'New shell',
      attached: 'attached',
      close: 'Close shell',
      back: 'Back',
    },
  },
  {
    who: 'on a tablet, in Russian',
    device: { viewport: { width: 1180, height: 820 }, locale: 'ru-RU' },
    say: {
      line: 'Введи строку…',
      reconnecting: 'Подключаюсь снова…',
      watching: 'Только просмотр. Нажми «Управлять»',
      take: 'Управлять',
      signIn: 'Машина не узнала этот вход. Войди ещё раз.',
      ended: 'Машина закрыла терминал: the shell ended',
      lost: 'Связь потеряна.',
      reconnect: 'Подключиться снова',
      terminal: 'Терминал',
      newShell: 'Новый шелл',
      attached: 'открыт',
      close: 'Закрыть шелл',
      back: 'Назад',
    },
  },
]

/**
 * Shared by holding, dropping, cutting and counting, so that all of them mean the same connection.
 */
const TERMINAL = { path: '/api/nodes/*/proxy/workspaces/*/term' }

/**
 * Returns the id of the machine, by which a second visitor can find the same shell.
 */
async function openShell(page: Page, hub: HubControl): Promise<string> {
  const [here] = await hub.machines()
  await open(page, `/term?node=${here!.id}&ws=example&cmd=shell`)
  return here!.id
}

for (const { who, device, say } of PEOPLE) {
  test.describe(who, () => {
    test.use(device)

    const lineOf = (page: Page) => page.getByRole('textbox', { name: say.line })

    /** Sends a command and waits for what it brings; the first one waits for the shell to start, too. */
    const run = async (page: Page, command: string, brings: string) => {
      await lineOf(page).fill(command)
      // Until the shell is there, the line stays in the field.
      await expect(async () => {
        // An emptied field is the sign that the line was taken. If it still holds the command,
        // Enter is pressed again.
        await lineOf(page).press('Enter')
        await expect(lineOf(page)).toHaveValue('', { timeout: 1000 })
      }).toPass()
      // The first match will do, because output such as that of yes repeats the text many times.
      await expect(page.getByText(brings).first()).toBeVisible({ timeout: 30_000 })
    }

    /** How often the terminal was dialled in all, after time enough for any redial. */
    const dialsInTheEnd = async (page: Page, hub: HubControl) => {
      // Needs the clock to be installed. A redial planned within the next minute comes due here,
      // without waiting a minute.
      await page.clock.fastForward(60_000)
      return (await hub.requests(TERMINAL)).length
    }

    test('a command shows its output', async ({ page, hub }) => {
      await openShell(page, hub)
      await run(page, 'ls', 'README.md')
    })

    test('a terminal is opened on a machine, found again and closed for good', async ({ page, hub }) => {
      const [here] = await hub.machines()
      await open(page, '/machines')
      const machine = page.getByTestId(`machine-${here!.id}`)
      await machine.getByRole('button').first().click()
      await machine.getByRole('button', { name: say.terminal }).click()
      await page.getByRole('button', { name: say.newShell }).first().click()
      // The sum is worked out by the shell, so 'here 42' can only be output: the typed line, shown
      // back, reads $((40 + 2)).
      await run(page, 'echo "here $((40 + 2))"', 'here 42')
      await page.getByRole('button', { name: say.back }).click()

      const shell = page.getByRole('button', { name: /^shell/ })
      // Waits until the machine has noticed that nobody is attached, so the press below returns to
      // a shell that was truly left.
      await expect(shell).not.toContainText(say.attached, { timeout: 20_000 })
      await shell.click()
      await expect(page.getByText('here 42')).toBeVisible()
      await page.getByRole('button', { name: say.back }).click()

      await page.getByRole('button', { name: say.close }).click()
      // The first press asks and this one confirms; the button in the question comes last.
      await page.getByRole('button', { name: say.close }).last().click()
      await expect(shell).toBeHidden()
    })

    test('a cut connection comes back to the same shell and its text', async ({ page, hub }) => {
      await openShell(page, hub)
      // The variable lives in this one shell. After the cut, 'after $mark' gives 'after 42' only
      // if the same shell answers; a new one would print no number.
      await run(page, 'mark=$((6 * 7)); echo "before $mark"', 'before 42')

      // The hold comes before the drop; otherwise the redial could succeed before the notice is
      // seen.
      const way = await hub.hold(TERMINAL)
      await hub.dropSockets(TERMINAL.path)
      await expect(page.getByText(say.reconnecting)).toBeVisible()
      await lineOf(page).fill('echo "after $mark"')
      // Pressed while there is no connection: the line must neither be lost nor leave the field.
      await lineOf(page).press('Enter')
      await way.release()
      await expect(page.getByText(say.reconnecting)).toBeHidden()
      await expect(page.getByText('before 42')).toBeVisible()

      // What could not be sent is still there.
      await lineOf(page).press('Enter')
      await expect(page.getByText('after 42')).toBeVisible()
    })

    test('a second visitor watches the shell, then takes control', async ({ page, hub, browser }) => {
      // Two browsers take twice the time.
      test.slow()
      const node = await openShell(page, hub)
      await run(page, 'echo "one $((1 + 1)) three"', 'one 2 three')

      const context = await browser.newContext()
      await context.addCookies(await hub.signIn())
      const second = await context.newPage()
      await open(second, '/machines')
      const machine = second.getByTestId(`machine-${node}`)
      await machine.getByRole('button').first().click()
      await machine.getByRole('button', { name: /shell$/ }).click()
      await expect(second.getByText('one 2 three')).toBeVisible()
      await expect(second.getByText(say.watching)).toBeVisible()
      // Arriving second takes nothing from the first visitor, who keeps control until the other
      // asks for it.
      await expect(page.getByText(say.watching)).toBeHidden()

      await second.getByRole('button', { name: say.take }).click()
      await expect(second.getByText(say.watching)).toBeHidden()
      await expect(page.getByText(say.watching)).toBeVisible()
      await run(second, 'echo "four $((2 + 3)) six"', 'four 5 six')
      // The one who now watches still sees what the other runs.
      await expect(page.getByText('four 5 six')).toBeVisible()
      await context.close()
    })

    test('a shell that ended says so and is not dialled again', async ({ page, hub }) => {
      // Comes before the page loads, so that the app's timers run on this clock from the start.
      await page.clock.install()
      await openShell(page, hub)
      await run(page, 'exit', say.ended)
      // One is the dial that opened the shell; an ended shell must add none.
      expect(await dialsInTheEnd(page, hub)).toBe(1)
    })

    test('a refused sign-in says so and is not tried again', async ({ page, hub, context }) => {
      await page.clock.install()
      await openShell(page, hub)
      await run(page, 'ls', 'README.md')
      // The cookie goes first and the sockets after it, so the redial is made without a session
      // and gets refused.
      await context.clearCookies({ name: /session/ })
      await hub.dropSockets(TERMINAL.path)
      await expect(page.getByText(say.signIn)).toBeVisible()
      // Another request may be the first to find the session ended: then there is no second dial at all.
      expect(await dialsInTheEnd(page, hub)).toBeLessThanOrEqual(2)
    })

    test('the ninth drop in a row ends the terminal, until the person dials again', async ({ page, hub }) => {
      await page.clock.install()
      await openShell(page, hub)
      await run(page, 'ls', 'README.md')
      const cut = await hub.cut(TERMINAL)
      await hub.dropSockets(TERMINAL.path)
      await expect(page.getByText(say.reconnecting)).toBeVisible()
      await expect(async () => {
        // Each pass jumps 15 seconds to bring the next redial due, then leaves it a tenth of a
        // second of real time to fail. With no pause between passes, the row of drops is soon
        // over.
        await page.clock.fastForward(15_000)
        await expect(page.getByText(say.lost)).toBeVisible({ timeout: 100 })
      }).toPass({ intervals: [0] })
      // The dial that opened the shell and eight redials make nine; after the ninth drop another
      // minute brings no more.
      expect(await dialsInTheEnd(page, hub)).toBe(9)

      await cut.release()
      await page.getByRole('button', { name: say.reconnect }).click()
      await run(page, 'echo "still $((40 + 2))"', 'still 42')
    })

    test('a flood leaves the screen at hand, and ^C stops it', async ({ page, hub }) => {
      await openShell(page, hub)
      await run(page, 'yes "more and more"', 'more and more')
      // Typed key by key while the output pours in, which shows that the field still takes input.
      // The line stays there through ^C and is sent by Enter once the flood has been interrupted.
      await lineOf(page).pressSequentially('echo "stopped $((40 + 2))"')
      await page.getByRole('button', { name: '^C' }).click()
      await lineOf(page).press('Enter')
      await expect(page.getByText('stopped 42')).toBeVisible()
    })
  })
}
