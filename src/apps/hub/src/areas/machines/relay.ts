import type { WebSocket } from 'ws'
import type { Area } from '../../area'
import { findMachine, needApproved } from '../../fleet'
import { type Call, HttpError } from '../../http'
import type { Hub, Me } from '../../hub'
import type { Machine } from '../../world'

const ANSWER_LIMIT_MS = 120_000
/** These belong to one connection or to the hub's own sign-in, and stop at the relay. */
const OWN_HEADERS = [
  'connection',
  'keep-alive',
  'transfer-encoding',
  'upgrade',
  'te',
  'trailer',
  'content-length',
  'expect',
  'host',
  'origin',
  'cookie',
  'set-cookie',
  'authorization',
  'x-qv-org',
]

function reach(me: Me, id: string | undefined): Machine {
  const machine = findMachine(me, id)
  needApproved(machine)
  if (machine.presence !== 'online') {
    throw new HttpError(503, 'node_offline', 'This machine is not on the air.')
  }
  return machine
}

function withoutOwnHeaders(headers: Headers): Headers {
  const passed = new Headers(headers)
  for (const name of OWN_HEADERS) passed.delete(name)
  return passed
}

/** Passes requests on to a machine's runner, and its answers back as they come. */
export function relay(hub: Hub) {
  /** The service's own streams are those of the runner under another address. */
  const stream = ({ params, url, signal }: Call, me: Me) =>
    hub.runnerOf(me.world, reach(me, params.id)).handle({
      method: 'GET',
      path: url.pathname.replace(/^\/api\/nodes\/[^/]+(.*)\/events$/, '$1/stream') + url.search,
      headers: new Headers(),
      body: new Uint8Array(),
      signal,
    })

  return {
    routes: {
      'GET /api/nodes/:id/runs/:run/events': stream,
      'GET /api/nodes/:id/workspaces/:ws/sessions/:sid/transcript/events': stream,

      'ANY /api/nodes/:id/proxy/*': async (call, me) => {
        const machine = reach(me, call.params.id)
        const path = (call.params.rest || '/') + call.url.search
        const late = new AbortController()
        const timer = setTimeout(() => late.abort(), ANSWER_LIMIT_MS)
        try {
          const answer = await Promise.race([
            hub.runnerOf(me.world, machine).handle({
              method: call.method,
              path,
              headers: withoutOwnHeaders(call.headers),
              body: await call.bytes(),
              signal: AbortSignal.any([call.signal, late.signal]),
            }),
            new Promise<never>((_resolve, reject) => {
              late.signal.addEventListener('abort', () =>
                reject(new HttpError(504, 'node_timeout', 'This machine did not answer in time.')),
              )
            }),
          ])
          const headers = withoutOwnHeaders(answer.headers)
          // A file of a workspace must never run as a page of this origin.
          headers.set('content-security-policy', "sandbox; default-src 'none'")
          return new Response(answer.body, { status: answer.status, headers })
        } finally {
          clearTimeout(timer)
        }
      },
    },
    sockets: {
      'GET /api/nodes/:id/proxy/*': (call, me) => {
        const machine = reach(me, call.params.id)
        const query = new URLSearchParams(call.url.search)
        query.delete('token')
        const path = `${call.params.rest || '/'}${query.size ? `?${query}` : ''}`
        return {
          machineId: machine.id,
          open: (socket) => hub.runnerOf(me.world, machine).openSocket(path, socket),
        }
      },
    },
  } satisfies Area
}

/** A client of the terminal is told in a frame why it may not in, since a browser hides a refused upgrade. */
export function refuseTerminal(socket: WebSocket, refusal: HttpError): void {
  const { status, code } = refusal
  socket.send(JSON.stringify({ type: 'closed', code, status }))
  // A machine that is only off the air may be dialled again; the other refusals are final.
  socket.close(status === 503 ? 1013 : 4000 + status, code)
}
