import { bridgedFetch, type Transport } from '../bridge'
import { baseOf, bearer, joinHeaders, jsonRequest, readAnswer, readBody } from '../http'
import { type Fields, fieldsOf, listOf, parseJson, textOf } from '../json'

export type RunStatus = 'queued' | 'running' | 'succeeded' | 'failed' | 'cancelled'

/** What a run is to do; propose runs also name blocks and paths. */
export interface RunScope {
  instruction: string
  blockIds?: string[]
  paths?: string[]
}

/** One job that a machine's runner carries out with an agent tool; the runner sends more fields. */
export interface RunRecord {
  id: string
  status: RunStatus
  /** The agent tool: "claude-cli", "codex-cli", or a name that ends in "-chat" for a chat answer. */
  driver: string
  /** "worktree", "container", or "inplace" for the workspace's own checkout. */
  isolation: string
  /** The workspace on the machine. */
  repoId: string
  scope: RunScope
  branch?: string
  worktreePath?: string
  /** The run that this one continues in the same worktree; runners that cannot continue leave it out. */
  continues?: string
  /** The run's place in a chain of follow-ups. */
  node?: { depth?: number; parentRunId?: string }
  createdAt: string
  updatedAt?: string
  /** Lines added and deleted. */
  changes?: { added: number; deleted: number }
  error?: string
  sandbox?: { state?: string; missing?: string[]; reason?: string }
  /** The AI account that the run is bound to, and the machine that confirmed it. */
  accountId?: string
  machineId?: string
}

export interface RunRequest {
  repoId: string
  scope: RunScope
  isolation: 'worktree' | 'inplace'
  driver: string
  /** The branch that a new worktree starts from; the workspace's current one when absent. */
  base?: string
  model?: string
  /** The run whose worktree and branch are continued. */
  continue?: string
  readOnly?: boolean
  route?: { mode: string; intent?: { latency: string } }
  node: { depth: number; parentRunId?: string }
  accountId?: string
  machineId?: string
}

export interface RunDetail {
  run: RunRecord
  /** The git unified diff of the run's changes. */
  diff?: string
}

/** Output of a run's agent tool since a cursor, line by line. */
export interface RunLinesPage {
  status: RunStatus
  next: number
  lines: string[]
}

/** What a runner says of runs that are bound to AI accounts. */
export interface RunAccountSupport {
  version: 1
  machineId: string
  providers: RunProvider[]
}

const RUN_PROVIDERS = ['claude', 'codex'] as const
type RunProvider = (typeof RUN_PROVIDERS)[number]

/** A runner's refusal, with its code and everything else that it said. */
export class RunnerError extends Error {
  override name = 'RunnerError'
  readonly code: string
  readonly issues: string[]
  readonly body: Fields

  constructor(
    readonly status: number,
    statusText: string,
    body: unknown,
  ) {
    const said = fieldsOf(body)
    const code = textOf(said.error) ?? ''
    super(textOf(said.message) ?? (code || `runner ${status} ${statusText}`))
    this.code = code
    this.issues = listOf(said.issues).map(String)
    this.body = said
  }
}

