/*
 * Runs a job's fetch handler in the current process and reports the outcome as a
 * `PocketRunResult`. `localExecutor` loads the module, `runLocal` puts the run in a queue, and
 * `runOne` builds the environment and request, captures the console and sets the handler against a
 * timer. What is left of the limit then goes to the promises given to `waitUntil`. What a handler
 * throws ends up as a `RunError`, with secrets masked in it as in logs and rejected waits.
 */
import { DEFAULT_TIMEOUT_MS, type PocketExecutor, type PocketJob, takesBody } from '../job'
import { notRun, type PocketRunResult, type RunError, timeoutError } from '../result'
import { kvNamespace, r2Bucket, UnsupportedBinding, unsupported } from './bindings'
import { type BindingStore, memoryStore } from './stores'

export interface LocalOptions {
  /** Stands in for the job's databases. `drain` gives the statements since it was last called. */
  db?: { drain(): PocketRunResult['sql']; binding(): unknown }
  secret?(name: string): string | null | undefined | Promise<string | null | undefined>
  store?: BindingStore
}

type Mask = (text: string) => string
type Handler = { fetch(request: Request, env: object, context: object): Response | Promise<Response> }

const LEVELS = ['debug', 'info', 'log', 'warn', 'error'] as const
/** Masking a shorter secret would blot out ordinary words. */
const SHORTEST_MASKED = 4
/**
 * A symbol of its own, so that no result of the work can be mistaken for the timeout.
 */
const LATE = Symbol('late')
const NO_HANDLER = 'the module has no default export with a fetch(request, env, ctx) handler'

/** Runs jobs in the caller's own script engine. */
export const localExecutor = (load: (job: PocketJob) => unknown, options?: LocalOptions): PocketExecutor => ({
  placement: 'local',
  async run(job) {
    let module: unknown
    try {
      module = await load(job)
    } catch (failure) {
      // `kind` comes last, so a failure to load is an exception even if `asRunError` names another
      // kind.
      return notRun({ ...asRunError(failure), kind: 'exception' })
    }
    return runLocal(module, job, options)
  },
})

let lastRun: Promise<unknown> = Promise.resolve()

/** One run at a time in the whole process, because a run takes the console over. */
export function runLocal(
  module: unknown,
  job: PocketJob,
  options: LocalOptions = {},
): Promise<PocketRunResult> {
  const run = lastRun.then(() => runOne(module, job, options))
  // The queue goes on from a promise that never rejects; otherwise one failed run would make all
  // later ones fail unstarted. The caller still gets the rejection through `run`. A handler that
  // awaits another `runLocal` waits for itself until its limit.
  lastRun = run.catch(() => {})
  return run
}

async function runOne(module: unknown, job: PocketJob, options: LocalOptions): Promise<PocketRunResult> {
  const began = Date.now()
  const elapsed = () => Date.now() - began
  const limitMs = job.timeoutMs ?? DEFAULT_TIMEOUT_MS
  const logs: PocketRunResult['logs'] = []
  // Throws away statements left from before, so that `sql` holds this run's only.
  options.db?.drain()
  // Call it once, at the end: it empties the database's list of statements and takes the time.
  // Fields in `outcome` replace the defaults.
  const result = (outcome: Partial<PocketRunResult>): PocketRunResult => ({
    placement: 'local',
    parity: 'checked-locally',
    logs,
    sql: options.db?.drain() ?? [],
    waitUntil: [],
    ms: elapsed(),
    ...outcome,
  })

  const { env, mask } = await environmentOf(job, options)
  const handler = (module as { default?: Handler } | null | undefined)?.default
  if (typeof handler?.fetch !== 'function')
    return result({ parity: 'needs-server', error: { kind: 'no-handler', message: NO_HANDLER } })

  let request: Request
  try {
    request = toRequest(job)
  } catch (failure) {
    return result({ error: { kind: 'exception', message: `bad request: ${format(failure)}` } })
  }

  const waits = watchWaits(mask)
  const context = { waitUntil: waits.add, passThroughOnException() {} }
  const releaseConsole = captureConsole((level, values) =>
    logs.push({ level, at: elapsed(), message: mask(values.map(format).join(' ')) }),
  )
  try {
    // Both ways of ending become plain values, so `answer` never rejects. `responseOf` is async,
    // so even a handler that throws at once ends up here.
    const answer = responseOf(() => handler.fetch(request, env, context)).then(
      (response) => ({ response }),
      (failure) => ({ error: masked(asRunError(failure), mask) }),
    )
    const outcome = await within(limitMs, answer)
    if (outcome === LATE)
      return result({
        error: timeoutError(limitMs),
        waitUntil: waits.now().map(() => ({ state: 'pending' })),
      })
    // The waits get only the rest of the limit: after 120 of 500 ms, 380 remain. `elapsed` also
    // counts the secret lookups, so the difference can fall below zero. Whatever is unsettled by
    // then stays pending.
    await within(Math.max(0, limitMs - elapsed()), waits.settle())
    return result({ ...outcome, waitUntil: waits.now() })
  } finally {
    // Must happen on each way out, before the next run in the queue saves what it takes for the
    // original console.
    releaseConsole()
  }
}

