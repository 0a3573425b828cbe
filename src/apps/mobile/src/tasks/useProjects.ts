import type { WorkspaceEntry } from '@corvane/core/machines/workspaces'
import { useNodes } from '../data/portQueries'
import { qk, qkPult } from '../data/queryKeys'
import { isUnread } from '../data/standingFailure'
import { useWorkspaces } from '../data/workspaceQueries'

const NONE: WorkspaceEntry[] = []

/** The projects of a machine, to choose one from. */
export function useProjects(node: string | undefined) {
  const machines = useNodes()
  const projects = useWorkspaces(node)
  const unread = isUnread(qk.nodes, machines)
    ? ({ query: machines, words: 'conn.unread' } as const)
    : isUnread(qkPult.workspaces(node ?? ''), projects)
      ? ({ query: projects, words: 'thr.unreachable' } as const)
      : null
  return {
    workspaces: projects.data ?? NONE,
    isLoading: !unread && (machines.isLoading || projects.isLoading),
    /** Says that there may be machines or projects to choose from, which could not be read. */
    unread: unread?.words,
    readAgain: () => void unread?.query.refetch(),
  }
}
