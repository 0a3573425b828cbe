import { randomUUID } from 'node:crypto'
import { request } from 'node:http'
import { type HubControl, hubControl } from './controlClient'
import type { Runner } from './runner/runner'
import { type RunningHub, type ServerOptions, startHub } from './server'

export const CONTROL_KEY = randomUUID()

// The tests wait for what happens and never for a time, so that only a hang runs out of it.
jest.setTimeout(60_000)

/** A runner that answers with what it was asked, and greets on its sockets. */
export function echoRunner(): Runner {
  return {
    async handle({ method, path, headers, body }) {
      const seen = {
        method,
        path,
        headers: Object.fromEntries(headers),
        body: new TextDecoder().decode(body),
      }
      return Response.json(seen, { headers: { 'set-cookie': 'leak=1' } })
    },
    openSocket(path, socket) {
      socket.send(path)
    },
    commands: new Map(),
    async close() {},
  }
}

export interface TestHub extends RunningHub {
  control(account: string): HubControl
  /** A request with everything settable, the host included. */
  ask(
    path: string,
    options?: { method?: string; headers?: Record<string, string>; body?: unknown },
  ): Promise<{ status: number; headers: Record<string, string | string[] | undefined>; text: string }>
}

export async function startTestHub(options: Partial<ServerOptions> = {}): Promise<TestHub> {
  const hub = await startHub({
    port: 0,
    controlKey: CONTROL_KEY,
    startRunner: echoRunner,
    wakeMs: 1,
    ...options,
  })
  return {
    ...hub,
    control: (account) => hubControl({ url: hub.url, key: CONTROL_KEY }, account),
    ask: (path, { method, headers = {}, body } = {}) =>
      new Promise((resolve, reject) => {
        const { port } = new URL(hub.url)
        const call = request(
          { host: '127.0.0.1', port, path, method: method ?? (body ? 'POST' : 'GET'), headers, agent: false },
          async (answer) => {
            let text = ''
            for await (const piece of answer) text += piece
            resolve({ status: answer.statusCode ?? 0, headers: answer.headers, text })
          },
        )
        call.on('error', reject)
        call.end(body === undefined ? undefined : JSON.stringify(body))
      }),
  }
}

/** The header that sends these cookies. */
export const asCookie = (cookies: { name: string; value: string }[]) => ({
  cookie: cookies.map(({ name, value }) => `${name}=${value}`).join('; '),
})
