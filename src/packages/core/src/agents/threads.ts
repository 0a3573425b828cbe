import type { Transport } from '../bridge'
import { encoded } from '../http'
import { type DoorAnswer, type DoorRefusal, runnerDoors } from '../machines/doors'
import type { Answer } from '../peer'
import {
  asSent,
  block,
  either,
  field,
  filled,
  flag,
  list,
  mapped,
  maybe,
  number,
  or,
  type Read,
  record,
  rows,
  text,
  where,
  word,
} from '../read'

/** One conversation or shell of a machine, as its runner lists it; more fields may come. */
const sessionEntry = record(
  {
    /** For a shell, the id of the live terminal. */
    id: filled,
    workspaceId: maybe(text),
    /** A "record" is an ended session that stays listed. */
    kind: or(word<'agent' | 'shell' | 'record'>, ''),
    title: maybe(text),
    agent: or(text, ''),
    /** The agent that runs the conversation, where it differs from `agent`. */
    threadAgent: maybe(text),
    model: maybe(text),
    /** The project's path on the machine. */
    project: maybe(text),
    branch: maybe(text),
    /** Open in a terminal on the machine. */
    live: maybe(flag),
    busy: maybe(flag),
    /** An ISO text. */
    lastActivity: maybe(text),
    preview: maybe(text),
  },
  { keepRest: true },
)
export type SessionEntry = Read<typeof sessionEntry>

export const sessionList = field('sessions', rows(sessionEntry))

const transcriptItem = record(
  {
    /** Grows along the transcript and tells its entries apart. */
    seq: number,
    at: maybe(text),
    kind: word<'user' | 'assistant' | 'system' | 'tool' | 'tool_result'>,
    /** For a tool call its input, which may be cut short. */
    text: or(text, ''),
    tool: maybe(text),
    failed: maybe(flag),
    event: maybe(asSent<unknown>),
  },
  { keepRest: true },
)
export type TranscriptItem = Read<typeof transcriptItem>

const positive = where(number, (amount) => amount > 0)

const contextPart = record({ name: text, tokens: number })
export type ContextPart = Read<typeof contextPart>

const contextParts = maybe(where(list(contextPart), (parts) => parts.length > 0))

/** How much of the model's context window a session uses, in tokens. */
const threadContext = record({
  used: positive,
  window: maybe(positive),
  source: or(text, 'usage'),
  parts: contextParts,
  breakdown: contextParts,
  at: maybe(text),
})
export type ThreadContext = Read<typeof threadContext>

export const contextOf = or(threadContext, null)

const threadPage = block({
  items: rows(transcriptItem),
  /** The cursor to read after next time. */
  next: maybe(number),
  live: (value) => Boolean(value),
  busy: (value) => Boolean(value),
  model: maybe(filled),
  agent: maybe(text),
  context: maybe(threadContext),
})
export type ThreadPage = Read<typeof threadPage> & { next: number }

/** Reads a page of a transcript that was asked for after `cursor`. */
export const threadPageOf = (payload: unknown, cursor: number): ThreadPage => ({
  next: cursor,
  ...threadPage(payload),
})

/** Some runners send ids as numbers. */
const idText = or(either(text, mapped(number, String)), '')

type ThreadRefusal = Extract<DoorRefusal, { kind: 'too_old' | 'session_live' | 'forbidden' }>
type CodedRefusal = Extract<DoorRefusal, { kind: 'refused' }>
type Adopted = Extract<DoorRefusal, { kind: 'already_adopted' }>

export type ThreadAnswer<T> = ThreadRefusal | DoorAnswer<T, 'unreachable'>

function threadRules({ status, code }: Answer): ThreadRefusal | null {
  if (status === 404) return { kind: 'too_old' }
  if (status === 409) return { kind: 'session_live' }
  return status === 403 ? { kind: 'forbidden', reason: code || 'forbidden' } : null
}

function coded({ ok, code, message }: Answer): CodedRefusal | null {
  return !ok && code ? { kind: 'refused', code, message } : null
}

export const sessionPath = (workspace: string, session: string) =>
  encoded`/workspaces/${workspace}/sessions/${session}`

const limited = (limit: number) => ({ query: { limit: limit > 0 && limit }, read: sessionList })

