/*
 * Checks line diffs through their unified text, and patch parsing with its edge cases.
 */
import { parseApplyPatch } from './applyPatch'
import { lineDiff, unifiedOf } from './hunks'

// One final newline does not count, so "a\n" and "a" have the same lines. In the last row, keeping
// "a" or "b" would serve equally well, and the tie goes to removing first.
test.each([
  ['', '', '@@ -0,0 +0,0 @@'],
  ['', 'a\nb', '@@ -0,0 +1,2 @@\n+a\n+b'],
  ['a\n', 'a', '@@ -1,1 +1,1 @@\n a'],
  ['a\nb', 'b\na', '@@ -1,2 +1,2 @@\n-a\n b\n+a'],
])('%j becomes %j', (before, after, hunk) => {
  expect(unifiedOf('f', 'modified', [lineDiff(before, after)])).toBe(`--- a/f\n+++ b/f\n${hunk}`)
})

// 1000 by 1000 lines is exactly the limit of 1,000,000 pairs; one line more exceeds it, and even
// equal lines count as changed.
test('texts too long to compare are removed and added whole', () => {
  const lines = (count: number) => 'x\n'.repeat(count)
  expect(lineDiff(lines(1000), lines(1000))).toMatchObject({ added: 0, removed: 0 })
  expect(lineDiff(lines(1001), lines(1000))).toMatchObject({ added: 1000, removed: 1001 })
})

test('a patch gives its files, without empty hunks or what follows its end', () => {
  const patch = [
    '*** Begin Patch',
    '*** Update File: a',
    '*** Move to: b',
    '-1',
    '@@',
    '@@ two ',
    '+2',
    '',
    '*** Delete File: c',
    '*** End Patch',
    '+late',
    '*** Add File: d',
    '+new',
  ]
  expect(
    parseApplyPatch(patch.join('\r\n')).map(({ path, change, hunks }) => unifiedOf(path, change, hunks)),
  ).toEqual([
    '--- a/b\n+++ b/b\n@@\n-1\n@@ two\n+2',
    '--- a/c\n+++ /dev/null',
    '--- /dev/null\n+++ b/d\n@@\n+new',
  ])
  expect(parseApplyPatch(JSON.stringify(patch.join('\n')))).toEqual([])
})
