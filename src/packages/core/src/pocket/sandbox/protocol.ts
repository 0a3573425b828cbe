/*
 * Checks the JSON messages that pass between the app and its runtime page. Two tables, one for
 * each direction, pick a reader by the `type` of a message, and the two parse functions run JSON
 * text through them, with null for text that yields no message. A reader refuses by returning
 * undefined, so one member that does not fit refuses its record. The exported message types are
 * derived from the tables and change with them.
 */
import {
  asSent,
  either,
  fields,
  flag,
  mapped,
  maybe,
  number,
  oneOf,
  type Read,
  type Reader,
  readJson,
  record,
  tagged,
  text,
  where,
} from '../../read'
import type { PocketJob } from '../job'
import type { Files } from '../project/paths'
import type { PocketRunResult } from '../result'

/** The origin that Android keeps free for the files of an app; it never reaches the network. */
export const POCKET_ORIGIN = 'https://appassets.androidplatform.net'
export const POCKET_PAGE = `${POCKET_ORIGIN}/pocket/index.html`

export interface PocketRepo {
  oid: string
  /** Every file of the commit. */
  tree: string[]
  /** Those on disk. */
  checkout: string[]
  stats: { files: number; bytes: number; packBytes: number; ms: number }
  unresolved?: { import: string; importer: string }[]
  entry?: string
}

export interface RelayRequest {
  url: string
  method: string
  headers: Record<string, string>
  /** In base64. */
  body?: string
}

export interface RelayResponse {
  /** Who answered, after redirects. */
  url: string
  status: number
  statusText: string
  headers: Record<string, string>
  /** In base64. */
  body: string
}

/** What fits passes whole, with the members that were not looked at. */
const whole =
  <T>(check: Reader<unknown>): Reader<T> =>
  (value) =>
    check(value) === undefined ? undefined : asSent<T>(value)

/** Unlike `maybe`, a member that is there must fit. */
const absentOr =
  (check: Reader<unknown>): Reader<unknown> =>
  (value) =>
    value === undefined || check(value)

/**
 * Looks only at the outside: the elements stay unexamined, so `[1, 'a']` passes too.
 */
const anyList: Reader<unknown[]> = (value) => (Array.isArray(value) ? value : undefined)

const caps = record({ origin: text, indexedDB: flag, wasm: flag, worker: flag })
export type PocketCaps = Read<typeof caps>

/**
 * Serves both the `response` of a run and the `res` of an 'http-result'. The `url` and
 * `statusText` of a RelayResponse are not named here; `whole` hands them on as they were sent.
 */
const httpAnswer = record({ status: number, body: text, headers: fields })
const failed = record({ id: text, error: text })

/**
 * `absentOr` answers `true` for a missing member, which is good for a check but not as a value.
 * Records that use it are therefore wrapped in `whole`, which returns what was sent. A result
 * without `error` passes, while one with `error: { kind: 'x' }` is refused for want of a
 * `message`.
 */
const result = record({
  placement: oneOf('local'),
  parity: oneOf('checked-locally', 'needs-server'),
  logs: anyList,
  sql: anyList,
  waitUntil: anyList,
  ms: number,
  response: absentOr(httpAnswer),
  error: absentOr(record({ kind: text, message: text })),
})
const repo = record({ oid: text, tree: anyList, checkout: anyList, stats: fields })
const relayRequest = record({ url: text, method: text, headers: fields, body: absentOr(text) })

const fromPage = tagged('type', {
  ready: record({ caps }),
  result: record({ id: text, result: whole<PocketRunResult>(result) }),
  http: record({ id: text, req: whole<RelayRequest>(relayRequest) }),
  progress: record({ id: text, phase: text, loaded: number, total: maybe(number) }),
  repo: either(failed, record({ id: text, repo: whole<PocketRepo>(repo) })),
  file: either(failed, record({ id: text, text, fetched: flag })),
})

const job = whole<PocketJob>(record({ entry: text, request: record({ method: text, url: text }) }))
/**
 * An empty object passes, since `every` holds for no entries; a single content that is not a
 * string refuses the whole set.
 */
const files = whole<Files>(
  where(fields, (sent) => Object.values(sent).every((one) => typeof one === 'string')),
)
const clone = record({ id: text, url: text, entry: text, ref: maybe(text) })

/**
 * The `ref` of a clone is tested before `clone` reads the message, because `maybe` alone would not
 * refuse a wrong one: `ref: 5` is refused here, rather than cloned as if no ref had been asked
 * for.
 */
const toPage = tagged('type', {
  clone: mapped(fields, (sent) => (absentOr(text)(sent.ref) === undefined ? undefined : clone(sent))),
  open: record({ id: text, path: text }),
  'http-result': either(failed, record({ id: text, res: whole<RelayResponse>(httpAnswer) })),
  'build-run': record({ id: text, files, job }, { keepRest: true }),
  run: record({ id: text, code: text, job }, { keepRest: true }),
})

export type FromPage = Read<typeof fromPage>
export type ToPage = Read<typeof toPage>

export const parseFromPage = (json: string): FromPage | null => readJson(json, fromPage)
export const parseToPage = (json: string): ToPage | null => readJson(json, toPage)

/** Why a page cannot be used; empty when it can. */
export function missing({ origin, indexedDB, wasm, worker }: PocketCaps): string[] {
  // Each line is either `false` or a sentence, and the filter keeps the sentences. A page on
  // another origin without workers gives two.
  return [
    origin !== POCKET_ORIGIN && `the runtime page is on ${origin}, not ${POCKET_ORIGIN}`,
    !indexedDB && 'IndexedDB is not available',
    !wasm && 'WebAssembly is not available',
    !worker && 'Web Workers are not available',
  ].filter((reason) => reason !== false)
}
