import {
  bridgedFetch,
  openRunnerEventSource,
  platformFetch,
  type RunnerEventSource,
  streamsOverBridge,
  type Transport,
} from '../bridge'
import { baseOf, bearer, joinHeaders, jsonRequest, readBody } from '../http'
import { type Fields, fieldsOf, isFields, listOf, numberOf, parseJson, textOf, withoutGaps } from '../json'
import type { DoorAnswer, DoorRefusal } from '../machines/doors'
import { streamBlocks } from './streamBlocks'

/** One conversation or shell of a machine, as its runner lists it; more fields may come. */
export interface SessionEntry {
  /** For a shell, the id of the live terminal. */
  id: string
  workspaceId?: string
  /** A "record" is an ended session that stays listed. */
  kind: 'agent' | 'shell' | 'record'
  title?: string
  agent: string
  /** The agent that runs the conversation, where it differs from `agent`. */
  threadAgent?: string
  model?: string
  /** The project's path on the machine. */
  project?: string
  branch?: string
  /** Open in a terminal on the machine. */
  live?: boolean
  busy?: boolean
  /** An ISO text. */
  lastActivity?: string
  preview?: string
}

export interface TranscriptItem {
  /** Grows along the transcript and tells its entries apart. */
  seq: number
  at?: string
  kind: 'user' | 'assistant' | 'system' | 'tool' | 'tool_result'
  /** For a tool call its input, which may be cut short. */
  text: string
  tool?: string
  failed?: boolean
  event?: unknown
}

export interface ThreadPage {
  items: TranscriptItem[]
  /** The cursor to read after next time. */
  next: number
  live: boolean
  busy: boolean
  model?: string
  agent?: string
  context?: ThreadContext
}

/** How much of the model's context window a session uses, in tokens. */
export interface ThreadContext {
  used: number
  window?: number
  source: string
  parts?: ContextPart[]
  breakdown?: ContextPart[]
  at?: string
}

export interface ContextPart {
  name: string
  tokens: number
}

type ThreadRefusal = Extract<DoorRefusal, { kind: 'too_old' | 'session_live' | 'forbidden' }>
type CodedRefusal = Extract<DoorRefusal, { kind: 'refused' }>
type Adopted = Extract<DoorRefusal, { kind: 'already_adopted' }>

export type ThreadAnswer<T> = ThreadRefusal | DoorAnswer<T, 'unreachable'>

interface ThreadDoor<T, Refusal extends DoorRefusal> {
  /** What a status outside 200 to 299 means; null when the machine is simply out of reach. */
  refusal(status: number, body: Fields): Refusal | null
  read(body: Fields): T
}

async function askThread<T, Refusal extends DoorRefusal>(
  base: string,
  path: string,
  token: string,
  init: RequestInit,
  door: ThreadDoor<T, Refusal>,
  transport: Transport,
): Promise<Refusal | DoorAnswer<T, 'unreachable'>> {
  const root = baseOf(base)
  if (!root) return { kind: 'unreachable' }
  try {
    const response = await transport(root + path, {
      ...init,
      headers: joinHeaders(bearer(token), init.headers),
    })
    const body = await readBody(response)
    if (!response.ok) return door.refusal(response.status, fieldsOf(body)) ?? { kind: 'unreachable' }
    return body === null ? { kind: 'unreachable' } : { kind: 'ok', value: door.read(fieldsOf(body)) }
  } catch {
    return { kind: 'unreachable' }
  }
}

function threadRefusal(status: number, body: Fields): ThreadRefusal | null {
  if (status === 404) return { kind: 'too_old' }
  if (status === 409) return { kind: 'session_live' }
  return status === 403 ? { kind: 'forbidden', reason: textOf(body.error) ?? 'forbidden' } : null
}

function codedRefusal(body: Fields): CodedRefusal | null {
  const code = textOf(body.error)
  return code ? { kind: 'refused', code, message: textOf(body.message) ?? '' } : null
}

const sessionsPath = (workspace: string) => `/workspaces/${encodeURIComponent(workspace)}/sessions`
const sessionPath = (workspace: string, session: string) =>
  `${sessionsPath(workspace)}/${encodeURIComponent(session)}`
const limitQuery = (limit: number) => (limit > 0 ? `?limit=${limit}` : '')
const textFrom = (value: unknown) => (value === undefined || value === null ? '' : String(value))

/** The sessions of one workspace. */
export async function listMachineSessions(
  base: string,
  workspace: string,
  token: string,
  limit = 0,
  transport: Transport = bridgedFetch,
): Promise<{ kind: 'ok'; sessions: SessionEntry[] } | { kind: 'too_old' } | { kind: 'unreachable' }> {
  const path = sessionsPath(workspace) + limitQuery(limit)
  const door: ThreadDoor<SessionEntry[], { kind: 'too_old' }> = {
    refusal: (status) => (status === 404 ? { kind: 'too_old' } : null),
    read: (body) => listOf(body.sessions),
  }
  const answer = await askThread(base, path, token, {}, door, transport)
  return answer.kind === 'ok' ? { kind: 'ok', sessions: answer.value } : answer
}