/** The sessions of one workspace. */
export async function listMachineSessions(
  base: string,
  workspace: string,
  token: string,
  limit = 0,
  transport?: Transport,
): Promise<{ kind: 'ok'; sessions: SessionEntry[] } | { kind: 'too_old' } | { kind: 'unreachable' }> {
  const machine = runnerDoors(base, token, transport, ({ status }) =>
    status === 404 ? { kind: 'too_old' } : null,
  )
  const answer = await machine.ask('GET', encoded`/workspaces/${workspace}/sessions`, limited(limit))
  return answer.kind === 'ok' ? { kind: 'ok', sessions: answer.value } : answer
}

/** The sessions of a whole machine, each with its workspace. */
export const listAllMachineSessions = (base: string, token: string, limit = 0, transport?: Transport) =>
  runnerDoors(base, token, transport, threadRules).ask('GET', '/sessions', limited(limit))

/** The next page of a transcript, after the cursor. */
export const readThread = (
  base: string,
  workspace: string,
  session: string,
  token: string,
  after = 0,
  transport?: Transport,
) =>
  runnerDoors(base, token, transport, threadRules).ask(
    'GET',
    `${sessionPath(workspace, session)}/transcript`,
    {
      query: { after },
      read: (page) => threadPageOf(page, after),
    },
  )

/** Says something to the agent of a session; the run that it gives carries the answer. */
export const sendThreadTurn = (
  base: string,
  workspace: string,
  session: string,
  token: string,
  turn: string,
  model?: string,
  transport?: Transport,
) =>
  runnerDoors(base, token, transport, threadRules).ask('POST', `${sessionPath(workspace, session)}/turn`, {
    body: { text: turn, model: model || undefined },
    read: block({ runId: idText }),
  })

/** Starts a session with its first turn. */
export const startThread = (
  base: string,
  workspace: string,
  sid: string,
  token: string,
  turn: string,
  model?: string,
  cwd?: string,
  transport?: Transport,
) =>
  runnerDoors(base, token, transport, threadRules).ask('POST', encoded`/workspaces/${workspace}/sessions`, {
    body: { sid, text: turn, model: model || undefined, cwd: cwd || undefined },
    read: block({ runId: idText, sessionId: (value) => idText(value) || sid }),
  })

/** Takes a session over into a chat. A session that has a chat already names it. */
export const adoptSession = (
  base: string,
  workspace: string,
  session: string,
  token: string,
  transport?: Transport,
) =>
  runnerDoors(base, token, transport, adoptRules).ask('POST', `${sessionPath(workspace, session)}/adopt`, {
    read: block({ id: idText, turns: or(number, 0), agent: idText }),
  })

function adoptRules(answer: Answer): ThreadRefusal | CodedRefusal | Adopted | null {
  const { status, code, message } = answer
  if (status !== 409 || code !== 'already_adopted') return threadRules(answer) ?? coded(answer)
  // The runner names the chat only at the end of its sentence.
  const end = message.lastIndexOf(': ')
  const chatId = end < 0 ? '' : message.slice(end + 2).trim()
  return /^[\w-]{1,96}$/.test(chatId) ? { kind: 'already_adopted', chatId } : coded(answer)
}

/** Makes a new chat from the turns of another up to `atTurn`. */
export async function branchChat(
  base: string,
  chatId: string,
  atTurn: number,
  token: string,
  transport?: Transport,
): Promise<ThreadAnswer<unknown> | CodedRefusal> {
  if (!chatId) return { kind: 'unreachable' }
  const machine = runnerDoors(base, token, transport, branchRules)
  return machine.ask('POST', encoded`/chats/${chatId}/branch`, { body: { atTurn }, read: asSent })
}

function branchRules(answer: Answer): ThreadRefusal | CodedRefusal | null {
  const isOtherConflict = answer.status === 409 && answer.code && answer.code !== 'session_live'
  return isOtherConflict ? coded(answer) : (threadRules(answer) ?? coded(answer))
}

/** What a front end offers for a session. */
export function sessionAction(entry: Pick<SessionEntry, 'kind' | 'live'>): 'open' | 'continue' | 'view' {
  if (entry.live) return 'open'
  return entry.kind === 'agent' ? 'continue' : 'view'
}

/** The share of the context window in use, from 0 to 1; null when it is not known. */
export function contextShare(value: { context?: number; window?: number }): number | null {
  const { context, window } = value
  return context && window && window > 0 ? Math.min(1, context / window) : null
}
