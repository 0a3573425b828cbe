import type { Transport } from './bridge'

/** What a fake peer answers: a status with a JSON or text body, or a network failure. */
export type FakeAnswer = { status?: number; body?: unknown; headers?: Record<string, string> } | 'offline'

export interface SentRequest {
  /** Method and address: "GET https://hub.example/api/nodes". */
  line: string
  headers: Record<string, string>
  /** The parsed JSON body, or the body as it was sent. */
  body?: unknown
  credentials?: RequestCredentials
}

/** A transport for tests that remembers what was sent and gives the answers in turn, the last one again and again. */
export function fakePeer(...answers: FakeAnswer[]): { transport: Transport; sent: SentRequest[] } {
  const sent: SentRequest[] = []
  const transport: Transport = async (url, init = {}) => {
    const { method = 'GET', headers, body, credentials } = init
    sent.push({
      line: `${method} ${url}`,
      headers: Object.fromEntries(new Headers(headers)),
      ...(body !== undefined && { body: parsed(body) }),
      ...(credentials && { credentials }),
    })
    const answer = answers[Math.min(sent.length, answers.length) - 1] ?? {}
    if (answer === 'offline') throw new TypeError('Network request failed')
    const { status = 200, body: content } = answer
    const text = typeof content === 'string' ? content : JSON.stringify(content)
    return new Response(status === 204 || status === 304 ? null : text, {
      status,
      statusText: STATUS_TEXTS[status] ?? '',
      headers: answer.headers,
    })
  }
  return { transport, sent }
}

const STATUS_TEXTS: Record<number, string> = {
  403: 'Forbidden',
  404: 'Not Found',
  500: 'Internal Server Error',
}

function parsed(body: unknown): unknown {
  try {
    return JSON.parse(String(body))
  } catch {
    return body
  }
}
