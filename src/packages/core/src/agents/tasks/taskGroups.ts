/*
 * Turns session entries into rows of a task list and gathers the rows by project. `taskRowOf`
 * makes one row from one entry, and its nulls have to be dropped before the rows reach
 * `groupTasks`. That function filters, groups and then sorts, and keeps nothing between calls.
 */
import { withoutGaps } from '../../json'
import { newestFirst } from '../newestFirst'
import type { SessionEntry } from '../threads'
import { projectNameOf, titleOf } from './shortTexts'
import { type ThreadStatus, taskStatus } from './taskThread'

export interface SessionTaskRow {
  id: string
  title: string
  project?: string
  projectName: string
  repoId?: string
  branch?: string
  machine: string
  agent: string
  status: ThreadStatus
  updatedAt?: string
  entry: SessionEntry
}

export interface TaskGroup {
  project?: string
  projectName: string
  tasks: SessionTaskRow[]
}

/** The row of a conversation with an agent; null for any other session. */
export function taskRowOf(entry: SessionEntry, machine: string): SessionTaskRow | null {
  if (entry.kind !== 'agent' || entry.agent === 'shell') return null
  return withoutGaps({
    id: entry.id,
    title: titleOf(entry.title, entry.preview),
    project: entry.project || undefined,
    projectName: projectNameOf(entry.project) ?? 'No project',
    repoId: entry.workspaceId || undefined,
    branch: entry.branch || undefined,
    machine,
    agent: entry.threadAgent || entry.agent,
    status: taskStatus(entry),
    updatedAt: entry.lastActivity,
    entry,
  })
}

/** The rows that have the status and every word of the query, by project; the newest come first. */
export function groupTasks(
  rows: readonly SessionTaskRow[],
  { query = '', filter = 'all' }: { query?: string; filter?: ThreadStatus | 'all' } = {},
): TaskGroup[] {
  // An empty query gives one empty term, which any text includes, so it hides no row. " SHOP  x"
  // gives "", "shop" and "x".
  const terms = query.toLowerCase().split(/\s+/)
  const groups = new Map<string | undefined, TaskGroup>()
  for (const row of rows) {
    const { project, projectName } = row
    const searched = [row.title, projectName, row.branch, row.agent].join(' ').toLowerCase()
    if ((filter !== 'all' && filter !== row.status) || !terms.every((term) => searched.includes(term)))
      continue
    // The key is the whole path, so two projects whose last folders share a name stay apart. Rows
    // without a project share the key undefined.
    const group = groups.get(project) ?? withoutGaps<TaskGroup>({ project, projectName, tasks: [] })
    group.tasks.push(row)
    groups.set(project, group)
  }
  const sorted = [...groups.values()].map((group) => ({
    ...group,
    tasks: newestFirst(group.tasks, (row) => row.updatedAt),
  }))
  // The first task's time stands for its group, so the tasks must be sorted before the groups are.
  return newestFirst(sorted, ({ tasks }) => tasks[0]?.updatedAt)
}
