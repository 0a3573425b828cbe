/*
 * Checks the short token counts, the meter's reading of five kinds of context, and the question
 * before a model switch.
 */
import { contextMeter, shortTokens, switchQuestion } from './contextMeter'

// Negative and NaN counts fall back to "0", and a decimal of zero is dropped, so 2000 is "2k" and
// not "2.0k".
test('token counts are written short', () => {
  expect([999, 1500, 2000, 1_000_000, -1, Number.NaN].map(shortTokens)).toEqual([
    '999',
    '1.5k',
    '2k',
    '1M',
    '0',
    '0',
  ])
})

// A reading names only the keys that matter to its case, but its rows must match in number too.
// The tight window thus shows that the empty Cache part is dropped, and the overrun one that no
// Free row is added.
test.each<[string, Parameters<typeof contextMeter>[0], object]>([
  ['nothing in use', { used: 0, source: 'usage' }, { measured: false, headline: 'Context not measured yet' }],
  [
    'a tight window',
    {
      used: 90_000,
      window: 100_000,
      source: 'usage',
      parts: [
        { name: 'Input', tokens: 1234 },
        { name: 'Cache', tokens: 0 },
      ],
    },
    {
      short: '90%',
      tight: true,
      headline: '90k of 100k tokens (90%)',
      rowsTitle: 'Last turn',
      rows: [
        { name: 'Input', share: 1.2 },
        { name: 'Free', tokens: 10_000, share: 10 },
      ],
    },
  ],
  ['an overrun window', { used: 150, window: 100, source: 'usage' }, { percent: 100, rows: [] }],
  [
    'no window',
    { used: 1500, source: 'compact' },
    { short: '1.5k', tight: false, rowsTitle: 'After compaction', rows: [{ tokens: 1500 }] },
  ],
  [
    'a breakdown',
    { used: 9, source: 'usage', parts: [{ name: 'a', tokens: 1 }], breakdown: [{ name: 'b', tokens: 0 }] },
    { rows: [{ name: 'b' }], hint: 'Run /context again for fresh numbers.' },
  ],
])('the meter reads %s', (_, context, reading) => {
  expect(contextMeter(context)).toMatchObject(reading)
})

// With 1500 tokens in use, the question must end in the short count, "about 1.5k tokens."
test('switching an unmeasured conversation asks only where that is wanted', () => {
  expect(switchQuestion(null)).toBeNull()
  expect(switchQuestion(null, true)).toMatch(/not measured yet/)
  expect(switchQuestion({ used: 1500, source: 'usage' })).toMatch(/about 1.5k tokens\.$/)
})
