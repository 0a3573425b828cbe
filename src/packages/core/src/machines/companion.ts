import { bridgedFetch, type Transport } from '../bridge'
import { baseOf, bearer, joinHeaders, jsonRequest, queryOf, readBody, refusalText } from '../http'
import type { Fields } from '../json'
import { type PageStorage, pageSource, pageStorage } from '../page'
import { SELECTED_NODE_KEY } from './nodes'
import { RUNNER_TOKEN_KEY, RUNNER_URL_KEY } from './runner'

export const DEFAULT_COMPANION_URL = 'http://127.0.0.1:7681'

/** What a machine's provider manager knows of its AI command-line tools. */
export interface CompanionStatus {
  /** Set when the machine has an agent of its own that needs no cloud quota. */
  localAgent?: unknown
  agents?: Record<string, { installed?: unknown; authenticated?: unknown; authMethod?: string }>
}

/** A dated boost or discount that the person entered for a quota. */
export interface QuotaCondition {
  connectionId?: string
  poolId?: string
  label?: string
  sourceUrl?: string
  startsAt?: string
  endsAt?: string
  limitMultiplier?: number
  discountPercent?: number
  baseLimit?: number
  limitUnit?: string
  baseCost?: number
  currency?: string
}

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

function parseAddress(address: string): URL | null {
  try {
    return new URL(address)
  } catch {
    return null
  }
}

/** Whether the address is a runner on this very computer. */
export function isLoopbackRunner(address: string): boolean {
  const url = parseAddress(address)
  return url?.protocol === 'http:' && ['127.0.0.1', 'localhost', '[::1]'].includes(url.hostname)
}

/** Whether the address may be trusted with the token: a runner on this computer, or the service's relay. */
export function isManagedRunner(address: string): boolean {
  if (isLoopbackRunner(address)) return true
  const url = parseAddress(address)
  return url?.protocol === 'https:' && /^\/api\/nodes\/[^/]+\/proxy$/.test(url.pathname)
}

export function unreachableRunnerWords(base: string, page: string = pageSource().origin): string {
  const here = page ? ` (${page})` : ''
  return (
    `Cannot reach the runner at ${base}. Check that it is running, and that the address of this page${here}` +
    ' is one it allows: the runner takes extra addresses from RUNNER_ALLOWED_ORIGINS.'
  )
}

/** Asks the companion of a machine; gives the parsed answer, null when it holds no JSON. */
export async function companionRequest<T = unknown>(
  base: string,
  token: string,
  path: string,
  init: RequestInit = {},
  transport: Transport = bridgedFetch,
): Promise<T> {
  const root = baseOf(base)
  if (!isManagedRunner(root)) throw new Error('Provider manager must be loopback or a Corvane node proxy')
  const headers = joinHeaders(bearer(token), init.headers)
  let response: Response
  try {
    response = await transport(root + path, { ...init, credentials: 'include', headers })
  } catch (failure) {
    if (failure instanceof Error && failure.name === 'AbortError') throw failure
    throw new Error(unreachableRunnerWords(root))
  }
  const body = await readBody(response)
  if (response.ok) return body as T
  throw new Error(refusalText(body) ?? `Companion returned ${response.status}`)
}

export function companionStatus(
  base: string,
  token: string,
  options: { fresh?: boolean } = {},
  transport?: Transport,
): Promise<CompanionStatus | null> {
  return companionRequest(base, token, `/companion/status${options.fresh ? '?fresh=1' : ''}`, {}, transport)
}

/** The machine's capacity snapshot. */
export function companionPlanning(base: string, token: string, transport?: Transport): Promise<unknown> {
  return companionRequest(base, token, '/companion/planning', {}, transport)
}

export function companionCapacity(base: string, token: string, transport?: Transport): Promise<unknown> {
  return companionRequest(base, token, '/companion/capacity', {}, transport)
}

export function setCompanionReserve(
  base: string,
  token: string,
  pools: unknown,
  transport?: Transport,
): Promise<unknown> {
  return companionRequest(base, token, '/companion/reserve', jsonRequest('POST', { pools }), transport)
}

