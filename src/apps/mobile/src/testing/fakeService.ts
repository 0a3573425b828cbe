import type { FakeAnswer } from '@corvane/core/fakePeer'
import { fakePeer } from '@corvane/core/fakePeer'

export interface ServiceRequest {
  /** Method, path and query: "GET /api/ask?status=open". */
  line: string
  url: URL
  headers: Record<string, string>
  /** Parsed where it is JSON. */
  body?: unknown
  credentials?: RequestCredentials
}

type Answer = FakeAnswer | Response
/** `{ status, body, headers }`, "offline", a Response, or a promise or function that gives one of them. */
export type Reply = Answer | Promise<Answer> | ((request: ServiceRequest) => Answer | Promise<Answer>)

let routes: { pattern: string | RegExp; replies: Reply[] }[] = []
let requests: ServiceRequest[] = []

function matches(pattern: string | RegExp, { line, url }: ServiceRequest): boolean {
  if (typeof pattern !== 'string') return pattern.test(line)
  const [, method = '', end = ''] = /^([A-Z]+ )?(.*)$/.exec(pattern) ?? []
  return line.startsWith(method) && (end.includes('?') ? line : url.pathname).endsWith(end)
}

/**
 * Everything behind `platform/deviceHttp`. A pattern is the end of a path, with a method before it and a query after
 * it where they matter ("POST /api/pair"), or a regular expression over the request's line. What nothing answers
 * gets a 404.
 */
export const fakeService = {
  /** Answers with these replies in turn, and with the last one from then on. The newest pattern wins. */
  on(pattern: string | RegExp, ...replies: Reply[]): void {
    routes.unshift({ pattern, replies })
  },

  /** Keeps the matching requests waiting until the returned function gives their answer. */
  hold(pattern: string | RegExp): (answer: Answer) => void {
    let release = (_: Answer) => {}
    fakeService.on(pattern, new Promise<Answer>((resolve) => (release = resolve)))
    return release
  },

  /** The requests so far, oldest first. */
  sent: (pattern: string | RegExp = ''): ServiceRequest[] => requests.filter((one) => matches(pattern, one)),

  reset(): void {
    routes = []
    requests = []
  },
}

function parsed(body: unknown): unknown {
  try {
    return JSON.parse(String(body))
  } catch {
    return body
  }
}

export const fakeHttp: typeof fetch = (
  input,
  { method = 'GET', headers, body, credentials, signal } = {},
) => {
  const url = new URL(String(input))
  const request: ServiceRequest = {
    line: `${method} ${url.pathname}${url.search}`,
    url,
    headers: Object.fromEntries(new Headers(headers)),
    ...(body !== undefined && { body: parsed(body) }),
    ...(credentials && { credentials }),
  }
  requests.push(request)
  const replies = routes.find(({ pattern }) => matches(pattern, request))?.replies ?? []
  const reply = (replies.length > 1 ? replies.shift() : replies[0]) ?? { status: 404 }
  const respond = async () => {
    const answer = await (typeof reply === 'function' ? reply(request) : reply)
    return answer instanceof Response ? answer : fakePeer(answer).transport(url.href)
  }
  return new Promise((resolve, reject) => {
    const abort = () => reject(new DOMException('The operation was aborted.', 'AbortError'))
    if (signal?.aborted) return abort()
    signal?.addEventListener('abort', abort)
    respond().then(resolve, reject)
  })
}
