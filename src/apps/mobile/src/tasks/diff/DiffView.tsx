import type { DiffFile } from '@corvane/core/agents/edits/unifiedDiff'
import { Screen } from '../../controls/frame/Screen'
import { EmptyState, Loading } from '../../controls/Loaded'
import { useT } from '../../languages/useT'
import { useFolds } from '../useFolds'
import { DiffRowView } from './DiffRowView'
import { diffRows } from './diffRows'

/** The changed files as cards that open into their lines; the body of a screen. */
export function DiffView({ files, testID }: { files: readonly DiffFile[]; testID?: string }) {
  const [folds, onFold] = useFolds()
  return (
    <Screen.List
      recycle
      testID={testID}
      gap={0}
      gutter={12}
      data={diffRows(files, folds)}
      keyOf={({ key }) => key}
      kindOf={({ kind }) => kind}
      row={(row) => <DiffRowView row={row} onFold={onFold} />}
    />
  )
}

/** `files` is null while they are not known. */
export function DiffPane({ files, loading }: { files: readonly DiffFile[] | null; loading: boolean }) {
  const t = useT()
  if (files?.length) return <DiffView files={files} testID="task-diff" />
  return !files && loading ? (
    <Loading text={t('task.diff.loading')} />
  ) : (
    <EmptyState icon="code" text={t('task.diff.empty')} />
  )
}
