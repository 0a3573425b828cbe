import { EMPTY_TREE, makePatch } from './project/patch'
import { type Files, textOf } from './project/paths'
import { type Bindings, findWranglerConfig, readWrangler } from './project/wrangler'
import type { PocketRunResult } from './result'

/** The origin of the request that a worker sees. It names no real host. */
export const POCKET_HOST = 'https://pocket.invalid'

/** The time limit of a run whose job names none. */
export const DEFAULT_TIMEOUT_MS = 10_000

/** One request to a worker project, the same for every place that can run it. */
export interface PocketJob {
  /** "device" for a job built on the phone, else the commit that the patch applies to. */
  baseSha: string
  patch: string
  entry: string
  request: { method: string; url: string; headers?: Record<string, string>; body?: string }
  vars?: Record<string, string>
  bindings?: Bindings
  repo?: string
  /** The names of secret variables. */
  secrets?: string[]
  timeoutMs?: number
}

export interface PocketExecutor {
  placement: 'computer' | 'local'
  run(job: PocketJob): Promise<PocketRunResult>
}

export interface PocketRequestForm {
  method: string
  path: string
  body: string
  /** One "Name: value" a line. */
  headers: string
  /** One "KEY=value" a line. */
  vars: string
}

export interface PocketProject {
  name: string
  entry: string
  files: Files
  /** The files as they were loaded. */
  original: Files
  baseSha: string
  repo?: string
}

function lines(text: string, separator: string): [name: string, value: string][] {
  return text.split('\n').flatMap((line) => {
    const at = line.indexOf(separator)
    return at > 0 ? [[line.slice(0, at).trim(), line.slice(at + 1).trim()] as [string, string]] : []
  })
}

export const takesBody = (method: string): boolean => method !== 'GET' && method !== 'HEAD'

/** Throws when the project's TOML config cannot be read. */
export function jobFor(files: Files, entry: string, form: PocketRequestForm): PocketJob {
  const configPath = findWranglerConfig(entry, Object.keys(files))
  const config = readWrangler(configPath, configPath === null ? undefined : textOf(files, configPath))
  const method = form.method.toUpperCase()
  const headers = lines(form.headers, ':')
  const sendsBody = takesBody(method) && form.body !== ''
  if (sendsBody && !headers.some(([name]) => name.toLowerCase() === 'content-type'))
    headers.push(['content-type', 'application/json'])
  return {
    baseSha: 'device',
    patch: '',
    entry,
    request: {
      method,
      url: `${POCKET_HOST}${form.path.startsWith('/') ? '' : '/'}${form.path}`,
      headers: Object.fromEntries(headers),
      ...(sendsBody && { body: form.body }),
    },
    vars: Object.fromEntries([...Object.entries(config.vars), ...lines(form.vars, '=')]),
    bindings: config.bindings,
  }
}

/** The job for a computer, which has the commit and needs only the edits. */
export function computerJob(job: PocketJob, project: Omit<PocketProject, 'name' | 'entry'>): PocketJob {
  const { baseSha, original, files, repo } = project
  const { repo: _, ...rest } = job
  const patch = makePatch(baseSha === EMPTY_TREE ? {} : original, files)
  return { ...rest, baseSha, patch, ...(repo && { repo }) }
}
