/*
 * Pins how terminal frames are read from JSON text and how the client's own frames are written.
 * One table sends each frame, turned into text, to the parser that its row names, and compares
 * what comes back or expects null. A second table holds texts that every parser must turn down,
 * and the last test covers the resize and input frames.
 */
import {
  encodeTermInput,
  parseTermClosed,
  parseTermGone,
  parseTermHello,
  parseTermRefused,
  parseTermWheel,
  termResizeFrame,
} from './frames'

/**
 * Keyed by name, so that a row can pick its parser and the test title can show which one ran.
 */
const parsers = { parseTermHello, parseTermWheel, parseTermRefused, parseTermClosed, parseTermGone }

// A size survives only whole: 80 by 3 loses both numbers because 3 is under the minimum of 4 rows,
// 80.5 is no count of cells, and 16 by 4 is just enough. A wrong optional field is dropped or
// replaced by its default, while a wrong required one makes the frame null.
test.each<[keyof typeof parsers, object, object | null]>([
  [
    'parseTermHello',
    { type: 'hello', sid: 's', cmd: '', first: 1, cols: 80, rows: 3 },
    { type: 'hello', sid: 's', cmd: 'shell', resumed: false },
  ],
  [
    'parseTermHello',
    { type: 'hello', sid: 's', cmd: 'claude', resumed: true, first: true, thread: 't', cols: 16, rows: 4 },
    { type: 'hello', sid: 's', cmd: 'claude', resumed: true, first: true, thread: 't', cols: 16, rows: 4 },
  ],
  [
    'parseTermHello',
    { type: 'hello', sid: 's', cols: 80.5, rows: 24 },
    { type: 'hello', sid: 's', cmd: 'shell', resumed: false },
  ],
  ['parseTermHello', { type: 'hello', sid: '' }, null],
  ['parseTermHello', { type: 'wheel', sid: 's' }, null],
  ['parseTermWheel', { type: 'wheel', holder: true, free: true }, { type: 'wheel', holder: true }],
  [
    'parseTermWheel',
    { type: 'wheel', holder: false, free: true },
    { type: 'wheel', holder: false, free: true },
  ],
  ['parseTermWheel', { type: 'wheel', holder: 'true' }, null],
  [
    'parseTermRefused',
    { type: 'refused', code: 'x', message: 4 },
    { type: 'refused', code: 'x', message: '' },
  ],
  ['parseTermRefused', { type: 'refused' }, null],
  ['parseTermClosed', { type: 'closed', code: '', status: '4' }, { type: 'closed', code: '', status: 0 }],
  ['parseTermClosed', { code: 'x', type: 'closed' }, null],
  [
    'parseTermGone',
    { type: 'gone', sid: 's', cmd: 'shell', code: 0, agent: 'gemini', preview: '⠋ ...', bytes: '9', cwd: '' },
    { type: 'gone', sid: 's', cmd: 'shell', reason: '', code: 0 },
  ],
  [
    'parseTermGone',
    { type: 'gone', sid: 's', agent: 'codex', preview: '\u001b[32mdone\u001b[0m' },
    { type: 'gone', sid: 's', reason: '', agent: 'codex', preview: 'done' },
  ],
])('%s of %j', (parser, frame, parsed) => {
  // Stringify keeps the order of the keys, and the closed row with `code` first depends on it:
  // that parser wants the text to begin with the type.
  expect(parsers[parser](JSON.stringify(frame))).toEqual(parsed)
})

// The last text passes the prefix check of the closed parser and is then refused as broken JSON.
test.each(['', 'plain output', '[]', 'null', '{"type":"closed"'])('%p is no frame of any type', (text) => {
  for (const parse of Object.values(parsers)) expect(parse(text)).toBeNull()
})

test('what the client sends', () => {
  expect(termResizeFrame(80, 24)).toBe('{"cols":80,"rows":24}')
  // Input travels as UTF-8, so "é" takes two bytes and the Enter key is a bare carriage return,
  // 13.
  expect([...encodeTermInput('é\r')]).toEqual([0xc3, 0xa9, 13])
})
