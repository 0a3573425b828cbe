/*
 * Boils a machine's raw status and open asks down to the few values that a lock screen shows.
 * Sessions are read into known agents and counted; face and headline are then chosen by two
 * separate orders of precedence. The comparison at the end tells whether a new island differs in
 * more than its time.
 */
import { fieldsOf } from '../json'
import { field, isTrue, list, mapped, or, record, text } from '../read'

export type IslandFace = 'wait' | 'puzzled' | 'think' | 'calm' | 'sleep'

/** What a lock screen shows of a machine's agents. */
export interface Island {
  agents: number
  working: number
  /** Waiting agents and open asks. */
  asking: number
  online: boolean
  face: IslandFace
  headline: string
  /** Seconds since the start of 2001 in UTC, as live activities count time. */
  updatedAt: number
}

const EPOCH_2001_S = 978_307_200

const TOOLS = new Map([
  ['claude', 'Claude Code'],
  ['codex', 'Codex'],
  ['gemini', 'Gemini'],
  ['grok', 'Grok'],
  ['box', 'Box'],
])

const agent = mapped(
  record({ cmd: text, scope: or(text, ''), busy: isTrue, waiting: isTrue }),
  ({ cmd, ...rest }) => {
    // A command that is not in `TOOLS`, such as `bash`, yields nothing and drops out of the list,
    // so it counts neither as an agent nor as working.
    const who = TOOLS.get(cmd)
    return who ? { who, ...rest } : undefined
  },
)

export function islandFace(asking: number, working: number, agents: number, online: boolean): IslandFace {
  // Something that waits for the person outranks even a lost connection, since asks can be open
  // while no sessions are known.
  if (asking > 0) return 'wait'
  if (!online) return 'puzzled'
  if (working > 0) return 'think'
  return agents > 0 ? 'calm' : 'sleep'
}

function asksLine(asks: unknown[], detail: boolean): string {
  // The caller makes sure that there is at least one ask. The entries are unread data: `null`
  // still counts as a request, just without a subject.
  const { subject, block } = fieldsOf(asks[0])
  const about = text(subject)?.trim() || text(block)?.trim()
  if (detail && about) return `needs your decision: ${about}`
  return asks.length === 1 ? '1 request needs your decision' : `${asks.length} requests need your decision`
}

/** With `detail`, the headline names what is asked, which a lock screen then shows to anybody. */
export function islandState(
  status: unknown,
  openAsks: unknown,
  machineName: string,
  now: number,
  { detail = false }: { detail?: boolean } = {},
): Island {
  const sessions = field('sessions', list(agent))(status)
  // No readable list of sessions means offline, while an empty list comes from a machine that
  // answers and has no agents.
  const online = sessions !== undefined
  const agents = sessions ?? []
  const asks = Array.isArray(openAsks) ? openAsks : []
  const waiting = agents.filter((one) => one.waiting)
  const working = agents.filter((one) => one.busy && !one.waiting).length
  const asking = waiting.length + asks.length

  const headline = () => {
    // Unlike the face, the headline puts the lost connection before open asks.
    if (!online) return `${machineName} is not responding`
    if (asks.length > 0) return asksLine(asks, detail)
    const [first] = waiting
    if (first) return `${first.who} is waiting for you${detail && first.scope ? ` · ${first.scope}` : ''}`
    if (working > 0) return working === 1 ? '1 agent is working' : `${working} agents are working`
    return agents.length > 0 ? 'agents are waiting for tasks' : `all quiet on ${machineName}`
  }

  return {
    agents: agents.length,
    working,
    asking,
    online,
    face: islandFace(asking, working, agents.length, online),
    headline: headline(),
    updatedAt: now / 1000 - EPOCH_2001_S,
  }
}

/**
 * `updatedAt` is not compared, because it moves with the clock and would make an unchanged island
 * look new.
 */
const COMPARED = ['agents', 'working', 'asking', 'online', 'face', 'headline'] as const

export const sameIsland = (a: Island | null | undefined, b: Island): boolean =>
  !!a && COMPARED.every((name) => a[name] === b[name])
