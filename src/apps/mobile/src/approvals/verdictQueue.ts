import { isSameGate } from '@corvane/core/approvals/gates'
import type { GateRequest } from '../data/gates'
import type { Ask, AskVerdict } from './asks'

export const MAX_QUEUED_AGE_MS = 24 * 3_600_000

/** The person's answer to a gate request. */
export interface GateVerdict {
  approved: boolean
  /** With a denial: what should be different. */
  changes?: string
  /** "session" allows this kind of effect for the rest of the agent's session. */
  contract?: string
}

/** A verdict that was given without a network. */
export interface QueuedVerdict {
  key: string
  kind: 'ask' | 'gate'
  id: string
  nodeId?: string
  lane?: string
  subject: string
  verdict: AskVerdict & GateVerdict
  /** When the person gave it. */
  at: number
  expiresAt?: number
  /** The gate request's own time: a machine may ask again under the same id. */
  asked?: string
  /** It was sent, and no answer came: it may have arrived. */
  tried?: boolean
}

/** The last good view, which is shown while offline. */
export interface ApprovalsSnapshot {
  at: number
  asks: readonly Ask[]
  gate: readonly GateRequest[]
}

/** "earlier": answered already, perhaps by the same verdict when it was first sent. */
type FlushOutcome = 'sent' | 'earlier' | 'expired' | 'gone' | 'failed'

interface FlushResult extends Record<FlushOutcome, number> {
  /** The keys of the entries that are finished. */
  done: string[]
  stillOffline: boolean
}

export interface FlushNotice {
  kind: FlushOutcome
  count: number
}

export const askKey = (id: string): string => `ask:${id}`

export const gateKey = ({
  nodeId = '',
  lane = '',
  id,
}: Pick<QueuedVerdict, 'nodeId' | 'lane' | 'id'>): string => `gate:${nodeId}:${lane}:${id}`

/** Changes with what a gate request asks: under one id a machine may ask anew, also for something else. */
export const gateFace = (request: GateRequest): string =>
  JSON.stringify([gateKey(request), request.subject, request.at, request.state])

/** The verdict that was given last for one thing wins, and moves to the end. */
export function enqueue(queue: readonly QueuedVerdict[], entry: QueuedVerdict): readonly QueuedVerdict[] {
  const isOutdated = queue.some(({ key, at }) => key === entry.key && at > entry.at)
  return isOutdated ? queue : [...queue.filter(({ key }) => key !== entry.key), entry]
}

/** Whether a verdict still waits as it was given, and was neither cancelled nor replaced. */
export const isQueued = (queue: readonly QueuedVerdict[], { key, at }: QueuedVerdict): boolean =>
  queue.some((entry) => entry.key === key && entry.at === at)

/** How long a list may go on holding what has been answered. */
const LAG_MS = 120_000

export type Answered = Pick<QueuedVerdict, 'key' | 'subject' | 'asked' | 'at'>

export const stillLagging = (answered: readonly Answered[], now: number): readonly Answered[] =>
  answered.filter(({ at }) => now - at < LAG_MS)

/** A view without what has been answered already. */
export function unanswered({ asks, gate }: Omit<ApprovalsSnapshot, 'at'>, verdicts: readonly Answered[]) {
  const isAnswered = (request: GateRequest) =>
    verdicts.some(
      ({ key, subject, asked }) => key === gateKey(request) && isSameGate(request, { subject, at: asked }),
    )
  return {
    asks: asks.filter(({ id }) => !verdicts.some(({ key }) => key === askKey(id))),
    gate: gate.filter((request) => !isAnswered(request)),
  }
}

export const pendingOf = (
  snapshot: ApprovalsSnapshot | null,
  queue: readonly QueuedVerdict[],
): ApprovalsSnapshot | null => snapshot && { at: snapshot.at, ...unanswered(snapshot, queue) }

export const stillDue = ({ at, expiresAt }: QueuedVerdict, now: number): boolean =>
  now - at <= MAX_QUEUED_AGE_MS && !(Number.isFinite(expiresAt) && expiresAt! <= now)

type Failure = { status?: unknown; name?: unknown; code?: unknown; message?: unknown } | null | undefined

// "fetch failed" is how the phone's own client begins every failure of the transport; "connection_timeout" is ours.
const LOST_NETWORK =
  /network request failed|failed to fetch|fetch failed|load failed|networkerror|internet connection appears to be offline|timed out|connection_timeout/i

/** Whether nobody was reached. A peer that answered with a status has refused, whatever its words. */
export function isNetworkFailure(error: unknown): boolean {
  const failure = error as Failure
  if (!failure || typeof failure.status === 'number') return false
  return failure.name === 'AbortError' || LOST_NETWORK.test(String(failure.message || failure))
}

/** The session has ended: the verdict waits until its owner has signed in again. */
const isSignedOutFailure = (error: unknown): boolean => (error as Failure)?.status === 401

export function isGoneFailure(error: unknown): boolean {
  const failure = error as Failure
  return failure?.code === 'unknown_approval' || failure?.message === 'ask_answered_elsewhere'
}

/** The queue as it changes while a flush waits for the network. */
interface LiveQueue {
  /** Runs the work while nobody else sends or cancels the entry. */
  alone(entry: QueuedVerdict, work: () => Promise<boolean>): Promise<boolean>
  /** False for an entry that was cancelled, replaced or sent elsewhere, or whose owner has left. */
  holds(entry: QueuedVerdict): Promise<boolean>
  settle(entry: QueuedVerdict, outcome: FlushOutcome): Promise<void>
}

/** Sends the queue, oldest first, until the network is lost. A refused entry is done, unless the session has ended. */
export async function flushQueue(
  queue: readonly QueuedVerdict[],
  now: number,
  send: (entry: QueuedVerdict) => Promise<unknown>,
  live?: LiveQueue,
): Promise<FlushResult> {
  const result: FlushResult = {
    done: [],
    sent: 0,
    earlier: 0,
    expired: 0,
    gone: 0,
    failed: 0,
    stillOffline: false,
  }

  /** False when the network is lost. */
  async function handle(entry: QueuedVerdict): Promise<boolean> {
    if (live && !(await live.holds(entry))) return true
    let outcome: FlushOutcome = stillDue(entry, now) ? 'sent' : 'expired'
    try {
      if (outcome === 'sent') await send(entry)
    } catch (failure) {
      if (isSignedOutFailure(failure)) return true
      if (isNetworkFailure(failure)) return false
      outcome = isGoneFailure(failure) ? (entry.tried ? 'earlier' : 'gone') : 'failed'
    }
    result[outcome] += 1
    result.done.push(entry.key)
    await live?.settle(entry, outcome)
    return true
  }

  for (const entry of [...queue].sort((a, b) => a.at - b.at)) {
    const isOnline = await (live ? live.alone(entry, () => handle(entry)) : handle(entry))
    if (!isOnline) return { ...result, stillOffline: true }
  }
  return result
}

/** What to tell the person after a flush: the worst outcome and its count. */
export function noticeOf(result: FlushResult): FlushNotice | null {
  const kind = (['failed', 'expired', 'gone', 'earlier', 'sent'] as const).find(
    (outcome) => result[outcome] > 0,
  )
  return kind ? { kind, count: result[kind] } : null
}
