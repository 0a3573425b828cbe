import type { WorkspaceEntry } from '@corvane/core/machines/workspaces'
import { useNodes } from '../data/portQueries'
import { useWorkspaces } from '../data/workspaceQueries'

const UNREAD = { machines: 'conn.unread', projects: 'thr.unreachable' } as const
const NONE: WorkspaceEntry[] = []

/** The projects of a machine, to choose one from. */
export function useProjects(node: string | undefined) {
  const machines = useNodes()
  const projects = useWorkspaces(node)
  return {
    workspaces: projects.data ?? NONE,
    isLoading: machines.isLoading || projects.isLoading,
    /** Says that there may be machines or projects to choose from, which could not be read. */
    unread: machines.isLoadingError ? UNREAD.machines : projects.isLoadingError ? UNREAD.projects : null,
    readAgain: () => void (machines.isLoadingError ? machines : projects).refetch(),
  }
}
