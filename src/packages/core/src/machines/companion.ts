/*
 * Talks to the provider manager of a machine, the companion, and checks the address before a token
 * goes out. The request functions build a client with companion() and make one call through its
 * ask or tell. An answer that cannot be read becomes null, while a refusal or an unreachable
 * runner rejects. Apart from these, consumeCompanionPairing takes a runner's address and token
 * from the page's fragment into page storage.
 */
import type { Transport } from '../bridge'
import { baseOf, encoded, parseAddress } from '../http'
import type { Fields } from '../json'
import { type PageStorage, pageSource, pageStorage } from '../page'
import { isAbort, peer, type RequestOptions } from '../peer'
import type { QuotaCondition } from '../quota/snapshot'
import { asSent, dictionary, maybe, or, type Read, type Reader, record } from '../read'
import { Refusal } from '../refusal'
import { agentCliState, SELECTED_NODE_KEY } from './nodes'
import { RUNNER_TOKEN_KEY, RUNNER_URL_KEY } from './runner'

export const DEFAULT_COMPANION_URL = 'http://127.0.0.1:7681'

/** What a machine's provider manager knows of its AI command-line tools. */
const status = record(
  {
    /** Set when the machine has an agent of its own that needs no cloud quota. */
    localAgent: maybe(asSent<unknown>),
    agents: maybe(dictionary(agentCliState)),
  },
  { keepRest: true },
)
export type CompanionStatus = Read<typeof status>

/**
 * Only these fields of a condition are sent. A field added to QuotaCondition is dropped in silence
 * until it is listed here, since the type checks that the names exist, not that the list is
 * complete.
 */
const QUOTA_CONDITION_FIELDS: readonly (keyof QuotaCondition)[] = [
  'connectionId',
  'poolId',
  'label',
  'sourceUrl',
  'startsAt',
  'endsAt',
  'limitMultiplier',
  'discountPercent',
  'baseLimit',
  'limitUnit',
  'baseCost',
  'currency',
]

/** Whether the address is a runner on this very computer. */
export function isLoopbackRunner(address: string): boolean {
  const url = parseAddress(address)
  return url?.protocol === 'http:' && ['127.0.0.1', 'localhost', '[::1]'].includes(url.hostname)
}

/** Whether the address may be trusted with the token: a runner on this computer, or the service's relay. */
export function isManagedRunner(address: string): boolean {
  if (isLoopbackRunner(address)) return true
  const url = parseAddress(address)
  if (!url) return false
  // A service under a ".localhost" name runs on this computer, and has no certificate.
  const isPrivate =
    url.protocol === 'https:' || (url.protocol === 'http:' && url.hostname.endsWith('.localhost'))
  // The path must match as a whole, with one segment for the node: /api/nodes/n/proxy passes, but
  // not with /healthz or a slash after it.
  return isPrivate && /^\/api\/nodes\/[^/]+\/proxy$/.test(url.pathname)
}

export function unreachableRunnerWords(base: string, page: string = pageSource().origin): string {
  const here = page ? ` (${page})` : ''
  return (
    `Cannot reach the runner at ${base}. Check that it is running, and that the address of this page${here}` +
    ' is one it allows: the runner takes extra addresses from RUNNER_ALLOWED_ORIGINS.'
  )
}

/** The companion of a machine. Its answers come parsed, and as null when they hold no JSON. */
export function companion(address: string, token: string, transport?: Transport) {
  // Drops a slash at the end, which isManagedRunner would refuse in a relay's address and which
  // would double the one that starts the path.
  const base = baseOf(address)
  const manager = peer({
    base,
    token,
    transport,
    credentials: 'include',
    lenient: true,
    // An abort passes through as the same error, so that a caller can tell its own cancelling from
    // a runner that is down.
    unreachable: (cause) => (isAbort(cause) ? cause : new Error(unreachableRunnerWords(base))),
    // The answer's own words come first; when they are empty the status stands in, as in
    // "Companion returned 500".
    refused: (answer) => new Refusal(answer.said || `Companion returned ${answer.status}`, answer),
  })
  async function ask<T = unknown>(
    method: string,
    path: string,
    { read = asSent<T>, ...request }: RequestOptions & { read?: Reader<T> } = {},
  ): Promise<T | null> {
    // Stands inside the async function and before the sending, so a refused address rejects the
    // call, while companion() itself does not throw for it.
    if (!isManagedRunner(base)) throw new Error('Provider manager must be loopback or a Corvane node proxy')
    // Null stands for an answer that the reader cannot take, so callers must handle it apart from
    // a rejection.
    return manager.json(method, path, { ...request, read: or(read, null) })
  }
  // Drops the answer, but still rejects when the runner refuses or cannot be reached.
  const tell = async (method: string, path: string, request?: RequestOptions): Promise<void> => {
    await ask(method, path, request)
  }
  return { ask, tell }
}

/** Asks any door of the companion with the options of fetch; its cookies always go along. */
export const companionRequest = (
  base: string,
  token: string,
  path: string,
  init: RequestInit = {},
  transport?: Transport,
) =>
  companion(base, token, transport).ask(init.method ?? 'GET', path, {
    init: { ...init, credentials: 'include' },
  })

export const companionStatus = (
  base: string,
  token: string,
  { fresh }: { fresh?: boolean } = {},
  transport?: Transport,
) => companion(base, token, transport).ask('GET', '/companion/status', { query: { fresh }, read: status })

