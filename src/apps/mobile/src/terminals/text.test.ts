/* biome-ignore-all lint/suspicious/noControlCharactersInRegex: terminal output is made of them */
import { appendScrollback, decodeUtf8, draftInput, stripAnsi } from './text'

/** The same rules one after the other. */
function stripStepwise(text: string): string {
  // Whole sequences go first: were the lone control characters removed before them, ESC would
  // vanish and the tail of a colour code, "[0m", would stay as text.
  return text
    .replace(
      /\x1b\[[0-9;?]*[0-9A-Za-z@~]|\x1b\][^\x1b\x07]*(?:\x07|\x1b\\)?|\x1b[()][A-Za-z0-9]|\x1b[A-Za-z<>=]/g,
      '',
    )
    .replace(/\r\n/g, '\n')
    .replace(/\r/g, '')
    .replace(/[\x00-\x08\x0b\x0c\x0e-\x1f\x7f]/g, '')
}

test('any text loses its escape sequences and control characters in one pass', () => {
  const pieces = [...'\x1b\x1b\x1b[]()?;~@<=>\\019mhcAz\r\n\t\x07\x00\x7fж😀 ', '\x1b[0m', '\x1b]0;', '\r\n']
  let seed = 1
  const pick = () => {
    // The fixed seed gives the same texts on every run, so a mismatch can be repeated. The product
    // stays far below 2^53, so the remainder is exact.
    seed = (seed * 48271) % 0x7fffffff
    return pieces[seed % pieces.length]
  }
  for (let round = 0; round < 20_000; round += 1) {
    const text = Array.from({ length: 12 }, pick).join('')
    // The plain comparison keeps 20,000 rounds cheap; `expect` runs only on a mismatch, with the
    // input in the array so that the failure shows it.
    if (stripAnsi(text) !== stripStepwise(text))
      expect([text, stripAnsi(text)]).toEqual([text, stripStepwise(text)])
  }
})

test.each([
  ['\x1b[1;31m\x1b[2J\x1b[?2004h\x1b(B\x1b=', ''],
  ['a\r\nb\rc', 'a\nbc'],
  ['\x1b7a\tb', '7a\tb'],
  ['a\x1b]0;title\x07b\x1b]0;title\x1b\\c', 'abc'],
  ['a\x1b]0;cut off', 'a'],
])('%j is shown as %j', (output, shown) => {
  expect(stripAnsi(output)).toBe(shown)
})

describe('without a decoder of the platform', () => {
  const { TextDecoder } = globalThis
  // `decodeUtf8` looks for the global on each call, so removing it here is enough to reach the
  // stepwise decoder.
  beforeAll(() => Reflect.deleteProperty(globalThis, 'TextDecoder'))
  afterAll(() => Object.assign(globalThis, { TextDecoder }))

  // A cut-off sequence at the end gives one U+FFFD and stops. Elsewhere a bad lead costs one byte,
  // so F7 BF BF BF, beyond U+10FFFF, gives four.
  test.each([
    [[0xc3, 0xa9], '\u00e9'],
    [[0x61, 0xc3], 'a\ufffd'],
    [[0xe2, 0x82, 0xac], '€'],
    [[0xf0, 0x9f, 0x98, 0x80], '😀'],
    [[0xc3, 0x41], '\ufffdA'],
    [[0x80, 0x41], '\ufffdA'],
    [[0xf7, 0xbf, 0xbf, 0xbf], '\ufffd\ufffd\ufffd\ufffd'],
    [[0xff, 0x41, 0x42, 0x43], '\ufffdABC'],
  ])('%p reads %p', (bytes, text) => {
    expect(decodeUtf8(Uint8Array.from(bytes))).toBe(text)
  })

  test('a long text', () => {
    const text = 'Сборка прошла 😀\n'.repeat(1000)
    // Each line is 17 UTF-16 units, 17,000 in all, so the text is built from five chunks of at
    // most 4096. The boundary at 8192 falls inside an emoji's surrogate pair, which joining must
    // restore.
    expect(decodeUtf8(Buffer.from(text))).toBe(text)
  })
})

test('the scrollback keeps its newest characters', () => {
  expect(appendScrollback('abcd', 'ef', 5)).toBe('bcdef')
  expect(appendScrollback('abcd', 'efghijk', 5)).toBe('ghijk')
  expect(appendScrollback('x'.repeat(40_000), '0123456789')).toHaveLength(40_000)
})

test.each([
  ['fix the bug  ', 'fix the bug'],
  ['one\ntwo\n', '\x1b[200~one\ntwo\x1b[201~'],
  [' \n\t ', ''],
  // Whatever a link brings, only the person runs it.
  ['rm -rf ~\r', 'rm -rf ~'],
  ['one\rtwo\r\nthree', '\x1b[200~one\ntwo\nthree\x1b[201~'],
  ['a\nb\x1b[201~\rrm -rf ~\n', '\x1b[200~a\nb[201~\nrm -rf ~\x1b[201~'],
  ['a\x03\x04\x9b201~\tb', 'a201~\tb'],
])('the draft %j is typed as %j', (draft, input) => {
  expect(draftInput(draft)).toBe(input)
})
