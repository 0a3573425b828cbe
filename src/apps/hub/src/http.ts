import type { IncomingMessage, ServerResponse } from 'node:http'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream as NodeStream } from 'node:stream/web'
import { encodeEvent } from '@corvane/core/eventStream'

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
export class Refusal extends Error {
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

const BODY_LIMIT = 64 * 1024 * 1024

export function callOf(request: IncomingMessage, signal: AbortSignal): Call {
  const headers = new Headers()
  for (const [name, value] of Object.entries(request.headers)) {
    for (const one of [value ?? []].flat()) headers.append(name, one)
  }
  let body: Promise<Uint8Array<ArrayBuffer>> | null = null
  return {
    method: request.method ?? 'GET',
    url: urlOf(request.url ?? '/'),
    headers,
    params: {},
    signal,
    address: request.socket.remoteAddress ?? '',
    bytes: () => {
      body ??= readBody(request)
      return body
    },
  }
}

/** Only the path and the query count, whatever host the request line may name. */
function urlOf(target: string): URL {
  try {
    return new URL(target.startsWith('/') ? `http://hub${target}` : target)
  } catch {
    throw new Refusal(400, 'bad_address', 'That address cannot be read.')
  }
}

async function readBody(request: IncomingMessage): Promise<Uint8Array<ArrayBuffer>> {
  const pieces: Buffer[] = []
  let size = 0
  try {
    for await (const piece of request as AsyncIterable<Buffer>) {
      size += piece.length
      if (size > BODY_LIMIT) throw new Refusal(413, 'too_large', 'That is more than the hub takes at once.')
      pieces.push(piece)
    }
  } catch (failure) {
    throw failure instanceof Refusal ? failure : new Refusal(400, 'broken_off', 'The request broke off.')
  }
  return new Uint8Array(Buffer.concat(pieces))
}

/** The fields of a JSON body; an empty body has none. */
export async function fieldsOf(call: Call): Promise<Record<string, unknown>> {
  const text = new TextDecoder().decode(await call.bytes())
  if (!text.trim()) return {}
  let body: unknown
  try {
    body = JSON.parse(text)
  } catch {
    throw new Refusal(400, 'bad_json', 'The body is not JSON.')
  }
  return body !== null && typeof body === 'object' ? { ...body } : {}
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

export const noContent = () => new Response(null, { status: 204 })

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
  return new Response(body, { headers: { 'content-type': 'text/event-stream', 'cache-control': 'no-store' } })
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

/** Handlers by method and path, as in "GET /api/nodes/:id". */
export type Routes<Handler> = Record<string, Handler>

/** Finds the handler of a path; the first that fits wins. */
export function findRoute<Handler>(
  routes: Routes<Handler>,
  method: string,
  path: string,
): { handler: Handler; params: Record<string, string> } | null {
  for (const [key, handler] of Object.entries(routes)) {
    const [wanted, pattern] = key.split(' ') as [string, string]
    const params = wanted === method || wanted === 'ANY' ? matchPath(pattern, path) : null
    if (params) return { handler, params }
  }
  return null
}

function matchPath(pattern: string, path: string): Record<string, string> | null {
  const wanted = pattern.split('/')
  const given = path.split('/')
  const params: Record<string, string> = {}
  for (const [at, part] of wanted.entries()) {
    if (part === '*') {
      params.rest = given
        .slice(at)
        .map((one) => `/${one}`)
        .join('')
      return params
    }
    const text = given[at]
    if (text === undefined) return null
    if (part.startsWith(':')) {
      const value = decoded(text)
      if (!value) return null
      params[part.slice(1)] = value
    } else if (part !== text) return null
  }
  return wanted.length === given.length ? params : null
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return ''
  }
}
