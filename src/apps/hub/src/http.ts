import type { IncomingMessage, ServerResponse } from 'node:http'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream as NodeStream } from 'node:stream/web'
import { encodeEvent } from '@corvane/core/eventStream'
import { type Fields, isFields, parseJson } from '@corvane/core/json'

/** One request, in the shapes of the web. */
export interface Call {
  method: string
  url: URL
  headers: Headers
  /** What the pattern's `:names` matched, decoded; `rest` is what its final `*` matched, as it was sent. */
  params: Record<string, string>
  /** Aborts when the client goes away before the answer is complete. */
  signal: AbortSignal
  address: string
  bytes(): Promise<Uint8Array<ArrayBuffer>>
}

/** The answer to a request that the hub turns down: a status, a code for programs and a sentence for people. */
export class HttpError extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
    readonly headers: Record<string, string> = {},
  ) {
    super(message)
  }

  toResponse(): Response {
    // The sign-in family is read by `code`, everything else by `error`.
    const body = { error: this.code, code: this.code, message: this.message }
    return Response.json(body, { status: this.status, headers: this.headers })
  }
}

/** `bodyLimitOf` says how many bytes of body the hub takes from this caller. */
export function callOf(
  request: IncomingMessage,
  signal: AbortSignal,
  bodyLimitOf: (call: Call) => number,
): Call {
  const headers = new Headers()
  for (const [name, value] of Object.entries(request.headers)) {
    for (const one of [value ?? []].flat()) headers.append(name, one)
  }
  let body: Promise<Uint8Array<ArrayBuffer>> | null = null
  const call: Call = {
    method: request.method ?? 'GET',
    url: urlOf(request.url ?? '/'),
    headers,
    params: {},
    signal,
    address: request.socket.remoteAddress ?? '',
    bytes: () => {
      body ??= readBody(request, bodyLimitOf(call))
      return body
    },
  }
  return call
}

/** Only the path and the query count, whatever host the request line may name. */
function urlOf(target: string): URL {
  try {
    return new URL(target.startsWith('/') ? `http://hub${target}` : target)
  } catch {
    throw new HttpError(400, 'bad_address', 'That address cannot be read.')
  }
}

async function readBody(request: IncomingMessage, limit: number): Promise<Uint8Array<ArrayBuffer>> {
  const pieces: Buffer[] = []
  let size = 0
  try {
    for await (const piece of request.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
      size += piece.length
      if (size > limit) throw new HttpError(413, 'too_large', 'That is more than the hub takes at once.')
      pieces.push(piece)
    }
  } catch (failure) {
    // The rest is thrown away as it comes, so that the sender gets to read the refusal.
    request.resume()
    throw failure instanceof HttpError ? failure : new HttpError(400, 'broken_off', 'The request broke off.')
  }
  return new Uint8Array(Buffer.concat(pieces))
}

/** JSON can be nested so deeply that writing it again overflows the stack. What an app sends never comes near this. */
const LEVELS_MAX = 100

const isNestedWithin = (levels: number, value: unknown): boolean =>
  typeof value !== 'object' ||
  value === null ||
  (levels > 0 && Object.values(value).every((one) => isNestedWithin(levels - 1, one)))

/** The value of a JSON text; undefined when it is not JSON, or nested too deeply to be handled. */
export function parseShallow(text: string): unknown {
  const value = parseJson(text)
  return isNestedWithin(LEVELS_MAX, value) ? value : undefined
}

/** The fields of a JSON body; an empty body has none. */
export async function bodyOf(call: Pick<Call, 'bytes'>): Promise<Fields> {
  const text = new TextDecoder().decode(await call.bytes())
  if (!text.trim()) return {}
  const body = parseShallow(text)
  if (body === undefined) throw new HttpError(400, 'bad_json', 'The body is not JSON that the hub can read.')
  return isFields(body) ? body : {}
}

/** The fields of a form that one of the hub's own pages sent. */
export async function formOf(call: Call): Promise<URLSearchParams> {
  return new URLSearchParams(new TextDecoder().decode(await call.bytes()))
}

export function textOf(value: unknown): string {
  return typeof value === 'string' ? value : ''
}

export function cookieOf(headers: Headers, name: string): string {
  for (const pair of (headers.get('cookie') ?? '').split(';')) {
    const at = pair.indexOf('=')
    if (at > 0 && pair.slice(0, at).trim() === name) return pair.slice(at + 1).trim()
  }
  return ''
}

/** The hub as this caller addresses it. A link that sets a cookie must keep to that name. */
export const originOf = (call: Call) => `http://${call.headers.get('host')}`

export const noContent = () => new Response(null, { status: 204 })

const EVENT_HEADERS = { 'content-type': 'text/event-stream', 'cache-control': 'no-store' }

/** Streams JSON events as they come; a client that leaves ends the source. */
export function eventStream(events: AsyncGenerator<unknown>): Response {
  const encoder = new TextEncoder()
  const body = new ReadableStream<Uint8Array>({
    async pull(controller) {
      const { done, value } = await events.next()
      if (done) controller.close()
      else controller.enqueue(encoder.encode(encodeEvent(value)))
    },
    async cancel() {
      await events.return(undefined)
    },
  })
  return new Response(body, { headers: EVENT_HEADERS })
}

/** Streams events by name. `left` aborts when the client leaves, and the source must then stop waiting. */
export function namedEventStream(
  source: (left: AbortSignal) => AsyncGenerator<[name: string, data: unknown]>,
): Response {
  const left = new AbortController()
  const events = source(left.signal)
  const body = new ReadableStream<Uint8Array>({
    async pull(controller) {
      const { done, value } = await events.next()
      if (done) controller.close()
      else controller.enqueue(Buffer.from(`event: ${value[0]}\n${encodeEvent(value[1])}`))
    },
    cancel: () => left.abort(),
  })
  return new Response(body, { headers: EVENT_HEADERS })
}

/** Sends the answer on, each piece as it comes. */
export async function send(answer: Response, target: ServerResponse, headOnly: boolean): Promise<void> {
  for (const [name, value] of answer.headers) {
    if (name !== 'set-cookie') target.setHeader(name, value)
  }
  const cookies = answer.headers.getSetCookie()
  if (cookies.length) target.setHeader('set-cookie', cookies)
  target.writeHead(answer.status)
  if (headOnly || !answer.body) {
    await answer.body?.cancel()
    target.end()
    return
  }
  target.flushHeaders()
  await pipeline(Readable.fromWeb(answer.body as NodeStream), target)
}
