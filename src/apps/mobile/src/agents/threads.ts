import { newestFirst } from '@corvane/core/agents/newestFirst'
import type { SessionEntry, ThreadAnswer, ThreadPage, TranscriptItem } from '@corvane/core/agents/threads'
import { projectName } from './labels'

/** One conversation or shell of a machine, as the lists show it. */
export interface ThreadRow {
  id: string
  workspaceId: string
  title: string
  agent: string
  model?: string
  /** The last folder of the project's path. */
  project: string
  live: boolean
  busy: boolean
  lastActivity?: string
  /** A conversation with an agent, not a shell. */
  chat: boolean
  /** The live terminal, for a shell. */
  shellSid?: string
}

/** What the phone knows of one transcript. */
export interface ThreadState {
  /** One item for each `seq`, in ascending order. */
  items: TranscriptItem[]
  /** The position to read after. */
  cursor: number
  live: boolean
  busy: boolean
  model?: string
  agent?: string
  loaded: boolean
  /** The kind of the last failed answer. */
  problem: Exclude<ThreadAnswer<ThreadPage>['kind'], 'ok' | 'session_live'> | null
  forbiddenReason?: string
}

export const EMPTY_THREAD: ThreadState = {
  items: [],
  cursor: 0,
  live: false,
  busy: false,
  loaded: false,
  problem: null,
}

/** The conversations and shells among a machine's sessions, newest activity first. */
export function threadRows(entries: readonly SessionEntry[]): ThreadRow[] {
  const rows = new Map<string, ThreadRow>()
  for (const entry of entries) {
    const key = [entry.workspaceId, entry.kind, entry.id].join('|')
    if (entry.kind !== 'record' && !rows.has(key)) rows.set(key, rowOf(entry))
  }
  return newestFirst([...rows.values()], (row) => row.lastActivity)
}

function rowOf(entry: SessionEntry): ThreadRow {
  const { id, workspaceId = '', kind, agent, model, project, lastActivity } = entry
  return {
    id,
    workspaceId,
    title: entry.title?.trim() ?? '',
    agent,
    model,
    project: projectName(project) || workspaceId,
    live: Boolean(entry.live),
    busy: Boolean(entry.busy),
    lastActivity,
    chat: kind === 'agent',
    ...(kind === 'shell' && { shellSid: id }),
  }
}

/** The sessions of one workspace, marked with it. */
export function tagWorkspace(workspaceId: string, entries: readonly SessionEntry[]): SessionEntry[] {
  return entries.map((entry) => ({ ...entry, workspaceId }))
}

/** Adds items to a transcript; one with a known `seq` replaces the old one. */
export function mergeThreadItems(
  items: TranscriptItem[],
  added: readonly TranscriptItem[],
): TranscriptItem[] {
  if (!added.length) return items
  const bySeq = new Map([...items, ...added].map((item) => [item.seq, item]))
  return [...bySeq.values()].sort((a, b) => a.seq - b.seq)
}

/** The transcript after one more answer of its machine. */
export function applyThreadAnswer(state: ThreadState, answer: ThreadAnswer<ThreadPage>): ThreadState {
  switch (answer.kind) {
    case 'ok': {
      const { items, next, live, busy, model, agent } = answer.value
      return {
        items: mergeThreadItems(state.items, items),
        cursor: Math.max(state.cursor, next),
        live,
        busy,
        model: model || state.model,
        agent: agent || state.agent,
        loaded: true,
        problem: null,
      }
    }
    case 'session_live':
      return { ...state, live: true, problem: null }
    case 'forbidden':
      return { ...state, problem: 'forbidden', forbiddenReason: answer.reason }
    default:
      return { ...state, problem: answer.kind }
  }
}

/** Whether reading on is pointless until something changes. */
export function threadPollStops(state: Pick<ThreadState, 'problem'>): boolean {
  return state.problem === 'too_old' || state.problem === 'forbidden'
}

/** Whose bubble shows a transcript item. */
export function bubbleSide(kind: string): 'me' | 'agent' | 'tool' | 'system' {
  switch (kind) {
    case 'user':
      return 'me'
    case 'assistant':
      return 'agent'
    case 'tool':
    case 'tool_result':
      return 'tool'
    default:
      return 'system'
  }
}
