/*
 * Reads the terminals of one runner or of the whole fleet and orders them by how much they want
 * attention. `askTerms` does the request for both; the single reader turns a failure into null,
 * while in the fleet `fanOut` leaves the failed machine silent. `TERM_STATES` is shared by the
 * counting and the sorting, so its order decides the order of the list. The fleet reader tags each
 * terminal with its machine before it merges and sorts them.
 */
import { timeOf } from '../../agents/newestFirst'
import type { Transport } from '../../bridge'
import { encoded } from '../../http'
import type { Peer } from '../../peer'
import { block, isTrue, list, maybe, number, or, type Read, record, rows, text } from '../../read'
import { byCodeUnits } from '../../text/codeUnits'
import { nodeProxyURL } from '../nodes'
import {
  DEFAULT_BATCH,
  type FleetMachine,
  type FleetOptions,
  fanOut,
  fleetMachine,
  fleetPeer,
} from './fanOut'

export const TERMS_FANOUT = DEFAULT_BATCH

/** In the order in which they want the person's attention. */
export const TERM_STATES = ['waiting', 'working', 'quiet', 'ended'] as const

/**
 * An entry needs a `sid`; the other named fields may be missing. Fields that are not named here
 * are kept.
 */
const terminal = record(
  {
    sid: text,
    state: maybe(text),
    cpu: maybe(number),
    quietMs: maybe(number),
    started: maybe(text),
    ended: maybe(text),
    machine: maybe(text),
  },
  { keepRest: true },
)
type Terminal = Read<typeof terminal>

const count = or(number, 0)
const summary = record({ waiting: count, working: count, quiet: count, ended: count })
type Summary = Read<typeof summary>

/**
 * The summary may be missing here; `askTerms` fills it in, which is why `TermsAnswer` can require
 * it.
 */
const termsAnswer = record({ terminals: list(terminal), summary: maybe(summary), runnerSilent: isTrue })
export type TermsAnswer = Required<Read<typeof termsAnswer>>

export type FleetTerminal = Terminal & { machineId: string; machine: string }

export interface TermsMachine extends FleetMachine {
  terminals?: FleetTerminal[]
  summary?: Summary
}

export interface FleetTerms {
  machines: TermsMachine[]
  terminals: FleetTerminal[]
  waiting: number
}

interface TermsOptions {
  transport?: Transport
  /** Also the terminals that have ended. */
  closed?: boolean
  scope?: string
}

export function sumOf(terminals: readonly Pick<Terminal, 'state'>[]): Summary {
  const sum = { waiting: 0, working: 0, quiet: 0, ended: 0 }
  for (const { state } of terminals) {
    // An unknown state ranks one past the end of the list, so the lookup gives undefined and the
    // terminal is not counted.
    const known = TERM_STATES[stateRank(state)]
    if (known) sum[known] += 1
  }
  return sum
}

/**
 * Unknown and missing states get 4, behind "ended" with 3.
 */
export function stateRank(state: string | undefined): number {
  const rank = (TERM_STATES as readonly unknown[]).indexOf(state)
  return rank < 0 ? TERM_STATES.length : rank
}

/** Among terminals of one state the lower number comes first. */
function placeInState({ state, cpu = 0, quietMs = 0, ended, started }: Terminal): number {
  // Negated so that the busiest comes first: -40 sorts before -5.
  if (state === 'working') return -cpu
  // The terminal that fell quiet most recently comes first.
  if (state === 'waiting' || state === 'quiet') return quietMs
  // Negated so that the latest end comes first; the start stands in when no end is given.
  return state === 'ended' ? -timeOf(ended || started) : 0
}

/**
 * Gives a new array. The last comparison, by `sid`, keeps ties in the same order whatever order
 * the machines answered in.
 */
export const sortTerms = <T extends Terminal>(terminals: readonly T[]): T[] =>
  [...terminals].sort(
    (a, b) =>
      stateRank(a.state) - stateRank(b.state) ||
      placeInState(a) - placeInState(b) ||
      byCodeUnits(a.sid, b.sid),
  )

export const waitingLabel = (waiting: number): string => (waiting > 0 ? `${waiting} waiting` : '')

async function askTerms(runner: Peer, { closed, scope }: TermsOptions): Promise<TermsAnswer> {
  const answer = await runner.json('GET', '/terms', { query: { closed, scope }, read: termsAnswer })
  // A summary sent by the runner is taken as it is; otherwise the listed terminals are counted.
  return { ...answer, summary: answer.summary ?? sumOf(answer.terminals) }
}

/** The terminals of one runner; null when it does not tell them. */
export async function listTermsAt(
  base: string,
  token: string,
  options: TermsOptions = {},
): Promise<TermsAnswer | null> {
  const runner = fleetPeer(base, token, options.transport)
  // Without a base nothing is sent, and the answer is null just as after a failure.
  return runner.base ? askTerms(runner, options).catch(() => null) : null
}

export const listTerms = (origin: string, token: string, id: string, options?: TermsOptions) =>
  listTermsAt(nodeProxyURL(origin, id), token, options)

/** The last lines of a terminal, and whether they hold secrets; null when the machine does not tell them. */
export const readTermTail = (
  origin: string,
  token: string,
  id: string,
  sid: string,
  lines = 40,
  transport?: Transport,
) =>
  fleetPeer(nodeProxyURL(origin, id), token, transport)
    .json('GET', encoded`/terms/${sid}/tail?lines=${lines}`, {
      read: block({ lines: rows(text), secrets: isTrue }),
    })
    .catch(() => null)

/** The terminals of all machines, those that wait for the person first. */
export async function readFleetTerms(
  origin: string,
  token = '',
  { limit = TERMS_FANOUT, ...options }: FleetOptions & TermsOptions = {},
): Promise<FleetTerms> {
  const machines = await fanOut<TermsMachine>(origin, token, {
    transport: options.transport,
    limit,
    describe: fleetMachine,
    // Nothing is caught here: a rejection reaches `fanOut`, which keeps the machine as silent and
    // without terminals.
    async ask(runner, { id, name }) {
      const { terminals, summary } = await askTerms(runner, options)
      // The name from the node list wins over the one that the terminal reports, and the id is the
      // last resort. `machineId` stays exact where two machines share a name.
      const tagged = terminals.map((one) => ({ ...one, machineId: id, machine: name || one.machine || id }))
      return { outcome: 'terms', terminals: tagged, summary }
    },
  })
  // Sorted only after the merge, so a waiting terminal of the last machine still precedes a
  // working one of the first.
  const terminals = sortTerms(machines.flatMap((machine) => machine.terminals ?? []))
  // Counted from the merged list and not from the machines' own summaries, so it agrees with the
  // terminals that are returned.
  return { machines, terminals, waiting: sumOf(terminals).waiting }
}