async function environmentOf({ vars, secrets = [], bindings = {} }: PocketJob, options: LocalOptions) {
  const { db, secret, store = memoryStore() } = options
  // Later entries win: a secret replaces a var of the same name, and a binding replaces both.
  const env = new Map<string, unknown>(Object.entries(vars ?? {}))
  const hidden: string[] = []
  for (const name of secrets) {
    const value = await secret?.(name)
    // A secret without a value is left out of `env`, not set to an empty one.
    if (typeof value !== 'string') continue
    env.set(name, value)
    if (value.length >= SHORTEST_MASKED) hidden.push(value)
  }
  for (const name of bindings.kv ?? []) env.set(name, kvNamespace(store, name))
  for (const name of bindings.r2 ?? []) env.set(name, r2Bucket(store, name))
  for (const name of bindings.databases ?? [])
    env.set(name, db ? db.binding() : unsupported(name, 'Postgres database'))
  for (const name of bindings.queues ?? []) env.set(name, unsupported(name, 'Queue'))
  for (const name of bindings.durableObjects ?? []) env.set(name, unsupported(name, 'Durable Object'))

  // Longer ones first: a secret that holds another would else show its rest.
  hidden.sort((a, b) => b.length - a.length)
  // `split` and `join` take the secret literally, where a pattern would trip over characters such
  // as "+" or "$".
  const mask: Mask = (text) => hidden.reduce((rest, value) => rest.split(value).join('•••'), text)
  return { env: Object.fromEntries(env), mask }
}

function toRequest({ request: { url, method: written, headers, body } }: PocketJob): Request {
  const method = written.toUpperCase()
  return new Request(url, { method, headers, ...(body !== undefined && takesBody(method) && { body }) })
}

async function responseOf(handle: () => Response | Promise<Response>) {
  const response = await handle()
  // Judged by its shape, so a `Response` class from another realm passes too.
  if (typeof response?.text !== 'function') throw new TypeError('the fetch handler gave no Response')
  // By `get`, which joins the values of a header that is there several times, such as Set-Cookie.
  const names = [...response.headers.keys()]
  const headers = Object.fromEntries(names.map((name) => [name, response.headers.get(name) ?? '']))
  // Reading the body is part of the handler's time, so a body that never ends also runs into the
  // limit.
  return { status: response.status, headers, body: await response.text() }
}

/** Follows each promise from the moment it is handed over, so that no rejection goes unhandled. */
function watchWaits(mask: Mask) {
  const states: PocketRunResult['waitUntil'] = []
  const endings: Promise<unknown>[] = []
  return {
    add(promise: unknown): void {
      // `push` gives the new length, so one less is this entry's index. Entries are replaced in
      // place and never removed, which keeps each index valid and the order that of the calls.
      const index = states.push({ state: 'pending' }) - 1
      const ending = Promise.resolve(promise).then(
        () => ({ state: 'fulfilled' }),
        (reason) => ({ state: 'rejected', reason: mask(format(reason)) }),
      )
      endings.push(ending.then((state) => states.splice(index, 1, state)))
    },
    /** Also waits for those that are handed over meanwhile. */
    async settle(): Promise<void> {
      // The loop looks at the array's length at each step, so it reaches endings added while it
      // waits.
      for (const ending of endings) await ending
    },
    // A copy, so that a promise settling later cannot alter a result already given out.
    now: () => [...states],
  }
}

function captureConsole(record: (level: string, values: unknown[]) => void): () => void {
  const original = Object.fromEntries(LEVELS.map((level) => [level, console[level]]))
  for (const level of LEVELS) console[level] = (...values) => void record(level, values)
  return () => void Object.assign(console, original)
}

/**
 * Only stops waiting at the limit; the work itself goes on. Work that settles first clears the
 * timer, and its rejection is passed on.
 */
function within<T>(limitMs: number, work: Promise<T>): Promise<T | typeof LATE> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => resolve(LATE), limitMs)
    work.finally(() => clearTimeout(timer)).then(resolve, reject)
  })
}

const masked = ({ message, stack, ...rest }: RunError, mask: Mask): RunError => ({
  ...rest,
  message: mask(message),
  ...(stack && { stack: mask(stack) }),
})

/** A failure that knows how it is to be reported. */
export class ReportedFailure extends Error {
  constructor(readonly report: RunError) {
    super(report.message)
  }
}

export function asRunError(failure: unknown): RunError {
  // The report is spread last, so a stack of its own replaces that of the failure. This check and
  // the next must precede the general one, because both classes extend `Error`.
  if (failure instanceof ReportedFailure) return { stack: failure.stack, ...failure.report }
  if (failure instanceof UnsupportedBinding) return { kind: 'unsupported', message: failure.message }
  if (!(failure instanceof Error)) return { kind: 'exception', message: format(failure) }
  return { kind: 'exception', message: `${failure.name}: ${failure.message}`, stack: failure.stack }
}

function format(value: unknown): string {
  if (typeof value === 'string') return value
  if (value instanceof Error) return value.stack || `${value.name}: ${value.message}`
  try {
    // `JSON.stringify` gives `undefined` for functions, symbols and `undefined` itself, and throws
    // for cycles and BigInts; both cases end in `String`, so `1n` is logged as "1".
    return JSON.stringify(value) ?? String(value)
  } catch {
    return plainText(value)
  }
}

function plainText(value: unknown): string {
  try {
    return String(value)
  } catch {
    // An object without a prototype, or an unsupported binding.
    return '[object]'
  }
}
