import { type DiffFile, parseUnifiedDiff } from '@corvane/core/agents/edits/unifiedDiff'
import { useMemo } from 'react'

/** The files of a diff, parsed again only when its text changes; null while it is not known. */
export const useDiffFiles = (diff: string | undefined): DiffFile[] | null =>
  useMemo(() => (diff === undefined ? null : parseUnifiedDiff(diff)), [diff])
