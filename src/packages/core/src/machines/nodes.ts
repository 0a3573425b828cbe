import { bridgedFetch, type Transport } from '../bridge'
import { baseOf, bearer, joinHeaders, jsonRequest, readAnswer, readBody, refusalText } from '../http'
import { fieldsOf, listOf, numberOf, textOf } from '../json'
import { type PageStorage, pageStorage, readStored } from '../page'

/** One agent command-line tool on a machine; it is ready when installed and authenticated. */
export interface AgentCliState {
  installed: boolean
  authenticated?: boolean
  authMethod?: string
  version?: string
  runtime?: string
  loginSupported?: boolean
  logoutSupported?: boolean
  note?: string
}

/** A paired machine as the hub lists it. */
export interface NodeRecord {
  id: string
  name?: string
  os?: string
  arch?: string
  /** The agent command-line tools found on the machine, by name. */
  providers?: Record<string, AgentCliState>
  createdAt: number
  lastSeen?: number
  online: boolean
  /** "asleep" while the machine sleeps. */
  state?: string
  /** "pending", "approved" or "revoked"; a missing status means approved. */
  status?: string
  canWake?: boolean
  /** "work", or "client:" and a zone; anything else is a personal machine. */
  privacy?: string
  space?: { id: string | null; name: string | null }
  roles?: string[]
  expect?: string
}

export interface NodeListing {
  devices: NodeRecord[]
  /** The space whose machines these are; nulls for the personal one. */
  workspace?: { id: string | null; name: string | null }
  /** How many machines the person has in other spaces. */
  elsewhere: { id?: string | null; name: string | null; devices: number }[]
}

/** A one-time code that pairs a new machine. */
export interface PairOffer {
  pairCode: string
  expiresAt: number
  installCommand: string
  installCommandWindows?: string
  space?: { id: string | null; name: string | null }
}

export interface NodePresence {
  online: boolean
  /** Since when the machine is on the air, or when it last was. */
  since: number | null
  onlineDayMs: number
  onlineWeekMs: number
  spans: unknown[]
  recording: boolean
}

export interface NodeSettings {
  presenceHistory: boolean
  /** The machine that the person prefers on all devices; empty for none. */
  preferredNodeId: string
}

/** Where a machine's work may run. */
export interface NodeLanes {
  name?: string
  prefer?: string
  denyEgress?: boolean
  lanes: NodeLane[]
}

export interface NodeLane {
  id: string
  effects: string[]
  classes?: string[]
  where?: string
  /** The lane sends data off the machine. */
  egress?: boolean
}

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

export interface NodeTask {
  id: string
  method: string
  path: string
  note: string
  kind?: string
  createdAt: number
  status: 'queued' | 'running' | 'done' | 'cancelled' | 'lost' | 'failed'
  error?: string
}

export interface QueuedNodeTask {
  task: NodeTask
  delivered: boolean
}

export interface NodeWake {
  status: 'magic_packet_sent' | 'already_online'
  /** The machine that sent the wake packet. */
  via?: string
}

export type NodeExpect = 'always' | 'sometimes'

export type RunnerRestart = { ok: true; shells: number } | { ok: false; code: string }

/** The page storage key of the selected machine. */
export const SELECTED_NODE_KEY = 'crv.node.id'

export const NODE_ROLES = ['builds', 'ci'] as const

export type NodeRole = (typeof NODE_ROLES)[number]

