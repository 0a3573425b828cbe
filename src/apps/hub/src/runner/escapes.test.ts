/*
 * Checks that escape sequences and control characters vanish from a preview, and that output is
 * held back from where an unfinished escape begins.
 */
import { plainText, wholeLength } from './escapes'

test('a preview is text alone', () => {
  const output =
    '\u001b]0;me: ~\u0007\u001b[1;32mme\u001b[0m$ ls\r\n\u001b(B\u001b[?2004lчай\t\u001b[K1\u0007'
  expect(plainText(output)).toBe('me$ ls\nчай\t1')
})

// The escape character counts as one, so the finished colour gives 1 + 1 + 4 = 6.
test.each([
  ['plain text', 'tea', 3],
  ['a finished colour', 'a\u001b[31m', 6],
  ['a lone escape', 'tea\u001b', 3],
  ['a colour without its end', 'tea\u001b[1;3', 3],
  ['a title without its end', 'tea\u001b]0;to', 3],
  ['a finished title', 'tea\u001b]0;to\u0007', 10],
])('%s is passed on as far as it is whole', (_case, output, length) => {
  expect(wholeLength(output)).toBe(length)
})
