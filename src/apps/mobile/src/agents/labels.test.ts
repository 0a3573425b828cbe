/*
 * Pins how ages are rounded and which source a workspace label is taken from, using a fixed
 * present time.
 */
import { agoOf, workspaceLabel } from './labels'

const NOW = Date.parse('2026-05-01T12:00:00Z')
const MINUTE = 60_000

// Units round down: 47 hours is one day, not two. A time in the future counts as just now.
test.each([
  [59_000, { unit: 'justNow', n: 0 }],
  [-MINUTE, { unit: 'justNow', n: 0 }],
  [59 * MINUTE, { unit: 'min', n: 59 }],
  [61 * MINUTE, { unit: 'h', n: 1 }],
  [47 * 60 * MINUTE, { unit: 'd', n: 1 }],
])('%i ms ago', (past, ago) => {
  expect(agoOf(new Date(NOW - past).toISOString(), NOW)).toEqual(ago)
})

test('no time is no time ago', () => {
  expect([agoOf(undefined, NOW), agoOf('soon', NOW)]).toEqual([null, null])
})

test.each([
  [{ path: '/home/kim/shop/', upstream: 'git@git.example:kim/other.git' }, 'shop'],
  [{ path: '/' }, '/'],
  [{ upstream: 'git@git.example:shop.git' }, 'shop'],
  [{}, '01234567'],
])('the label of %j is %s', (workspace, label) => {
  expect(workspaceLabel({ id: '0123456789', ...workspace })).toBe(label)
})