/** The address under which the service relays requests to a machine's runner; a runner path can follow. */
export function nodeProxyURL(origin: string, id: string): string {
  return `${baseOf(origin)}/api/nodes/${encodeURIComponent(id)}/proxy`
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
  return listOf<string>(node.roles).filter((role): role is NodeRole => NODE_ROLES.includes(role as NodeRole))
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

// The hub's records are taken as it sends them.
async function askHub<T>(
  origin: string,
  token: string,
  path: string,
  transport: Transport,
  init: RequestInit = {},
): Promise<T> {
  const headers = joinHeaders(bearer(token), init.headers)
  const response = await transport(baseOf(origin) + path, { credentials: 'include', ...init, headers })
  if (response.ok) return (await readAnswer(response)) as T
  const said = refusalText(await readBody(response))
  throw new Error(said ?? `Corvane node service returned ${response.status}`)
}

const nodePath = (id: string, door = '') => `/api/nodes/${encodeURIComponent(id)}${door}`

export async function listNodes(
  origin: string,
  token: string,
  transport: Transport = bridgedFetch,
): Promise<NodeListing> {
  const listing = await askHub<Partial<NodeListing> | undefined>(origin, token, '/api/nodes', transport)
  return { ...listing, devices: listOf(listing?.devices), elsewhere: listOf(listing?.elsewhere) }
}

/** Asks for a code that pairs a new machine, into a space and with a profile when they are given. */
export function createNodePair(
  origin: string,
  token: string,
  space = '',
  profile = '',
  transport: Transport = bridgedFetch,
  awake = false,
): Promise<PairOffer> {
  const query = [
    space && `space=${encodeURIComponent(space)}`,
    profile && `profile=${encodeURIComponent(profile)}`,
    awake && 'awake=1',
  ].filter(Boolean)
  const path = `/api/nodes/pair${query.length ? `?${query.join('&')}` : ''}`
  return askHub(origin, token, path, transport, { method: 'POST' })
}

export function removeNode(
  origin: string,
  token: string,
  id: string,
  transport: Transport = bridgedFetch,
): Promise<void> {
  return askHub(origin, token, nodePath(id), transport, { method: 'DELETE' })
}

export function approveNode(
  origin: string,
  token: string,
  id: string,
  transport: Transport = bridgedFetch,
): Promise<void> {
  return askHub(origin, token, nodePath(id, '/approve'), transport, { method: 'POST' })
}

export function revokeNode(
  origin: string,
  token: string,
  id: string,
  transport: Transport = bridgedFetch,
): Promise<void> {
  return askHub(origin, token, nodePath(id, '/revoke'), transport, { method: 'POST' })
}

/** Restarts a machine's runner on its newest build. Never fails: a refusal comes back as its code. */
export async function restartNodeRunner(
  origin: string,
  token: string,
  id: string,
  transport: Transport = bridgedFetch,
): Promise<RunnerRestart> {
  const address = `${nodeProxyURL(origin, id)}/runner/upgrade`
  const request = { method: 'POST', credentials: 'include', headers: bearer(token) } as const
  let response: Response
  try {
    response = await transport(address, request)
  } catch {
    return { ok: false, code: 'network' }
  }
  const { shells, error } = fieldsOf(await readBody(response))
  if (response.ok) return { ok: true, shells: numberOf(shells) ?? 0 }
  return { ok: false, code: textOf(error) ?? `http_${response.status}` }
}

export function setNodeExpect(
  origin: string,
  token: string,
  id: string,
  expect: NodeExpect,
  transport: Transport = bridgedFetch,
): Promise<void> {
  return askHub(origin, token, nodePath(id), transport, jsonRequest('PATCH', { expect }))
}

export function wakeNode(
  origin: string,
  token: string,
  id: string,
  transport: Transport = bridgedFetch,
): Promise<NodeWake> {
  return askHub(origin, token, nodePath(id, '/wake'), transport, { method: 'POST' })
}

/** Since when a machine is there, and how long it was lately. */
export function nodePresence(
  origin: string,
  token: string,
  id: string,
  transport: Transport = bridgedFetch,
): Promise<NodePresence> {
  return askHub(origin, token, nodePath(id, '/presence'), transport)
}

export function nodeHubSettings(
  origin: string,
  token: string,
  transport: Transport = bridgedFetch,
): Promise<NodeSettings> {
  return askHub(origin, token, '/api/nodes/settings', transport)
}

export function setNodeHubSettings(
  origin: string,
  token: string,
  settings: Partial<NodeSettings>,
  transport: Transport = bridgedFetch,
): Promise<NodeSettings> {
  const request = jsonRequest('PUT', settings)
  return askHub(origin, token, '/api/nodes/settings', transport, request)
}

export function queueNodeTask(
  origin: string,
  token: string,
  id: string,
  task: NodeTaskRequest,
  transport: Transport = bridgedFetch,
): Promise<QueuedNodeTask> {
  const request = jsonRequest('POST', task)
  return askHub(origin, token, nodePath(id, '/tasks'), transport, request)
}

export async function listNodeTasks(
  origin: string,
  token: string,
  id: string,
  transport: Transport = bridgedFetch,
): Promise<NodeTask[] | undefined> {
  const answer = await askHub<{ tasks?: NodeTask[] }>(origin, token, nodePath(id, '/tasks'), transport)
  return answer?.tasks
}

export function cancelNodeTask(
  origin: string,
  token: string,
  id: string,
  taskId: string,
  transport: Transport = bridgedFetch,
): Promise<void> {
  const path = nodePath(id, `/tasks/${encodeURIComponent(taskId)}`)
  return askHub(origin, token, path, transport, { method: 'DELETE' })
}

export function nodePower(
  origin: string,
  token: string,
  id: string,
  transport: Transport = bridgedFetch,
): Promise<unknown> {
  return askHub(origin, token, nodePath(id, '/proxy/power'), transport)
}

export function sleepNode(
  origin: string,
  token: string,
  id: string,
  transport: Transport = bridgedFetch,
): Promise<unknown> {
  return askHub(origin, token, nodePath(id, '/proxy/power/sleep'), transport, { method: 'POST' })
}
