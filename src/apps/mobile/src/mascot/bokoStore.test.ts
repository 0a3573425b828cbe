/*
 * Tests how stored memories are repaired and how earnings meet a load that comes late or fails.
 * Each store test fills the fake secure store first, then takes a fresh module, and compares the
 * state on show with the text that was kept.
 */
import { fakeSecureStore } from '../testing/fakeStores'
import { EMPTY_MEMORY, recall } from './memory'

const KEY = 'corvane.boko.v2'
const NOON = new Date(2026, 2, 1, 12).getTime()
const DAY_MS = 86_400_000
/**
 * A timer runs after the promise callbacks already queued, so pending reads and writes on the fake
 * store can finish.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))
const stored = () => JSON.parse(fakeSecureStore.kept.get(KEY) ?? 'null')

/**
 * The store keeps its record in module variables, so each test needs a newly loaded module.
 */
function start(): typeof import('./bokoStore') {
  jest.resetModules()
  return require('./bokoStore')
}

// Only a missing current record lets the older one in: 5 is no record, yet its 40 xp stay unused.
test.each([
  ['5', '{"xp":40}', {}],
  ['null', '{"xp":40,"pettedDay":"2026-03-01"}', { xp: 40 }],
  ['{', null, {}],
  ['{"xp":-3,"streak":1.5,"rewardedRunIds":[7,"a"]}', null, { streak: 1.5, rewardedRunIds: ['a'] }],
])('the record %s beside the older %s is repaired', (current, old, memory) => {
  expect(recall(current, old)).toEqual({ ...EMPTY_MEMORY, ...memory })
})

test('talks before the load count on their own days, in one write', async () => {
  fakeSecureStore.kept.set(KEY, '{"xp":40}')
  const { useBoko, loadBoko, bokoStorage } = start()
  const write = jest.spyOn(bokoStorage, 'write')
  for (const at of [NOON, NOON + DAY_MS, NOON + DAY_MS]) useBoko.getState().earn({ kind: 'talk' }, at)
  await loadBoko()
  await settled()
  // Three talks at 7 xp each on top of 40 give 61; two of them fall on the second day.
  expect(stored()).toMatchObject({ xp: 61, streak: 2, talksDay: '2026-03-02', talksToday: 2 })
  expect(Object.keys(stored())).toEqual(Object.keys(EMPTY_MEMORY))
  expect(write).toHaveBeenCalledTimes(1)
})

test('a memory that could not be read is read again and takes what was earned meanwhile', async () => {
  fakeSecureStore.kept.set(KEY, '{"xp":40}')
  fakeSecureStore.failing.add('read')
  const { useBoko, loadBoko } = start()
  await loadBoko()
  useBoko.getState().earn({ kind: 'talk' })
  await settled()
  // The 7 is on show, but the stored 40 is not overwritten while it cannot be read.
  expect([useBoko.getState().xp, stored().xp]).toEqual([7, 40])

  fakeSecureStore.failing.clear()
  useBoko.getState().earn({ kind: 'pet' })
  await settled()
  // 40 stored, 7 from the talk that waited and 3 from the pet.
  expect([useBoko.getState().xp, stored().xp]).toEqual([50, 50])
})
