/*
 * Holds the byte count to that of TextEncoder, lone surrogates included.
 */
import { utf8ByteLength } from './utf8'

test.each(['', 'plain', 'aé€😀z', 'a\ud83d', '\ud83dя'])('counts the bytes of %j as UTF-8 does', (text) => {
  expect(utf8ByteLength(text)).toBe(new TextEncoder().encode(text).length)
})