/** The machine's capacity snapshot. */
export const companionPlanning = (base: string, token: string, transport?: Transport) =>
  companion(base, token, transport).ask('GET', '/companion/planning')

export const companionCapacity = (base: string, token: string, transport?: Transport) =>
  companion(base, token, transport).ask('GET', '/companion/capacity')

export const setCompanionReserve = (base: string, token: string, pools: unknown, transport?: Transport) =>
  companion(base, token, transport).ask('POST', '/companion/reserve', { body: { pools } })

export const companionBacklog = (base: string, token: string, transport?: Transport) =>
  companion(base, token, transport).ask('GET', '/companion/backlog')

export const companionBacklogAdd = (base: string, token: string, item: Fields, transport?: Transport) =>
  companion(base, token, transport).ask('POST', '/companion/backlog', { body: item })

/**
 * The flag picks the door and is not sent as a body: true posts to pause, false to resume.
 */
export const companionBacklogPause = (base: string, token: string, paused: boolean, transport?: Transport) =>
  companion(base, token, transport).tell('POST', `/companion/backlog/${paused ? 'pause' : 'resume'}`)

export const companionEconomy = (
  base: string,
  token: string,
  { from, to }: { from?: string; to?: string } = {},
  transport?: Transport,
) => companion(base, token, transport).ask('GET', '/companion/economy', { query: { from, to } })

export const companionEconomyConfig = (
  base: string,
  token: string,
  subscriptions: unknown,
  transport?: Transport,
) => companion(base, token, transport).tell('PUT', '/companion/economy', { body: { subscriptions } })

export const companionRouteDecision = (base: string, token: string, id: string, transport?: Transport) =>
  companion(base, token, transport).ask('GET', encoded`/companion/route-decisions/${id}`)

export interface UsageFilter {
  from?: string
  to?: string
  provider?: string
  repoId?: string
  limit?: number
}

/**
 * A limit of 0 becomes null and stays out of the query: 25 gives /usage?limit=25, while 0 gives
 * /usage.
 */
export const companionUsage = (
  base: string,
  token: string,
  { from, to, provider, repoId, limit }: UsageFilter = {},
  transport?: Transport,
) =>
  companion(base, token, transport).ask('GET', '/companion/usage', {
    query: { from, to, provider, repoId, limit: limit || null },
  })

export const startProviderLogin = (base: string, token: string, provider: string, transport?: Transport) =>
  companion(base, token, transport).tell('POST', encoded`/companion/providers/${provider}/login`)

export const logoutProvider = (base: string, token: string, provider: string, transport?: Transport) =>
  companion(base, token, transport).tell('POST', encoded`/companion/providers/${provider}/logout`)

export const startCodexLogin = (base: string, token: string, transport?: Transport) =>
  startProviderLogin(base, token, 'codex', transport)

export const logoutCodex = (base: string, token: string, transport?: Transport) =>
  logoutProvider(base, token, 'codex', transport)

export const stayAwakeStatus = (base: string, token: string, transport?: Transport) =>
  companion(base, token, transport).ask('GET', '/companion/awake')

export const setStayAwake = (base: string, token: string, settings: Fields, transport?: Transport) =>
  companion(base, token, transport).ask('PUT', '/companion/awake', { body: settings })

/** Sets a dated condition of a quota, or removes it. */
export function companionSetQuotaCondition(
  base: string,
  token: string,
  condition: Partial<QuotaCondition>,
  remove = false,
  transport?: Transport,
) {
  // Null and missing fields become undefined, which JSON leaves out, so a condition with just
  // poolId and label is sent with these two. A 0 is kept, because ?? replaces only null and
  // undefined.
  const sent = QUOTA_CONDITION_FIELDS.map((name) => [name, condition[name] ?? undefined])
  const body = { condition: Object.fromEntries(sent), remove }
  return companion(base, token, transport).ask('POST', '/companion/quota-conditions', { body })
}

/**
 * Takes over the runner that a machine handed to the page it opened, in the fragment of the page's address, and
 * clears the fragment so that the token stays in no history.
 */
export function consumeCompanionPairing(
  page: Pick<Location, 'hash' | 'pathname' | 'search'> = location,
  past: Pick<History, 'replaceState'> = history,
  storage: PageStorage | null = pageStorage(),
): { paired: false } | { paired: true; url: string } {
  // URLSearchParams strips a leading ? but not a #, which would become part of the first name and
  // hide that field.
  const handed = new URLSearchParams(page.hash.replace(/^#/, ''))
  const url = baseOf(handed.get('runner') ?? '')
  const token = handed.get('token')?.trim() ?? ''
  // All checks come before the first write, so a refused handover leaves storage and address as
  // they were. Only a runner on this computer is taken here, not a relay, and the token needs 32
  // to 160 letters, digits, underscores or hyphens.
  if (!storage || !isLoopbackRunner(url) || !/^[\w-]{32,160}$/.test(token)) return { paired: false }
  storage.setItem(RUNNER_URL_KEY, url)
  storage.setItem(RUNNER_TOKEN_KEY, token)
  storage.removeItem?.(SELECTED_NODE_KEY)
  // Comes after the storing, because the token cannot be read from the page's address again once
  // the fragment is gone. The current entry is replaced and keeps its path and query, such as
  // /app?x=1.
  past.replaceState(null, '', page.pathname + page.search)
  return { paired: true, url }
}
