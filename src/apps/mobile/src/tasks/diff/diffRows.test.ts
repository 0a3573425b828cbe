/*
 * Checks that row keys stay distinct and quick to build when one path repeats.
 */
import { parseUnifiedDiff } from '@corvane/core/agents/edits/unifiedDiff'
import { processorMs } from '@corvane/core/processorMs'
import { diffRows } from './diffRows'

test('a path that a diff names many times gives a row of its own each time, at once', () => {
  const files = parseUnifiedDiff('diff --git a/x b/x\n'.repeat(10_000))
  const started = processorMs()
  const rows = diffRows(files, new Map())
  expect(processorMs() - started).toBeLessThan(1000)
  // 10,000 file rows and the totals row; so many files start closed.
  expect(new Set(rows.map(({ key }) => key)).size).toBe(10_001)
})
