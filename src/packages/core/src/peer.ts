import { bridgedFetch, type Transport } from './bridge'
import { baseOf, bearer, joinHeaders, type Query, withQuery } from './http'
import { type Fields, fieldsOf, parseJson } from './json'
import { filled, type MaybeReader, type Reader } from './read'
import { Refusal, UnreadableAnswer } from './refusal'

/** Who is asked, and in which words its client fails. */
export interface PeerOptions {
  /** Blanks around it and slashes at its end are dropped; empty for the page's own origin. */
  base: string
  /** Sent as a bearer token unless it is empty. */
  token?: string
  headers?: HeadersInit
  credentials?: RequestCredentials
  /** By default the bridge. */
  transport?: Transport
  /** The error of a request that got no answer, also a cancelled or late one. By default the cause itself. */
  unreachable?(cause: unknown): unknown
  /** The error of a status outside 200 to 299. By default a `Refusal` in the peer's words, else "http_" and the status. */
  refused?(answer: Answer): Error
  /** The error of a success that is not JSON or does not fit its reader. By default an `UnreadableAnswer`. */
  unreadable?(answer: Answer): Error
  /** A success that is not JSON counts as one without a body, and the reader decides. */
  lenient?: boolean
  /** The `limitMs` of each request that names none. */
  limitMs?: number
}

export interface RequestOptions {
  /** Form-encoded in the order given, see `queryOf`. For percent-encoding, write the path with `encoded`. */
  query?: Query
  /** Sent as JSON; a form, a blob or bytes go as they are. */
  body?: unknown
  /** A body that goes as it is and gets no content type from here, such as the text of a file. */
  raw?: BodyInit
  /** They win over the peer's. */
  headers?: HeadersInit
  signal?: AbortSignal
  /** Gives up with "connection_timeout" as the cause. For `send` it counts until the answer begins. */
  limitMs?: number
  /** Further options of fetch, or those that a caller handed in; they win, and a text body in them counts as JSON. */
  init?: RequestInit
  /** For a door whose refusals have other words than the rest of the peer's. */
  refused?(answer: Answer): Error
}

export interface JsonOptions<Instead> extends RequestOptions {
  /** Statuses that are results of this door and no failures: `on: { 404: () => null }`. */
  on?: Record<number, (answer: Answer) => Instead>
}

/** An answer of any status, read to its end. */
export interface Answer {
  ok: boolean
  status: number
  statusText: string
  headers: Headers
  text: string
  /** The parsed body; undefined when it is not JSON. */
  json: unknown
  /** The body when it is a JSON object, else an object without fields. */
  body: Fields
  /** The body's `error`; empty when that is no text. */
  code: string
  /** The body's `message`; empty when that is no text. */
  message: string
  /** What the peer says for itself: its message, else its code. */
  said: string
}

/** The requests to one peer. Nothing here retries, caches or keeps state. */
export interface Peer {
  /** The base address, ready for a path to follow. */
  base: string
  /** The JSON of a success, through its reader. Without a reader it comes as sent, and undefined for no content. */
  json<T, Instead = never>(
    method: string,
    path: string,
    options: JsonOptions<Instead> & { read: MaybeReader<T> },
  ): Promise<T | undefined | Instead>
  json<T, Instead = never>(
    method: string,
    path: string,
    options: JsonOptions<Instead> & { read: Reader<T> },
  ): Promise<T | Instead>
  json(method: string, path: string, options?: JsonOptions<unknown>): Promise<unknown>
  /** For a door whose success says nothing more. `accept` names further statuses that count as done. */
  tell(method: string, path: string, options?: RequestOptions & { accept?: readonly number[] }): Promise<void>
  /** The unread response of a success or an accepted status: for texts, bytes and streams. */
  send(
    method: string,
    path: string,
    options?: RequestOptions & { accept?: readonly number[] | 'any' },
  ): Promise<Response>
  /** The answer whatever its status, for a door that sorts them itself. Fails only when none came. */
  answer(method: string, path: string, options?: RequestOptions): Promise<Answer>
}

/**
 * The one way to ask a peer. A client says once who is asked and how it words failures; a door is then a line:
 *
 *     const runner = peer({ base, token, transport, refused: (answer) => new Refusal(answer.said || '…', answer) })
 *     const listRuns = () => runner.json('GET', '/runs', { read: rows(run) })
 *     const cancelRun = (id: string) => runner.tell('POST', encoded`/runs/${id}/cancel`)
 */
