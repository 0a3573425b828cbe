import { bridgedFetch, type Transport } from '../bridge'
import { baseOf, bearer } from '../http'
import { fieldsOf, numberOf, textOf, withoutGaps } from '../json'
import { type PageStorage, pageSource, pageStorage, readStored } from '../page'
import { type AgentCliState, nodeProxyURL, selectedNodeId } from './nodes'

/** How long a runner may take to say that it is there. */
export const HEALTH_TIMEOUT_MS = 1500

/** The page storage key of the compute preference; "cloud" means the selected machine through the service. */
export const COMPUTE_PREFERENCE_KEY = 'crv.compute.preference.v1'

/** The page storage keys of a runner that the page talks to directly. */
export const RUNNER_URL_KEY = 'crv.runner.url'
export const RUNNER_TOKEN_KEY = 'crv.runner.token'

/** What a runner says of itself. */
export interface NodeHealth {
  ok: boolean
  /** The runner serves workspaces. */
  workspaces: boolean
  companion?: true
  /** The agent command-line tools found on the machine, by name. */
  agents?: Record<string, AgentCliState>
  busy?: number
  liveShells?: number
  build?: string
}

/** A web or desktop build of the product, and the page that it runs on. */
export interface WebHost {
  storage: PageStorage | null
  page: { protocol: string; origin: string }
  /** The service that this build was made for; empty for the page's own origin. */
  serviceBase: string
  /** The service that pages of the desktop shell use, whose own origin serves nothing. */
  appOrigin: string
}

const SHELL_SCHEMES = /^(tauri|asset):/
const SHELL_ORIGINS = /^https?:\/\/(tauri|asset)\.localhost(:\d+)?$/

const webHost = (): WebHost => ({
  storage: pageStorage(),
  page: pageSource(),
  serviceBase: '',
  appOrigin: 'https://app.corvane.example',
})

/** Where the web and desktop front ends reach the service. */
export function apiConfig(host: WebHost = webHost()): { base: string; token: string } {
  const { protocol, origin } = host.page
  const inShell = SHELL_SCHEMES.test(protocol) || SHELL_SCHEMES.test(origin) || SHELL_ORIGINS.test(origin)
  const usual = inShell ? host.appOrigin : origin
  return {
    base: baseOf(readStored(host.storage, 'crv.api.base') ?? (host.serviceBase || usual)),
    token: readStored(host.storage, 'crv.api.token')?.trim() ?? '',
  }
}

/** Where the web and desktop front ends reach a runner; an empty url means that there is none. */
export function runnerConfig(host: WebHost = webHost()): { url: string; token: string } {
  const nodeId = selectedNodeId(host.storage)
  const direct = baseOf(readStored(host.storage, RUNNER_URL_KEY) ?? '')
  if (direct && readStored(host.storage, COMPUTE_PREFERENCE_KEY) !== 'cloud') {
    return { url: direct, token: readStored(host.storage, RUNNER_TOKEN_KEY)?.trim() ?? '' }
  }
  if (!nodeId) return { url: '', token: '' }
  const { base, token } = apiConfig(host)
  return { url: nodeProxyURL(base, nodeId), token }
}

/** Asks whether a runner is there. Never fails: a runner that does not answer in time is not ok. */
export async function detectRunner(
  base: string,
  token = '',
  timeoutMs = HEALTH_TIMEOUT_MS,
  transport: Transport = bridgedFetch,
): Promise<NodeHealth> {
  const deadline = new AbortController()
  const timer = setTimeout(() => deadline.abort(), timeoutMs)
  try {
    const request = { headers: bearer(token), signal: deadline.signal }
    const response = await transport(`${baseOf(base)}/healthz`, request)
    if (response.ok) return readHealth(await response.json())
  } catch {
    // Off, out of reach, too slow or not a runner: all the same to the caller.
  } finally {
    clearTimeout(timer)
  }
  return { ok: false, workspaces: false }
}

function readHealth(body: unknown): NodeHealth {
  const { ok, workspaces, companion, agents, busy, liveShells, build } = fieldsOf(body)
  return withoutGaps({
    ok: ok === true,
    workspaces: workspaces === true,
    companion: companion === true ? companion : undefined,
    agents: agents ? (agents as Record<string, AgentCliState>) : undefined,
    busy: numberOf(busy),
    liveShells: numberOf(liveShells),
    build: textOf(build),
  })
}
