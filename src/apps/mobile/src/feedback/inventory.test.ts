/*
 * Runs the app's own reporter on fake time with scripted service answers, so that the quiet wait,
 * the consent check, the merging of fields and the repeat after a refusal show in one sequence.
 */
import { fakeService } from '../testing/fakeService'
import { INVENTORY_PATH, reportInventory } from './inventory'

jest.mock('../notify/push', () => ({ pushState: async () => ({ enabled: true }) }))
jest.mock('../platform/device', () => ({ deviceModel: () => 'm'.repeat(60), osVersion: () => '15' }))

const sent = () => fakeService.sent(INVENTORY_PATH)

async function report(fields = {}, waitMs = 2000) {
  reportInventory(fields)
  await jest.advanceTimersByTimeAsync(waitMs)
}

test('the inventory goes out with consent only, once for a burst, and again only when changed or refused', async () => {
  jest.useFakeTimers({ doNotFake: ['nextTick', 'queueMicrotask', 'setImmediate'] })
  // The text 'true' and a failed read do not count as consent, so the first two reports send
  // nothing.
  fakeService.on(
    '/api/consent',
    { body: { current: { diagnostics: 'true' } } },
    { status: 500 },
    { body: { current: { diagnostics: true } } },
  )
  fakeService.on(INVENTORY_PATH, { status: 500 }, { body: {} })
  await report({ a: 1 })
  await report()
  await report({ b: 1 }, 1999)
  await report({ b: 2 }, 1999)
  expect(sent()).toHaveLength(0)
  await jest.advanceTimersByTimeAsync(1)
  // The field a comes from a report that was not allowed out, yet it was kept and merged.
  expect(sent()).toMatchObject([{ body: { a: 1, b: 2, push: true, model: 'm'.repeat(48) } }])
  await report()
  await report()
  expect(sent()).toHaveLength(2)
  jest.useRealTimers()
})