export function companionBacklog(base: string, token: string, transport?: Transport): Promise<unknown> {
  return companionRequest(base, token, '/companion/backlog', {}, transport)
}

export function companionBacklogAdd(
  base: string,
  token: string,
  item: Fields,
  transport?: Transport,
): Promise<unknown> {
  return companionRequest(base, token, '/companion/backlog', jsonRequest('POST', item), transport)
}

export async function companionBacklogPause(
  base: string,
  token: string,
  paused: boolean,
  transport?: Transport,
): Promise<void> {
  const path = `/companion/backlog/${paused ? 'pause' : 'resume'}`
  await companionRequest(base, token, path, { method: 'POST' }, transport)
}

export function companionEconomy(
  base: string,
  token: string,
  { from, to }: { from?: string; to?: string } = {},
  transport?: Transport,
): Promise<unknown> {
  return companionRequest(base, token, `/companion/economy${queryOf({ from, to })}`, {}, transport)
}

export async function companionEconomyConfig(
  base: string,
  token: string,
  subscriptions: unknown,
  transport?: Transport,
): Promise<void> {
  await companionRequest(base, token, '/companion/economy', jsonRequest('PUT', { subscriptions }), transport)
}

export function companionRouteDecision(
  base: string,
  token: string,
  id: string,
  transport?: Transport,
): Promise<unknown> {
  return companionRequest(base, token, `/companion/route-decisions/${encodeURIComponent(id)}`, {}, transport)
}

export function companionUsage(
  base: string,
  token: string,
  options: { from?: string; to?: string; provider?: string; repoId?: string; limit?: number } = {},
  transport?: Transport,
): Promise<unknown> {
  const { from, to, provider, repoId, limit } = options
  const query = queryOf({ from, to, provider, repoId, limit })
  return companionRequest(base, token, `/companion/usage${query}`, {}, transport)
}

export async function startProviderLogin(
  base: string,
  token: string,
  provider: string,
  transport?: Transport,
): Promise<void> {
  const path = `/companion/providers/${encodeURIComponent(provider)}/login`
  await companionRequest(base, token, path, { method: 'POST' }, transport)
}

export async function logoutProvider(
  base: string,
  token: string,
  provider: string,
  transport?: Transport,
): Promise<void> {
  const path = `/companion/providers/${encodeURIComponent(provider)}/logout`
  await companionRequest(base, token, path, { method: 'POST' }, transport)
}

export function startCodexLogin(base: string, token: string, transport?: Transport): Promise<void> {
  return startProviderLogin(base, token, 'codex', transport)
}

export function logoutCodex(base: string, token: string, transport?: Transport): Promise<void> {
  return logoutProvider(base, token, 'codex', transport)
}

export function stayAwakeStatus(base: string, token: string, transport?: Transport): Promise<unknown> {
  return companionRequest(base, token, '/companion/awake', {}, transport)
}

export function setStayAwake(
  base: string,
  token: string,
  settings: Fields,
  transport?: Transport,
): Promise<unknown> {
  return companionRequest(base, token, '/companion/awake', jsonRequest('PUT', settings), transport)
}

/** Sets a dated condition of a quota, or removes it. */
export function companionSetQuotaCondition(
  base: string,
  token: string,
  condition: QuotaCondition,
  remove = false,
  transport?: Transport,
): Promise<unknown> {
  const fields = QUOTA_CONDITION_FIELDS.map((field) => [field, condition[field] ?? undefined])
  const body = { condition: Object.fromEntries(fields), remove }
  return companionRequest(base, token, '/companion/quota-conditions', jsonRequest('POST', body), transport)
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
  const handed = new URLSearchParams(page.hash.replace(/^#/, ''))
  const url = baseOf(handed.get('runner') ?? '')
  const token = handed.get('token')?.trim() ?? ''
  if (!storage || !isLoopbackRunner(url) || !/^[\w-]{32,160}$/.test(token)) return { paired: false }
  storage.setItem(RUNNER_URL_KEY, url)
  storage.setItem(RUNNER_TOKEN_KEY, token)
  storage.removeItem?.(SELECTED_NODE_KEY)
  past.replaceState(null, '', page.pathname + page.search)
  return { paired: true, url }
}
