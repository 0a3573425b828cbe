/*
 * Merges gate requests, waiting shells, open asks, pull requests to review and contracts into one
 * sorted list for the person. The sources are filtered on their own terms and mapped to a common
 * item with an id, a time, a blocking mark, the answers on offer and a ref to the original. Asks
 * are first folded by thread, and dropped when too old. An item without answers of its own carries
 * a link instead, where the person deals with it. Nothing is sent from here; the result is rebuilt
 * from the sources on each call.
 */
import { timeOf } from '../agents/newestFirst'
import type { Ask } from './asks'
import { expiryWords } from './expiry'
import { EFFECTS_LANE, expiryOf, type OpenGate } from './gates'
import { foldAsks, foldedAskItem } from './loopAsks'
import { type LoopItem, option, present } from './loopItem'

export { GATEWAY_HOST as LOOP_GATEWAY_HOST } from './asks'

export const CODE_RULES_HREF = '#view:code-rules'
export const LOOP_STALE_MS = 7 * 24 * 3_600_000
export const GATE_EXPIRED_DETAIL = 'The ten minute window closed. Ask again, then answer.'

export interface LoopShell {
  sid: string
  name?: string
  cmd?: string
  preview?: string
  scope?: string
  waiting: boolean
}

export interface LoopPull {
  number: number
  title: string
  repo?: string
  author?: string
  url: string
  updatedAt?: string
  reviewRequested: boolean
  /** "open" when missing. */
  state?: string
}

export interface LoopContracts {
  repo: string
  drafts: number
  /** The file cannot be read. */
  broken: boolean
}

export interface LoopSources {
  requests?: readonly OpenGate[]
  shells?: readonly LoopShell[]
  asks?: readonly Ask[]
  pulls?: readonly LoopPull[]
  contracts?: readonly LoopContracts[]
  /** Without it no ask is dropped for its age. */
  now?: number
}

const DENY = option('deny', 'Deny', 'stop')

function gateState(request: OpenGate): Pick<LoopItem, 'detail' | 'answers' | 'orphaned' | 'expired'> {
  // Has to come before the check for expiry: a request can be both, and with its run gone there is
  // nobody for whom asking again would help. It can just be dismissed.
  if (request.orphaned)
    return { orphaned: true, detail: 'Its run is gone', answers: [option('deny', 'Dismiss')] }
  if (request.state === 'expired') {
    return { expired: true, detail: GATE_EXPIRED_DETAIL, answers: [option('renew', 'Ask again', 'go')] }
  }
  if (request.lane !== EFFECTS_LANE) return { answers: [option('allow', 'Allow', 'go'), DENY] }
  const expiry = expiryOf(request)
  // A request without a readable expiry gets no detail, rather than words about a time that is not
  // known.
  return {
    ...(expiry !== null && { detail: expiryWords(expiry, Date.now()) }),
    answers: [
      option('allow', 'Allow once', 'go'),
      option('session', 'This session', 'go'),
      DENY,
      option('always', 'Always here'),
    ],
  }
}

function gateItem(request: OpenGate): LoopItem {
  const { id, lane, who, level } = request
  // An id is unique within its lane alone, so the lane is part of the key.
  return {
    id: `gate:${lane}:${id}`,
    source: 'gate',
    kind: 'approval',
    title: request.subject || 'A request',
    ...present({ who, where: lane }),
    at: timeOf(request.at),
    blocking: !request.orphaned,
    ...gateState(request),
    ...(typeof level === 'number' && { level }),
    ref: { id, lane },
  }
}

/**
 * A shell tells no time, so 0 puts it ahead of blocking items with a later one. It has no answers
 * here, as the person replies in the terminal that the link opens.
 */
function shellItem({ sid, name, cmd, preview, scope }: LoopShell): LoopItem {
  const who = name || cmd || 'Agent'
  return {
    id: `shell:${sid}`,
    source: 'shell',
    kind: 'question',
    title: `${who} asks you`,
    ...present({ detail: preview?.trim(), who, where: scope }),
    at: 0,
    blocking: true,
    answers: [],
    open: `/terminals#&term=${encodeURIComponent(sid)}`,
    ref: { id: sid },
  }
}

function pullItem({ number, title, repo, author, url, updatedAt }: LoopPull): LoopItem {
  return {
    id: `pull:${repo ? `${repo}#` : ''}${number}`,
    source: 'pull',
    kind: 'review',
    title,
    detail: `Pull request #${number}${author ? ` by ${author}` : ''}`,
    ...present({ who: author, where: repo }),
    at: timeOf(updatedAt),
    blocking: false,
    answers: [],
    open: url,
    ref: { id: String(number) },
  }
}

/**
 * An unreadable file takes precedence over the count, which then says nothing useful, and the hint
 * to read the rules is emptied with it.
 */
function contractsItem({ repo, drafts, broken }: LoopContracts): LoopItem {
  const waiting = `${drafts} ${drafts === 1 ? 'contract waits' : 'contracts wait'} for your confirm`
  return {
    id: `contracts:${repo}`,
    source: 'contracts',
    kind: 'contract',
    title: broken ? 'The contracts file cannot be read' : waiting,
    ...present({
      detail: broken ? '' : 'Read each rule in plain words, then confirm or reject it',
      where: repo,
    }),
    at: 0,
    blocking: false,
    answers: [],
    open: CODE_RULES_HREF,
    ref: { id: repo },
  }
}

/**
 * The first sort key: ordinary items 0, contracts 1, orphans 2. It outranks blocking and age, so
 * an old orphan cannot climb up.
 */
const groupOf = ({ orphaned, source }: LoopItem) => (orphaned ? 2 : Number(source === 'contracts'))

/** Everything that waits for the person in one list: what holds an agent up comes first, then the oldest. */
export function loopOf({ requests, shells, asks, pulls, contracts, now }: LoopSources): LoopItem[] {
  // A time of 0 stands for an unknown one and is kept, or undated asks would look decades old and
  // vanish. An age of exactly seven days still counts as fresh.
  const isFresh = ({ at }: LoopItem) => now === undefined || at === 0 || now - at <= LOOP_STALE_MS
  // A missing status counts as open. Answered asks have to go before the folding, or one of them
  // could become the head of a thread that still waits.
  const openAsks = (asks ?? []).filter(({ id, status }) => id && (status ?? 'open') === 'open')
  // Freshness is tested after the folding, so a thread is judged by its folded item and not ask by
  // ask. Sorting is stable: items equal in group, blocking and time keep the order of the sources
  // here.
  return [
    ...(requests ?? []).filter(({ id, lane }) => id && lane).map(gateItem),
    ...(shells ?? []).filter(({ sid, waiting }) => sid && waiting).map(shellItem),
    ...foldAsks(openAsks).map(foldedAskItem).filter(isFresh),
    ...(pulls ?? [])
      .filter((pull) => pull.reviewRequested === true && (pull.state ?? 'open') === 'open')
      .map(pullItem),
    ...(contracts ?? []).filter(({ drafts, broken }) => drafts > 0 || broken).map(contractsItem),
  ].sort((a, b) => groupOf(a) - groupOf(b) || Number(b.blocking) - Number(a.blocking) || a.at - b.at)
}