/** The sessions of a whole machine, each with its workspace. */
export function listAllMachineSessions(
  base: string,
  token: string,
  limit = 0,
  transport: Transport = bridgedFetch,
): Promise<ThreadAnswer<SessionEntry[]>> {
  const door = { refusal: threadRefusal, read: (body: Fields) => listOf<SessionEntry>(body.sessions) }
  return askThread(base, `/sessions${limitQuery(limit)}`, token, {}, door, transport)
}

/** The next page of a transcript, after the cursor. */
export function readThread(
  base: string,
  workspace: string,
  session: string,
  token: string,
  after = 0,
  transport: Transport = bridgedFetch,
): Promise<ThreadAnswer<ThreadPage>> {
  const path = `${sessionPath(workspace, session)}/transcript?after=${after}`
  const door = { refusal: threadRefusal, read: (body: Fields) => threadPageOf(body, after) }
  return askThread(base, path, token, {}, door, transport)
}

/** Says something to the agent of a session; the run that it gives carries the answer. */
export function sendThreadTurn(
  base: string,
  workspace: string,
  session: string,
  token: string,
  text: string,
  model?: string,
  transport: Transport = bridgedFetch,
): Promise<ThreadAnswer<{ runId: string }>> {
  const request = jsonRequest('POST', { text, model: model || undefined })
  const door = { refusal: threadRefusal, read: (body: Fields) => ({ runId: textFrom(body.runId) }) }
  return askThread(base, `${sessionPath(workspace, session)}/turn`, token, request, door, transport)
}

/** Starts a session with its first turn. */
export function startThread(
  base: string,
  workspace: string,
  sid: string,
  token: string,
  text: string,
  model?: string,
  cwd?: string,
  transport: Transport = bridgedFetch,
): Promise<ThreadAnswer<{ runId: string; sessionId: string }>> {
  const request = jsonRequest('POST', { sid, text, model: model || undefined, cwd: cwd || undefined })
  const read = (body: Fields) => ({ runId: textFrom(body.runId), sessionId: textFrom(body.sessionId) || sid })
  return askThread(base, sessionsPath(workspace), token, request, { refusal: threadRefusal, read }, transport)
}

/** Takes a session over into a chat. A session that has a chat already names it. */
export function adoptSession(
  base: string,
  workspace: string,
  session: string,
  token: string,
  transport: Transport = bridgedFetch,
): Promise<
  | ThreadRefusal
  | CodedRefusal
  | Adopted
  | DoorAnswer<{ id: string; turns: number; agent: string }, 'unreachable'>
> {
  const refusal = (status: number, body: Fields): ThreadRefusal | CodedRefusal | Adopted | null => {
    if (status === 409 && body.error === 'already_adopted') return adoptedAlready(textOf(body.message) ?? '')
    return threadRefusal(status, body) ?? codedRefusal(body)
  }
  const read = (body: Fields) => ({
    id: textFrom(body.id),
    turns: numberOf(body.turns) ?? 0,
    agent: textFrom(body.agent),
  })
  const path = `${sessionPath(workspace, session)}/adopt`
  return askThread(base, path, token, { method: 'POST' }, { refusal, read }, transport)
}

/** The runner names the chat only at the end of its sentence. */
function adoptedAlready(message: string): Adopted | CodedRefusal {
  const end = message.lastIndexOf(': ')
  const chatId = end < 0 ? '' : message.slice(end + 2).trim()
  if (/^[\w-]{1,96}$/.test(chatId)) return { kind: 'already_adopted', chatId }
  return { kind: 'refused', code: 'already_adopted', message }
}

/** Makes a new chat from the turns of another up to `atTurn`. */
export async function branchChat(
  base: string,
  chatId: string,
  atTurn: number,
  token: string,
  transport: Transport = bridgedFetch,
): Promise<ThreadRefusal | CodedRefusal | DoorAnswer<unknown, 'unreachable'>> {
  if (!chatId) return { kind: 'unreachable' }
  const refusal = (status: number, body: Fields) => {
    const coded = codedRefusal(body)
    if (status === 409 && coded && coded.code !== 'session_live') return coded
    return threadRefusal(status, body) ?? coded
  }
  const path = `/chats/${encodeURIComponent(chatId)}/branch`
  const door = { refusal, read: (body: Fields): unknown => body }
  return askThread(base, path, token, jsonRequest('POST', { atTurn }), door, transport)
}

