import type { Transport } from '../bridge'
import { encoded } from '../http'
import { fieldsOf } from '../json'
import { runnerStatus } from '../machines/runnerPeers'
import { peer } from '../peer'
import {
  block,
  field,
  filled,
  list,
  mapped,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  readJson,
  record,
  rows,
  text,
  where,
  word,
} from '../read'
import { Refusal } from '../refusal'

export type RunStatus = 'queued' | 'running' | 'succeeded' | 'failed' | 'cancelled'

/** What a run is to do; propose runs also name blocks and paths. */
const runScope = block(
  { instruction: or(text, ''), blockIds: maybe(list(text)), paths: maybe(list(text)) },
  { keepRest: true },
)
export type RunScope = Read<typeof runScope>

/** One job that a machine's runner carries out with an agent tool; the runner sends more fields. */
export const runRecord = record(
  {
    id: filled,
    status: or(word<RunStatus>, ''),
    /** The agent tool: "claude-cli", "codex-cli", or a name that ends in "-chat" for a chat answer. */
    driver: or(text, ''),
    /** "worktree", "container", or "inplace" for the workspace's own checkout. */
    isolation: or(text, ''),
    /** The workspace on the machine. */
    repoId: or(text, ''),
    scope: runScope,
    branch: maybe(text),
    worktreePath: maybe(text),
    /** The run that this one continues in the same worktree; runners that cannot continue leave it out. */
    continues: maybe(text),
    /** The run's place in a chain of follow-ups. */
    node: maybe(record({ depth: maybe(number), parentRunId: maybe(text) })),
    createdAt: or(text, ''),
    updatedAt: maybe(text),
    /** Lines added and deleted. */
    changes: maybe(record({ added: or(number, 0), deleted: or(number, 0) })),
    error: maybe(text),
    sandbox: maybe(record({ state: maybe(text), missing: maybe(list(text)), reason: maybe(text) })),
    /** The AI account that the run is bound to, and the machine that confirmed it. */
    accountId: maybe(text),
    machineId: maybe(text),
  },
  { keepRest: true },
)
export type RunRecord = Read<typeof runRecord>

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

const runDetail = record(
  {
    run: runRecord,
    /** The git unified diff of the run's changes. */
    diff: maybe(text),
  },
  { keepRest: true },
)
export type RunDetail = Read<typeof runDetail>

/** Output of a run's agent tool since a cursor, line by line. */
export const runLinesPage = record({
  status: or(word<RunStatus>, ''),
  next: or(number, 0),
  lines: rows(text),
})
export type RunLinesPage = Read<typeof runLinesPage>

/** What a runner says of runs that are bound to AI accounts. */
const runAccounts = record({
  version: oneOf(1),
  machineId: where(text, (id) => id.trim() !== ''),
  providers: mapped(list(oneOf('claude', 'codex')), (names) =>
    names.length ? [...new Set(names)] : undefined,
  ),
})
export type RunAccountSupport = Read<typeof runAccounts>

/** A runner's refusal, with its code and everything else that it said. */
export class RunnerError extends Refusal {
  override name = 'RunnerError'
  readonly issues: string[]

  constructor(status: number, statusText: string, sent: unknown) {
    const body = fieldsOf(sent)
    const code = text(body.error) ?? ''
    super(filled(body.message) ?? (code || runnerStatus({ status, statusText })), { status, code, body })
    this.issues = rows((issue) => text(issue) ?? JSON.stringify(issue))(body.issues)
  }
}

/** A client of the runs on one machine's runner. */
export function fleetSource(base: string, token = '', transport?: Transport) {
  const runner = peer({
    base,
    token,
    transport,
    refused: ({ status, statusText, body }) => new RunnerError(status, statusText, body),
  })

  /** The address of a stream; readers of streams send no headers, so the token stands in the query. */
  const streamUrlFor = (path: string): string =>
    runner.base + path + (token && (path.includes('?') ? '&' : '?') + encoded`token=${token}`)

  const accountSupport = () =>
    runner.json('GET', '/healthz', { read: field('runAccounts', or(runAccounts, null)) })

  /** Starts a run. One that is bound to an AI account starts only where that account is known to be. */
  async function createRun(request: RunRequest): Promise<RunRecord> {
    const { accountId, machineId } = request
    const start = (path: string) => runner.json('POST', path, { body: request, read: runRecord })
    if (accountId === undefined && machineId === undefined) return start('/runs')
    if (!accountId?.trim() || !machineId?.trim()) {
      throw new RunnerError(400, 'Bad Request', { message: 'Choose an account and its computer.' })
    }
    if ((await accountSupport())?.machineId !== machineId) {
      const message = 'This computer cannot use the selected account. Refresh its connections.'
      throw new RunnerError(409, 'Conflict', { message })
    }
    const run = await start('/runs/account-bound')
    if (run.accountId !== accountId || run.machineId !== machineId) {
      const message = 'The run did not confirm the selected account. Check its status before retrying.'
      throw new RunnerError(409, 'Conflict', { message })
    }
    return run
  }

  return {
    /** For other clients of this runner, whose requests then fail with the same errors. */
    runner,
    /** Any door, with the options of fetch; the answer comes as it was sent. */
    call: (path: string, init: RequestInit = {}) => runner.json(init.method ?? 'GET', path, { init }),
    streamUrlFor,
    accountSupport,
    createRun,
    listRuns: () => runner.json('GET', '/runs', { read: rows(runRecord) }),
    getRun: (id: string) => runner.json('GET', encoded`/runs/${id}`, { read: runDetail }),
    cancelRun: (id: string) => runner.json('POST', encoded`/runs/${id}/cancel`),
    postToolResult: (id: string, callId: string, result: unknown, isError: boolean) =>
      runner.json('POST', encoded`/runs/${id}/tool-results`, { body: { callId, result, isError } }),
    pruneRun: (id: string) => runner.json('DELETE', encoded`/runs/${id}`),
    streamUrl: (id: string) => streamUrlFor(encoded`/runs/${id}/stream`),
    /** The runner's verdict on a flow. */
    validateGraph: (graph: object) => runner.json('POST', '/flows/validate', { body: graph }),
  }
}

export type FleetSource = ReturnType<typeof fleetSource>

/** The text of a stream event; some runners wrap it in a JSON string. */
export function unwrapSseData(data: unknown): string {
  const sent = String(data ?? '')
  return readJson(sent, text) ?? sent
}

/** The web's EventSource, or a client with the same interface. */
export interface RunStream {
  addEventListener(type: string, listener: (event: { data?: unknown }) => void): void
  close(): void
}

export type RunStreamClass = new (address: string) => RunStream

export function openEventSource(
  address: string,
  implementation: RunStreamClass | undefined = globalThis.EventSource,
): RunStream {
  if (!implementation) {
    throw new Error('EventSource is not available in this runtime — pass an implementation')
  }
  return new implementation(address)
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
  implementation?: RunStreamClass,
): () => void {
  const stream = openEventSource(address, implementation)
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