export function peer(who: PeerOptions): Peer {
  const { transport = bridgedFetch, unreachable = (cause) => cause } = who
  const base = baseOf(who.base)

  /** Sends the request and hands the response to `take`, all within the time limit. */
  async function exchange<T>(
    method: string,
    path: string,
    options: RequestOptions,
    take: (response: Response) => Promise<T>,
  ): Promise<T> {
    try {
      // Built inside the try: a token that is no valid header value fails like any request that cannot be sent.
      const request = requestOf(who, method, options)
      const address = base + withQuery(path, options.query)
      const run = async (init: RequestInit) => take(await transport(address, init))
      const limitMs = options.limitMs ?? who.limitMs
      return await (limitMs === undefined ? run(request) : runWithin(limitMs, request, run))
    } catch (cause) {
      throw unreachable(cause)
    }
  }

  const refusalOf = (answer: Answer, options: RequestOptions) =>
    (options.refused ?? who.refused ?? plainRefusal)(answer)

  const answer: Peer['answer'] = (method, path, options = {}) => exchange(method, path, options, readAnswer)

  const send: Peer['send'] = async (method, path, options = {}) => {
    const { accept = [] } = options
    const outcome = await exchange(method, path, options, async (response) => {
      if (response.ok || accept === 'any' || accept.includes(response.status)) return { response }
      const refused = await readAnswer(response)
      return { refused }
    })
    if (outcome.refused) throw refusalOf(outcome.refused, options)
    return outcome.response
  }

  async function json(
    method: string,
    path: string,
    options: JsonOptions<unknown> & { read?: Reader<unknown> } = {},
  ): Promise<unknown> {
    const { read, on } = options
    const got = await answer(method, path, options)
    const instead = on?.[got.status]
    if (instead) return instead(got)
    if (!got.ok) throw refusalOf(got, options)
    const hasNoContent = got.status === 204 || (!read && got.text === '')
    if (got.json !== undefined || hasNoContent || who.lenient) {
      const value = read ? read(got.json) : got.json
      if (value !== undefined || !read || 'optional' in read) return value
    }
    throw who.unreadable?.(got) ?? new UnreadableAnswer(got)
  }

  return {
    base,
    json: json as Peer['json'],
    tell: async (method, path, options) => void (await send(method, path, options)),
    send,
    answer,
  }
}

/** Whether a failure comes of a request that its own signal cancelled. */
export const isAbort = (failure: unknown): boolean => fieldsOf(failure).name === 'AbortError'

const plainRefusal = (answer: Answer) => new Refusal(answer.said || `http_${answer.status}`, answer)

/** Reads a response to its end. A success that is cut off fails; a refusal still has its status to tell. */
export async function readAnswer(response: Response): Promise<Answer> {
  const { ok, status, statusText, headers } = response
  const text = await (ok ? response.text() : response.text().catch(() => ''))
  const json = parseJson(text)
  const body = fieldsOf(json)
  const code = filled(body.error) ?? ''
  const message = filled(body.message) ?? ''
  return { ok, status, statusText, headers, text, json, body, code, message, said: message || code }
}

/** The parsed body. One that is not JSON fails with the parser's own error. */
export const jsonOf = (answer: Answer): unknown => answer.json ?? JSON.parse(answer.text)

const isReadyToSend = (body: unknown): body is BodyInit =>
  body instanceof FormData || body instanceof Blob || body instanceof ArrayBuffer || ArrayBuffer.isView(body)

function requestOf(who: PeerOptions, method: string, options: RequestOptions): RequestInit {
  const { body, raw, signal, init } = options
  const json = body === undefined || isReadyToSend(body) ? undefined : JSON.stringify(body)
  const content = json ?? raw ?? (isReadyToSend(body) ? body : undefined)
  const isJson = json !== undefined || (typeof init?.body === 'string' && init.body !== '')
  return {
    method,
    ...(who.credentials && { credentials: who.credentials }),
    ...(content !== undefined && { body: content }),
    ...(signal && { signal }),
    ...init,
    headers: joinHeaders(
      isJson ? { 'content-type': 'application/json' } : undefined,
      bearer(who.token ?? ''),
      who.headers,
      options.headers,
      init?.headers,
    ),
  }
}

/** The limit also holds for a transport that does not listen to its signal. */
function runWithin<T>(
  limitMs: number,
  request: RequestInit,
  run: (init: RequestInit) => Promise<T>,
): Promise<T> {
  const stop = new AbortController()
  if (request.signal?.aborted) stop.abort()
  // Stays after the answer has begun, so that the caller can still cancel a stream.
  request.signal?.addEventListener('abort', () => stop.abort(), { once: true })
  return new Promise<T>((resolve, reject) => {
    const timer = setTimeout(() => {
      reject(new Error('connection_timeout'))
      stop.abort()
    }, limitMs)
    run({ ...request, signal: stop.signal })
      .finally(() => clearTimeout(timer))
      .then(resolve, reject)
  })
}
