/*
 * Parses 2000 added lines under the default limit of 1500: the first 1500 are kept, numbered from
 * 7, and all 2000 are counted.
 */
import { diffTotals, parseUnifiedDiff } from './unifiedDiff'

test('a long file keeps its first lines and counts them all', () => {
  const files = parseUnifiedDiff(`--- /dev/null\n+++ b/long\n@@ -0 +7 @@\n\n${'+x\n'.repeat(2000)}`)
  expect(files).toMatchObject([{ path: 'long', status: 'added', truncated: true }])
  expect(files[0]?.hunks[0]?.lines).toHaveLength(1500)
  expect(files[0]?.hunks[0]?.lines[0]?.newNo).toBe(7)
  expect(diffTotals(files)).toEqual({ files: 1, added: 2000, deleted: 0 })
})
