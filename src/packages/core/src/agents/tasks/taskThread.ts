/*
 * Builds the full view of one agent thread: a header, the items and the changed files. The
 * transcript is first turned into items, the edits among them are then joined by path, and the
 * line totals of those files go into the header. That order matters, since failures are known only
 * once results have been joined to their calls. `taskStatus` also serves the rows of the task
 * list, where no page is at hand.
 */
import { withoutGaps } from '../../json'
import { type FileEdit, fileEdit, lineTotals, unifiedOf } from '../edits/hunks'
import { timeOf } from '../newestFirst'
import type { SessionEntry, ThreadPage, TranscriptItem } from '../threads'
import { projectNameOf, titleOf } from './shortTexts'
import { type EditItem, type TaskItem, taskItemsOf } from './taskItems'

export type ThreadStatus = 'ended' | 'running' | 'waiting' | 'asleep'

/** One changed file, over the whole thread. */
export interface TaskFile extends FileEdit {
  edits: number
  readonly unified: string
  /** Of the last edit that touched it. */
  lastKey: string
}

export interface TaskHeader {
  id: string
  title: string
  project?: string
  projectName?: string
  repoId?: string
  branch?: string
  machine?: string
  agent?: string
  model?: string
  status: ThreadStatus
  startedAt?: string
  updatedAt?: string
  added: number
  removed: number
}

export interface TaskThread {
  header: TaskHeader
  items: TaskItem[]
  files: TaskFile[]
}

type PageState = Partial<Pick<ThreadPage, 'live' | 'busy' | 'model' | 'agent'>>

/**
 * A record has ended whatever the other flags say, and a thread that is live in neither source is
 * asleep even if it is marked busy. One source that says live or busy is enough.
 */
export function taskStatus(entry: Partial<SessionEntry> = {}, page: PageState = {}): ThreadStatus {
  if (entry.kind === 'record') return 'ended'
  if (!entry.live && !page.live) return 'asleep'
  return entry.busy || page.busy ? 'running' : 'waiting'
}

/**
 * Needs at least one edit, as `filesOf` ensures. The first change stands until a deletion comes
 * in: created then modified stays created, modified then deleted gives deleted, and deleted then
 * created gives created.
 */
function joinEdits(path: string, edits: EditItem[]): TaskFile {
  // A file that was created and then edited is still a new file.
  const change = edits
    .map((edit) => edit.change)
    .reduce((sofar, next) => (sofar === 'deleted' || next === 'deleted' ? next : sofar))
  const hunks = edits.flatMap((edit) => edit.hunks)
  return {
    ...fileEdit(path, change, hunks),
    edits: edits.length,
    lastKey: edits.at(-1)!.key,
    // The diff text is built anew at each read, so a list that shows only the totals does not pay
    // for it. Copying a file with a spread reads it too.
    get unified() {
      return unifiedOf(path, change, hunks)
    },
  }
}

/** The files that the edits changed, in the order of each one's first edit. A failed edit changed nothing. */
export function filesOf(items: readonly TaskItem[]): TaskFile[] {
  const byPath = new Map<string, EditItem[]>()
  for (const item of items) {
    if (item.kind !== 'edit' || item.failed) continue
    // `push` gives the new length, which is at least 1, so the right side runs only for a path
    // that is not in the map yet. The map keeps the order in which paths were added.
    if (!byPath.get(item.path)?.push(item)) byPath.set(item.path, [item])
  }
  return [...byPath].map(([path, edits]) => joinEdits(path, edits))
}

interface ThreadSource {
  items: readonly TranscriptItem[]
  /** As much as is known of the session. */
  entry?: Partial<SessionEntry>
  page?: PageState
  machine?: string
}

/** An agent's work as the task view shows it. */
export function buildTaskThread({
  items: transcript,
  entry = {},
  page = {},
  machine,
}: ThreadSource): TaskThread {
  const project = entry.project || undefined
  const items = taskItemsOf(transcript, project)
  const files = filesOf(items)
  // Searched from the end for an entry that has a time, since the last one may have none.
  const lastAt = transcript.findLast((item) => item.at)?.at
  const firstAsk = transcript.find(({ kind, text }) => kind === 'user' && text.trim())
  // The transcript's last time wins over the session's when it is the same or later. For the
  // agent, "shell" is passed over so that the page's agent can be shown instead.
  const header = withoutGaps({
    id: entry.id ?? '',
    title: titleOf(entry.title, firstAsk?.text),
    project,
    projectName: projectNameOf(project),
    repoId: entry.workspaceId || undefined,
    branch: entry.branch || undefined,
    machine: machine || undefined,
    agent: entry.threadAgent || (entry.agent !== 'shell' && entry.agent) || page.agent || undefined,
    model: page.model || entry.model || undefined,
    status: taskStatus(entry, page),
    startedAt: transcript.find((item) => item.at)?.at,
    updatedAt: lastAt && timeOf(lastAt) >= timeOf(entry.lastActivity) ? lastAt : entry.lastActivity,
    ...lineTotals(files),
  })
  return { header, items, files }
}
