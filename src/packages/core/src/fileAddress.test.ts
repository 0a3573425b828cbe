/*
 * Checks which address `fileAddress` gives to bytes of each type: a data address for markup, and
 * otherwise an object address with the blob's own type or a neutral one.
 */
import { fileAddress } from './fileAddress'

const SCRIPT = '<script>steal()</script>'

test.each([
  ['image/svg+xml', 'data:image/svg+xml;base64,'],
  ['Text/HTML; charset=utf-8', 'data:text/html;base64,'],
  ['application/xhtml+xml', 'data:application/xhtml+xml;base64,'],
  // Without a telling type, a browser looks at the bytes, and may find a page.
  ['', 'application/octet-stream'],
  ['application/unknown', 'application/octet-stream'],
  ['image/png', 'image/png'],
  ['application/pdf', 'application/pdf'],
])('bytes of the type "%s" cannot run in the origin of the app', async (type, expected) => {
  const address = await fileAddress(new Blob([SCRIPT], { type }))
  // An object address does not show its type, so the blob is fetched back to read it.
  const shownAs = address.startsWith('blob:') ? (await (await fetch(address)).blob()).type : address
  expect(shownAs.startsWith(expected)).toBe(true)
  URL.revokeObjectURL(address)
})
