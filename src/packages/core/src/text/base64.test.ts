/*
 * Checks base64 both ways, with `btoa` as the measure, and the lenient reading of untidy input.
 */
import { base64ToBytes, bytesToBase64 } from './base64'

// 20,000 bytes take three chunks of 8192, so the seams are covered too.
test.each([0, 1, 2, 3, 20_000])('%i bytes go there and back', (length) => {
  const bytes = Uint8Array.from({ length }, (_, at) => at * 37 + 251)
  const text = bytesToBase64(bytes)
  expect(text).toBe(btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')))
  expect(base64ToBytes(text)).toEqual(bytes)
})

// The fifth digit of "AQIDB" holds only six bits, no whole byte, and is dropped.
test.each([
  ['+/8=', [251, 255]],
  ['-_8', [251, 255]],
  [' +/\n8 ', [251, 255]],
  ['AQIDB', [1, 2, 3]],
])('%j is read leniently', (text, bytes) => expect([...base64ToBytes(text)]).toEqual(bytes))