/** Reads a page of a transcript that was asked for after `cursor`. */
export function threadPageOf(payload: unknown, cursor: number): ThreadPage {
  const page = fieldsOf(payload)
  return withoutGaps({
    items: listOf<TranscriptItem>(page.items),
    next: numberOf(page.next) ?? cursor,
    live: Boolean(page.live),
    busy: Boolean(page.busy),
    model: textOf(page.model),
    agent: page.agent as string | undefined,
    context: contextOf(page.context) ?? undefined,
  })
}

export function contextOf(value: unknown): ThreadContext | null {
  const { used, window, source, parts, breakdown, at } = fieldsOf(value)
  const tokens = numberOf(used) ?? 0
  if (tokens <= 0) return null
  const size = numberOf(window) ?? 0
  return withoutGaps({
    used: tokens,
    window: size > 0 ? size : undefined,
    source: typeof source === 'string' ? source : 'usage',
    parts: partsOf(parts),
    breakdown: partsOf(breakdown),
    at: typeof at === 'string' ? at : undefined,
  })
}

function partsOf(value: unknown): ContextPart[] | undefined {
  const parts = listOf(value)
    .filter(isFields)
    .filter((part) => typeof part.name === 'string' && numberOf(part.tokens) !== undefined)
  return parts.length ? (parts as unknown as ContextPart[]) : undefined
}

/** The address of a session's page stream: the service's own one for a machine behind its relay. */
export function threadStreamUrl(base: string, workspace: string, session: string, after = 0): string {
  const root = baseOf(base)
  const path = `${sessionPath(workspace, session)}/transcript`
  const query = after > 0 ? `?after=${after}` : ''
  const relay = /^(.*\/api\/nodes\/[^/]+)\/proxy$/.exec(root)?.[1]
  return relay ? `${relay}${path}/events${query}` : `${root}${path}/stream${query}`
}

/** Why a page stream ended: the machine has none for this session, or it broke and may be opened again. */
export type ThreadDrop = 'missing' | 'broken'

export interface ThreadWatchHandlers {
  onPage(page: ThreadPage): void
  onDown(reason: ThreadDrop): void
}

/** Follows a session's page stream until it goes down or the returned function is called. */
export function watchThread(
  base: string,
  workspace: string,
  session: string,
  token: string,
  after: number,
  handlers: ThreadWatchHandlers,
  transport: Transport = platformFetch,
): () => void {
  if (!baseOf(base)) {
    handlers.onDown('missing')
    return () => {}
  }
  const address = threadStreamUrl(base, workspace, session, after)
  let cursor = after
  let isUp = true
  let hasPage = false

  const deliver = (data: unknown) => {
    const payload = parseJson(textFrom(data))
    if (!isUp || payload === undefined) return
    const page = threadPageOf(payload, cursor)
    cursor = page.next
    hasPage = true
    handlers.onPage(page)
  }
  const goDown = (reason: ThreadDrop = hasPage ? 'broken' : 'missing') => {
    if (!isUp) return
    isUp = false
    handlers.onDown(reason)
  }

  const end = streamsOverBridge(address)
    ? watchOverBridge(address, deliver, goDown)
    : watchOverHttp(address, token, deliver, goDown, transport)
  return () => {
    isUp = false
    end()
  }
}

function watchOverBridge(
  address: string,
  deliver: (data: unknown) => void,
  goDown: (reason?: ThreadDrop) => void,
): () => void {
  let source: RunnerEventSource
  try {
    source = openRunnerEventSource(address)
  } catch {
    goDown('missing')
    return () => {}
  }
  source.addEventListener('page', (event) => deliver(event.data))
  source.onerror = () => {
    source.close()
    goDown()
  }
  return () => source.close()
}

function watchOverHttp(
  address: string,
  token: string,
  deliver: (data: unknown) => void,
  goDown: (reason?: ThreadDrop) => void,
  transport: Transport,
): () => void {
  const stop = new AbortController()
  const read = async () => {
    let response: Response
    try {
      const headers = { ...bearer(token), accept: 'text/event-stream' }
      response = await transport(address, { headers, signal: stop.signal })
    } catch {
      return goDown('broken')
    }
    if (!response.ok || !response.body) return goDown(response.status === 404 ? 'missing' : 'broken')
    const blocks = streamBlocks((block) => {
      if (block.event?.trim() === 'page') deliver(block.data)
    })
    const reader = response.body.getReader()
    const decoder = new TextDecoder()
    try {
      for (let next = await reader.read(); !next.done; next = await reader.read()) {
        blocks.push(decoder.decode(next.value, { stream: true }))
      }
    } catch {
      // A stream that fails is as over as one that ends.
    }
    goDown()
  }
  void read()
  return () => stop.abort()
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
