/*
 * Checks the screens for machines against a hub whose machines the journeys can switch off, put to
 * sleep or add to. The same four journeys run for each entry of `PEOPLE`, so layout and language
 * vary while the steps stay the same. A journey first asks the hub for the machines, then finds
 * their cards by id or name. Changes are made at the hub and must show on the page without a
 * reload.
 */
import type { HubControl } from '../../hub/src/controlClient'
import { expect, open, test } from './journey'

/**
 * `device` goes to `test.use` as it is, and `say` holds the words expected on the page. The empty
 * `device` of the phone keeps the defaults of the Playwright config: 390 by 844 and en-US.
 */
const PEOPLE = [
  {
    who: 'on a phone',
    device: {},
    say: {
      online: 'online',
      asleep: 'asleep',
      offline: 'offline',
      wake: 'Wake',
      wakeMachine: 'Wake machine',
      wakeSent: 'Wake packet sent, the machine usually reconnects within a minute.',
      noNeighbour: 'No online machine on the same network to deliver the wake packet.',
    },
  },
  {
    who: 'on a tablet, in Russian',
    device: { viewport: { width: 1180, height: 820 }, locale: 'ru-RU' },
    say: {
      online: 'в сети',
      asleep: 'спит',
      offline: 'не в сети',
      wake: 'Разбудить',
      wakeMachine: 'Разбудить машину',
      wakeSent: 'Сигнал пробуждения отправлен',
      noNeighbour: 'В той же сети сейчас нет машины на связи',
    },
  },
]

const WAKE = { method: 'POST', path: '/api/nodes/*/wake' }

/** The computer that the hub runs on, and one of the person's that sleeps. */
async function findMachines(hub: HubControl) {
  // The `!` only quiets the compiler: with no sleeping machine in the list, `sleeper` is undefined
  // and the journey fails where it first reads from it.
  const machines = await hub.machines()
  return { here: machines[0]!, sleeper: machines.find(({ state }) => state === 'asleep')! }
}

for (const { who, device, say } of PEOPLE) {
  test.describe(who, () => {
    test.use(device)

    test('a machine that leaves the air says so at once, and again when it is back', async ({
      page,
      hub,
    }) => {
      const { here } = await findMachines(hub)
      await open(page, '/machines')
      const card = page.getByTestId(`machine-${here.id}`)
      // The `^` matters in Russian, where "не в сети" (offline) contains "в сети" (online).
      // Without it an offline card could pass as online.
      await expect(card.getByText(new RegExp(`^${say.online} `))).toBeVisible()
      // Waiting for the watch also fixes the order: the change below is made only once the page is
      // listening. The length shows that one watch serves the whole page.
      expect(await hub.waitForRequests({ path: '/api/nodes/watch' })).toHaveLength(1)

      // The list itself is read again only every 30 seconds.
      await hub.patchMachine(here.id, { presence: 'offline' })
      // Five seconds is too short to count on the next reading of the list, so the news has to
      // come through the watch.
      await expect(card.getByText(say.offline)).toBeVisible({ timeout: 5000 })
      await hub.patchMachine(here.id, { presence: 'online' })
      await expect(card.getByText(new RegExp(`^${say.online} `))).toBeVisible({ timeout: 5000 })
    })

    test('a sleeping machine wakes up', async ({ page, hub }) => {
      const { sleeper } = await findMachines(hub)
      await open(page, '/machines')
      const card = page.getByTestId(`machine-${sleeper.id}`)
      await card.getByText(say.asleep).click()
      await card.getByRole('button', { name: say.wake }).click()
      await expect(card.getByText(new RegExp(`^${say.online} `))).toBeVisible()
      await expect(card.getByText('A look at the menu')).toBeVisible()
    })

    test('a wake tells how it went, a refused one why', async ({ page, hub }) => {
      const { sleeper } = await findMachines(hub)
      const refusal = await hub.refuse(WAKE, {
        status: 409,
        body: { error: 'wake_no_peer', message: 'Nobody is awake near it.' },
      })
      await open(page, '/devices')
      // A locator is looked up anew at each use, so this one also finds the card on the `/machine`
      // screen opened later.
      const card = page.getByRole('group', { name: sleeper.name })
      await card.getByRole('button', { name: 'Wake this machine' }).click()
      // This screen shows the hub's own message, in English for both people. The `/machine` screen
      // below answers the same refusal in the person's language.
      await expect(card.getByText('Nobody is awake near it.')).toBeVisible()

      await open(page, `/machine?node=${sleeper.id}`)
      const wake = card.getByRole('button', { name: say.wakeMachine })
      await wake.click()
      await expect(card.getByText(say.noNeighbour)).toBeVisible()

      // The refusal is lifted before another answer is set for the same path, so the two rules
      // never stand side by side.
      await refusal.release()
      // Only the answer: if the machine really woke up, its card would no longer show the note.
      await hub.refuse(WAKE, { status: 200, body: { status: 'magic_packet_sent' } })
      await wake.click()
      await expect(card.getByText(say.wakeSent)).toBeVisible()
      await expect(card.getByText(say.noNeighbour)).toBeHidden()
    })

    test('a new machine joins with the copied code and waits for a yes', async ({ page, hub, context }) => {
      await context.grantPermissions(['clipboard-read', 'clipboard-write'])
      const copied = () => page.evaluate(() => navigator.clipboard.readText())
      await open(page, '/devices')
      await page.getByRole('button', { name: 'Get the install line' }).click()
      await page.getByRole('button', { name: 'Copy the code' }).click()
      await expect(page.getByText('Copied the code.')).toBeVisible()
      // Read now, because copying the line overwrites the clipboard. The code is needed again to
      // check the line and to dial in.
      const code = await copied()
      await page.getByRole('button', { name: 'Copy the line' }).click()
      await expect(page.getByText('Copied the line.')).toBeVisible()
      expect(await copied()).toContain(code)
      await expect(page.getByText(await copied())).toBeVisible()

      // Plays the part of the new machine, which presents the copied code. The page is not
      // reloaded, so the card has to appear by itself.
      await hub.dialIn(code, { name: 'workshop-pc', os: 'linux', arch: 'x64' })
      const machine = page.getByRole('group', { name: 'workshop-pc' })
      await expect(machine.getByText('waiting for your yes', { exact: true })).toBeVisible({ timeout: 5000 })
      await machine.getByRole('button', { name: 'Approve' }).click()
      // `exact` makes the whole text count, so a longer sentence that contains "approved" does not
      // pass.
      await expect(machine.getByText('approved', { exact: true })).toBeVisible()
      await expect(machine.getByRole('button', { name: 'Approve' })).toBeHidden()
    })
  })
}
