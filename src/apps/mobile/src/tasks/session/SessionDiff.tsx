/*
 * Lets the person switch between two sets of changes and shows the chosen one: the session's own
 * edits come ready from the parent, while those of the working tree are queried here.
 */
import type { DiffFile } from '@corvane/core/agents/edits/unifiedDiff'
import { useIsFocused } from 'expo-router'
import { useTreeDiff } from '../../agents/taskQueries'
import { Seg } from '../../controls/inputs/Seg'
import { Failed } from '../../controls/Loaded'
import { useT } from '../../languages/useT'
import { DiffPane } from '../diff/DiffView'
import { useDiffFiles } from '../diff/useDiffFiles'

const SCOPES = ['task', 'tree'] as const
export type DiffScope = (typeof SCOPES)[number]

interface SessionDiffProps {
  node: string
  ws: string
  /** What the session's own edits changed. */
  own: readonly DiffFile[]
  scope: DiffScope
  onScope: (scope: DiffScope) => void
}

/** The changes of a session, or of the whole working tree that it works in. */
export function SessionDiff({ node, ws, own, scope, onScope }: SessionDiffProps) {
  const t = useT()
  const isTree = scope === 'tree'
  // The flag is true only while the screen is focused and the tree scope is chosen.
  const tree = useTreeDiff(node, ws, useIsFocused() && isTree)
  const treeFiles = useDiffFiles(tree.data)
  // The error shows only when there are no tree files to show, so a failed refetch does not hide
  // earlier ones. The key mounts a fresh pane for each scope, so no pane state carries over.
  return (
    <>
      <Seg
        value={scope}
        onChange={onScope}
        options={SCOPES.map((value) => ({ value, label: t(`task.diff.${value}`) }))}
        style={{ marginHorizontal: 16, marginVertical: 2 }}
      />
      {isTree && !treeFiles && tree.isError ? (
        <Failed text={t('thr.unreachable')} busy={tree.isFetching} onRetry={tree.refetch} />
      ) : (
        <DiffPane key={scope} files={isTree ? treeFiles : own} loading={tree.isLoading} />
      )}
    </>
  )
}
