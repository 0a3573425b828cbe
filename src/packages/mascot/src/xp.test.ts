/*
 * Checks the ledger's rules: what earns points, when a repeat earns nothing, and how days form a
 * streak. `toBe` demands the same object back when nothing was earned.
 */
import { EMPTY_LEDGER, earn, level, levelProgress, nextStreak } from './xp'

test('a run is rewarded once, as long as it is among the last 250', () => {
  let ledger = EMPTY_LEDGER
  for (let n = 0; n <= 250; n++) ledger = earn(ledger, { kind: 'run', id: `r${n}` }, '2026-03-01')
  expect(earn(ledger, { kind: 'run', id: 'r1' }, '2026-03-02')).toBe(ledger)
  // The loop earned 251 runs and pushed `r0` out of the kept 250, so it counts again as the 252nd.
  expect(earn(ledger, { kind: 'run', id: 'r0' }, '2026-03-02').xp).toBe(252 * 18)
})

test('a pet is rewarded once a day', () => {
  const petted = earn(EMPTY_LEDGER, { kind: 'pet' }, '2026-03-01')
  expect(earn(petted, { kind: 'pet' }, '2026-03-01')).toBe(petted)
  expect(earn(petted, { kind: 'pet' }, '2026-03-02')).toMatchObject({ xp: 6, streak: 2 })
})

// An unreadable date gives NaN, which never equals one day, so the streak restarts at 1.
test.each([
  ['2026-02-28', 4, '2026-03-01', 5],
  ['2026-02-28', 4, '2026-03-02', 1],
  ['2026-03-02', 4, '2026-03-01', 1],
  ['2026-03-01', 0, '2026-03-01', 1],
  ['2026-13-45', 4, '2026-03-01', 1],
])('after %s with a streak of %d, %s makes it %d', (last, streak, day, next) => {
  expect(nextStreak(last, streak, day)).toBe(next)
})

test('a level is a hundred points', () => {
  expect([-5, 99, 100].map(level)).toEqual([1, 1, 2])
  expect([-5, 250].map(levelProgress)).toEqual([0, 50])
})