/** A client of the runs on one machine's runner. */
export function fleetSource(address: string, token = '', transport: Transport = bridgedFetch) {
  const base = baseOf(address)

  async function call<T>(path: string, init: RequestInit = {}): Promise<T> {
    const type = init.body ? { 'content-type': 'application/json' } : undefined
    const headers = joinHeaders(type, bearer(token), init.headers)
    const response = await transport(base + path, { ...init, headers })
    if (response.ok) return (await readAnswer(response)) as T
    throw new RunnerError(response.status, response.statusText, await readBody(response))
  }

  /** The address of a stream; readers of streams send no headers, so the token stands in the query. */
  function streamUrlFor(path: string): string {
    if (!token) return base + path
    return `${base}${path}${path.includes('?') ? '&' : '?'}token=${encodeURIComponent(token)}`
  }

  async function accountSupport(): Promise<RunAccountSupport | null> {
    const { version, machineId, providers } = fieldsOf(fieldsOf(await call('/healthz')).runAccounts)
    if (version !== 1 || typeof machineId !== 'string' || !machineId.trim()) return null
    const offered = new Set(listOf(providers))
    const known = [...offered].filter((name): name is RunProvider =>
      RUN_PROVIDERS.includes(name as RunProvider),
    )
    return known.length ? { version, machineId, providers: known } : null
  }

  /** Starts a run. One that is bound to an AI account starts only where that account is known to be. */
  async function createRun(request: RunRequest): Promise<RunRecord> {
    const { accountId, machineId } = request
    if (accountId === undefined && machineId === undefined) {
      return call('/runs', jsonRequest('POST', request))
    }
    if (!accountId?.trim() || !machineId?.trim()) {
      throw new RunnerError(400, 'Bad Request', { message: 'Choose an account and its computer.' })
    }
    if ((await accountSupport())?.machineId !== machineId) {
      const message = 'This computer cannot use the selected account. Refresh its connections.'
      throw new RunnerError(409, 'Conflict', { message })
    }
    const run = await call<RunRecord>('/runs/account-bound', jsonRequest('POST', request))
    if (run.accountId !== accountId || run.machineId !== machineId) {
      const message = 'The run did not confirm the selected account. Check its status before retrying.'
      throw new RunnerError(409, 'Conflict', { message })
    }
    return run
  }

  const runPath = (id: string, door = '') => `/runs/${encodeURIComponent(id)}${door}`

  return {
    call,
    streamUrlFor,
    accountSupport,
    createRun,
    listRuns: async () => listOf<RunRecord>(await call<unknown>('/runs')),
    getRun: (id: string) => call<RunDetail>(runPath(id)),
    cancelRun: (id: string) => call<unknown>(runPath(id, '/cancel'), { method: 'POST' }),
    postToolResult: (id: string, callId: string, result: unknown, isError: boolean) =>
      call<unknown>(runPath(id, '/tool-results'), jsonRequest('POST', { callId, result, isError })),
    pruneRun: (id: string) => call<unknown>(runPath(id), { method: 'DELETE' }),
    streamUrl: (id: string) => streamUrlFor(runPath(id, '/stream')),
    /** The runner's verdict on a flow. */
    validateGraph: (graph: object) => call<unknown>('/flows/validate', jsonRequest('POST', graph)),
  }
}

export type FleetSource = ReturnType<typeof fleetSource>

/** The text of a stream event; some runners wrap it in a JSON string. */
export function unwrapSseData(data: unknown): string {
  const text = data === undefined || data === null ? '' : String(data)
  const inner = parseJson(text)
  return typeof inner === 'string' ? inner : text
}

/** An event source as the web has it, or a client with the same manners. */
export interface RunStream {
  addEventListener(type: string, listener: (event: { data?: unknown }) => void): void
  close(): void
}

export interface RunStreamHandlers {
  onLine(line: string): void
  /** The run has ended with this status, and with a failure when there was one. */
  onDone?(status: string, failure?: string): void
  onError?(): void
}

/** Follows a run's own event stream until it ends or the returned function is called. */
export function streamRun(
  address: string,
  handlers: RunStreamHandlers,
  implementation: (new (address: string) => RunStream) | undefined = globalThis.EventSource,
): () => void {
  if (!implementation) {
    throw new Error('EventSource is not available in this runtime — pass an implementation')
  }
  const stream = new implementation(address)
  let isOpen = true
  let failure: string | undefined

  const close = () => {
    isOpen = false
    stream.close()
  }
  const listen = (type: string, handle: (data: string) => void) =>
    stream.addEventListener(type, (event) => {
      if (isOpen) handle(unwrapSseData(event.data))
    })

  listen('line', handlers.onLine)
  listen('failure', (data) => {
    failure = data || failure
  })
  listen('done', (status) => {
    close()
    handlers.onDone?.(status, failure)
  })
  listen('error', () => {
    close()
    handlers.onError?.()
  })
  return close
}
