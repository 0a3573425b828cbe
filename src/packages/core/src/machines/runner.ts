import type { Transport } from '../bridge'
import { baseOf } from '../http'
import { APP_ORIGIN } from '../origins'
import { type PageStorage, pageSource, pageStorage, readStored } from '../page'
import { peer } from '../peer'
import { block, dictionary, filled, isTrue, maybe, number, oneOf, type Read } from '../read'
import { agentCliState, nodeProxyURL, selectedNodeId } from './nodes'

/** How long a runner may take to say that it is there. */
export const HEALTH_TIMEOUT_MS = 1500

/** The page storage key of the compute preference; "cloud" means the selected machine through the service. */
export const COMPUTE_PREFERENCE_KEY = 'crv.compute.preference.v1'

/** The page storage keys of a runner that the page talks to directly. */
export const RUNNER_URL_KEY = 'crv.runner.url'
export const RUNNER_TOKEN_KEY = 'crv.runner.token'

/** What a runner says of itself. */
export const nodeHealth = block({
  ok: isTrue,
  /** The runner serves workspaces. */
  workspaces: isTrue,
  companion: maybe(oneOf(true)),
  /** The agent command-line tools found on the machine, by name. */
  agents: maybe(dictionary(agentCliState)),
  busy: maybe(number),
  liveShells: maybe(number),
  build: maybe(filled),
})
export type NodeHealth = Read<typeof nodeHealth>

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
  appOrigin: APP_ORIGIN,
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

/** Asks whether a runner is there. Never fails: one that is off, too slow or no runner at all is not ok. */
export function detectRunner(
  base: string,
  token = '',
  timeoutMs = HEALTH_TIMEOUT_MS,
  transport?: Transport,
): Promise<NodeHealth> {
  return peer({ base, token, transport })
    .json('GET', '/healthz', { read: nodeHealth, limitMs: timeoutMs })
    .catch(() => ({ ok: false, workspaces: false }))
}
