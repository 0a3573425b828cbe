/*
 * Pins the edges of the file helpers: how a path yields an icon and a name, where sizes change
 * their unit, when a text counts as binary, and what the documents view keeps of a tree.
 */
import { baseName, extIcon, formatBytes, isProbablyBinary } from './fileModel'
import { docsOnly } from './treeRows'

test.each([
  ['src/app.test.tsx', 'test'],
  ['x_test.go', 'test'],
  ['README', 'form'],
  ['LICENSE', 'generic'],
  ['logo.SVG', 'canvas'],
  ['a/.env', 'generic'],
  ['prod.env', 'mock'],
  ['a.constructor', 'generic'],
])('the icon of %s is %s', (path, icon) => expect(extIcon(path)).toBe(icon))

test('a path that ends in a slash is its own name', () => {
  expect(['docs/', 'a/b/c.md'].map(baseName)).toEqual(['docs/', 'c.md'])
})

test('sizes change their unit at 1024', () => {
  expect([1023, 1024, 512_000, 1_048_576].map(formatBytes)).toEqual([
    '1023 B',
    '1.0 KB',
    '500.0 KB',
    '1.0 MB',
  ])
})

// A share and a number must both be passed: 9 marks in 400 characters are 2.25 %, above the limit
// of 2 %, 9 in 4096 are about 0.22 %, and 8 are too few even as the whole text. The padding puts
// the NUL on the last character of the sample, or on the first one behind it.
test.each([
  ['nine unreadable bytes in 400', '\ufffd'.repeat(9).padEnd(400), true],
  ['nine in 4096', '\ufffd'.repeat(9).padEnd(4096), false],
  ['nothing but eight', '\ufffd'.repeat(8), false],
  ['a NUL at the end of the sample', '\0'.padStart(4096), true],
  ['a NUL after it', '\0'.padStart(4097), false],
])('binary with %s', (_, text, isBinary) => expect(isProbablyBinary(text)).toBe(isBinary))

test('the documents of a tree leave out code, made and hidden folders', () => {
  const folder = (name: string, ...paths: string[]) => ({
    type: 'folder' as const,
    name,
    children: paths.map((path) => ({ path })),
  })
  // Empty, and yet expected in the result because of this flag.
  const cut = { ...folder('cut'), truncated: true }
  expect(
    docsOnly([
      folder('src', 'src/a.ts'),
      folder('node_modules', 'a.md'),
      folder('.github', 'a.md'),
      folder('docs', 'A.MD', 'a.json', 'board.canvas.json'),
      cut,
    ]),
  ).toEqual([folder('docs', 'A.MD', 'board.canvas.json'), cut])
})
