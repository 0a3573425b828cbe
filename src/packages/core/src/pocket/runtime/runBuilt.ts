import type { PocketJob } from '../job'
import { isRelative, normalize, resolveRelative } from '../project/paths'
import { notRun, type PocketRunResult, type RunError } from '../result'
import type { BuiltModule } from './build'
import { asRunError, ReportedFailure, runLocal } from './localExecutor'
import { memoryStore, type StoredValue } from './stores'

/** What a fresh Worker or process needs for one run. It survives structured cloning. */
export interface BuiltRun {
  modules: Map<string, BuiltModule>
  job: PocketJob
  /** What earlier runs left in the bindings. */
  stored: Map<string, StoredValue>
}

export interface BuiltRunAnswer {
  result: PocketRunResult
  stored: BuiltRun['stored']
}

/** How long after a run's own limit it is ended from outside: an endless loop lets no timer fire. */
export const KILL_GRACE_MS = 1000

/** Marks the project's own frames in a stack. */
const SCHEME = 'project:/'

/** Gives the value of a script that runs in the global scope. */
type Evaluate = (script: string) => unknown
type ModuleBody = (...values: unknown[]) => void

/** What a server offers to workers beside the language. One that merely looks whether it is there finds it. */
const SERVER_ONLY = ['caches', 'EventSource', 'HTMLRewriter', 'WebSocket', 'WebSocketPair']

/** Evaluates the project's code with all the rights of its caller: call it only where nothing else lives. */
export async function runBuilt(
  { modules, job, stored }: BuiltRun,
  evaluate: Evaluate,
): Promise<BuiltRunAnswer> {
  let result: PocketRunResult
  let isFaithful = true
  const lacking = (report: RunError) => {
    isFaithful = false
    return new ReportedFailure(report)
  }
  globalThis.fetch = async () => {
    throw lacking({ kind: 'unsupported', message: 'the worker calls fetch, and there is no network here' })
  }
  for (const name of SERVER_ONLY) {
    const refuse = () => {
      throw lacking({ kind: 'unsupported', message: `the worker uses ${name}, which needs a server` })
    }
    const value = new Proxy(class {}, { get: refuse, construct: refuse })
    Object.defineProperty(globalThis, name, { value, configurable: true, writable: true })
  }
  try {
    const entry = loadEntry(modules, job.entry, evaluate, lacking)
    result = await runLocal(entry, job, { store: memoryStore(stored) })
  } catch (failure) {
    result = notRun(asRunError(failure))
  }
  // The worker may have caught the failure, and given another answer than it would on a server.
  if (!isFaithful) result = { ...result, parity: 'needs-server' }
  return { result: result.error ? { ...result, error: located(result.error, modules) } : result, stored }
}

function loadEntry(
  modules: BuiltRun['modules'],
  entry: string,
  evaluate: Evaluate,
  lacking: (report: RunError) => Error,
): unknown {
  const loaded = new Map<string, { exports: unknown }>()

  function load(path: string): unknown {
    const known = loaded.get(path)
    if (known) return known.exports
    const built = modules.get(path)
    if (!built) throw lacking({ kind: 'exception', message: `the project has no file ${path}` })
    if ('error' in built) throw lacking(built.error)
    const module = { exports: {} }
    loaded.set(path, module)
    const start = compile(path, built.code)
    start(module, module.exports, (specifier: string) => load(resolve(specifier, path)))
    return module.exports
  }

  function compile(path: string, code: string): ModuleBody {
    const script = `(function (module, exports, require) {${code}\n})\n//# sourceURL=${SCHEME}${encodeURI(path)}`
    try {
      return evaluate(script) as ModuleBody
    } catch (failure) {
      // The build passed, so the cause is what a plain function cannot hold: top-level await or import.meta.
      throw lacking({ kind: 'unsupported', message: `${path} cannot be loaded here: ${failure}` })
    }
  }

  function resolve(specifier: string, importer: string): string {
    if (!isRelative(specifier)) {
      const message = `${importer} imports the package "${specifier}", and packages cannot be loaded here`
      throw lacking({ kind: 'unsupported', message })
    }
    const path = resolveRelative(specifier, importer, (one) => modules.has(one))
    if (path !== null) return path
    throw lacking({
      kind: 'exception',
      message: `${importer} imports "${specifier}", which is no file`,
    })
  }

  return load(normalize(entry))
}

/** The error with the project's frames alone, and with the place of the first. */
function located(error: RunError, modules: BuiltRun['modules']): RunError {
  if (!error.stack) return error
  const frames = error.stack.split('\n').filter((line) => line.includes(SCHEME))
  const stack = frames.map((frame) => frame.trim().replace(SCHEME, '')).join('\n')
  const [, written, line, column] = /project:\/(\S+?):(\d+):(\d+)/.exec(frames[0] ?? '') ?? []
  const file = [...modules.keys()].find((path) => encodeURI(path) === written)
  if (file === undefined) return { ...error, stack }
  const text = modules.get(file)?.source.split('\n')[Number(line) - 1]
  return { at: { file, line: Number(line), column: Number(column), text }, ...error, stack }
}
