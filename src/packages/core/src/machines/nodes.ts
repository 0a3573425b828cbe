import { baseOf, encoded } from '../http'
import { type PageStorage, pageStorage, readStored } from '../page'
import {
  asSent,
  block,
  dictionary,
  filled,
  flag,
  isTrue,
  list,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  record,
  rows,
  text,
  word,
} from '../read'

/** One agent command-line tool on a machine; it is ready when installed and authenticated. */
export const agentCliState = record(
  {
    installed: (value) => Boolean(value),
    authenticated: maybe(flag),
    authMethod: maybe(text),
    version: maybe(text),
    runtime: maybe(text),
    loginSupported: maybe(flag),
    logoutSupported: maybe(flag),
    note: maybe(text),
    /** Where the tool is signed in with several accounts. */
    accounts: maybe(list(record({ id: text, label: text, authenticated: isTrue }))),
  },
  { keepRest: true },
)
export type AgentCliState = Read<typeof agentCliState>

/** A space that machines are paired in; nulls for the personal one. */
const space = record({ id: or(text, null), name: or(text, null) })

/** A paired machine as the hub lists it. */
export const nodeRecord = record({
  id: filled,
  name: maybe(text),
  os: maybe(text),
  arch: maybe(text),
  /** The agent command-line tools found on the machine, by name. */
  providers: maybe(dictionary(agentCliState)),
  createdAt: or(number, 0),
  lastSeen: maybe(number),
  online: isTrue,
  /** "asleep" while the machine sleeps. */
  state: maybe(text),
  /** "pending", "approved" or "revoked". A missing status means approved, so an unreadable one must not go missing. */
  status: maybe((value) => (value === undefined ? undefined : (text(value) ?? 'pending'))),
  canWake: maybe(flag),
  /** "work", or "client:" and a zone; anything else is a personal machine. */
  privacy: maybe(text),
  space: maybe(space),
  roles: maybe(list(text)),
  expect: maybe(text),
})
export type NodeRecord = Read<typeof nodeRecord>

export const nodeListing = block({
  devices: rows(nodeRecord),
  /** The space whose machines these are. */
  workspace: maybe(space),
  /** How many machines the person has in other spaces. */
  elsewhere: rows(record({ id: maybe(or(text, null)), name: or(text, null), devices: number })),
})
export type NodeListing = Read<typeof nodeListing>

/** A one-time code that pairs a new machine. */
export const pairOffer = record({
  pairCode: filled,
  expiresAt: number,
  /** For macOS and Linux; empty when the hub offers none. */
  installCommand: or(text, ''),
  installCommandWindows: maybe(text),
  space: maybe(space),
})
export type PairOffer = Read<typeof pairOffer>

export const nodePresenceRecord = record({
  online: isTrue,
  /** Since when the machine is on the air, or when it last was. */
  since: or(number, null),
  onlineDayMs: or(number, 0),
  onlineWeekMs: or(number, 0),
  spans: rows(asSent<unknown>),
  recording: isTrue,
})
export type NodePresence = Read<typeof nodePresenceRecord>

export const nodeSettings = block({
  presenceHistory: isTrue,
  /** The machine that the person prefers on all devices; empty for none. */
  preferredNodeId: or(text, ''),
})
export type NodeSettings = Read<typeof nodeSettings>

const nodeLane = record(
  {
    id: filled,
    effects: rows(text),
    classes: maybe(list(text)),
    where: maybe(text),
    /** The lane sends data off the machine. */
    egress: maybe(flag),
  },
  { keepRest: true },
)
export type NodeLane = Read<typeof nodeLane>

/** Where a machine's work may run. */
export const nodeLanes = record({
  name: maybe(text),
  prefer: maybe(text),
  denyEgress: maybe(flag),
  lanes: rows(nodeLane),
})
export type NodeLanes = Read<typeof nodeLanes>

/** A runner call that the hub makes on a machine once it is on the air. */
export interface NodeTaskRequest {
  method: string
  path: string
  /** The body of the runner call, as JSON text. */
  body: string
  /** The line that the person sees for this task. */
  note: string
  kind?: string
}

export const nodeTask = record({
  id: filled,
  method: or(text, ''),
  path: or(text, ''),
  note: or(text, ''),
  kind: maybe(text),
  createdAt: or(number, 0),
  status: or(word<'queued' | 'running' | 'done' | 'cancelled' | 'lost' | 'failed'>, 'failed'),
  error: maybe(text),
})
export type NodeTask = Read<typeof nodeTask>

/** Any success means that the task is queued: told of a failure, the person would queue it a second time. */
export const queuedNodeTask = block({ task: maybe(nodeTask), delivered: isTrue })
export type QueuedNodeTask = Read<typeof queuedNodeTask>

export const nodeWake = record({
  status: or(oneOf('magic_packet_sent', 'already_online'), 'magic_packet_sent'),
  /** The machine that sent the wake packet. */
  via: maybe(text),
})
export type NodeWake = Read<typeof nodeWake>

export type NodeExpect = 'always' | 'sometimes'

/** The page storage key of the selected machine. */
export const SELECTED_NODE_KEY = 'crv.node.id'

export const NODE_ROLES = ['builds', 'ci'] as const

export type NodeRole = (typeof NODE_ROLES)[number]

/** The address under which the service relays requests to a machine's runner; a runner path can follow. */
export function nodeProxyURL(origin: string, id: string): string {
  return baseOf(origin) + encoded`/api/nodes/${id}/proxy`
}

export function nodeState(node: Pick<NodeRecord, 'online' | 'state'>): 'online' | 'asleep' | 'offline' {
  if (node.online) return 'online'
  return node.state === 'asleep' ? 'asleep' : 'offline'
}

export function nodeStatus(node: Pick<NodeRecord, 'status'>): 'pending' | 'approved' | 'revoked' {
  if (node.status === undefined) return 'approved'
  return node.status === 'approved' || node.status === 'revoked' ? node.status : 'pending'
}

export function nodeRoles(node: Pick<NodeRecord, 'roles'>): NodeRole[] {
  return rows(oneOf(...NODE_ROLES))(node.roles)
}

/** How often the person expects the machine to be there. */
export function nodeExpect(node: Pick<NodeRecord, 'expect'>): NodeExpect {
  return node.expect === 'always' ? 'always' : 'sometimes'
}

/** The machine that the web and desktop front ends have selected; empty for none. */
export function selectedNodeId(storage: PageStorage | null = pageStorage()): string {
  return readStored(storage, SELECTED_NODE_KEY)?.trim() ?? ''
}

export function selectNode(id: string, storage: PageStorage | null = pageStorage()): void {
  try {
    if (id) storage?.setItem(SELECTED_NODE_KEY, id)
    else storage?.removeItem?.(SELECTED_NODE_KEY)
  } catch {
    // A page without working storage simply forgets the selection.
  }
}
