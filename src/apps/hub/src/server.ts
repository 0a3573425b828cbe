import { createServer, type IncomingMessage, type ServerResponse, STATUS_CODES } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import type { Area } from './area'
import { asks } from './areas/asks'
import { assistant } from './areas/assistant'
import { handoff } from './areas/handoff'
import { joining } from './areas/joining'
import { machines } from './areas/machines'
import { notes } from './areas/notes'
import { pairing } from './areas/pairing'
import { profile } from './areas/profile'
import { push } from './areas/push'
import { refuseTerminal, relay } from './areas/relay'
import { sessions } from './areas/sessions'
import { signIn } from './areas/signIn'
import { talk } from './areas/talk'
import { tasks } from './areas/tasks'
import { Control, Cut } from './control'
import { CONTROL_PATH, WORLD_COOKIE } from './controlClient'
import { type Call, callOf, cookieOf, findRoute, noContent, Refusal, send } from './http'
import { Hub, type HubOptions } from './hub'
import { page } from './page'
import { serveWebBuild } from './webBuild'
import { START_EMAIL, type World } from './world'

export interface ServerOptions extends HubOptions {
  /** 0 takes any free port. */
  port: number
  /** The folder of the web build. */
  webRoot?: string
  /** Opens the tests' door to who knows it. */
  controlKey?: string
}

export interface RunningHub {
  url: string
  close(): Promise<void>
}

/** Starts the hub on this computer only. Fails with EADDRINUSE when the port is taken. */
export async function startHub(options: ServerOptions): Promise<RunningHub> {
  const hub = new Hub(options)
  const worldOfCall = (call: Call): World => {
    const credential = hub.findCredential(call, true)
    if (credential) return credential.world
    const account = control.isOpen ? cookieOf(call.headers, WORLD_COOKIE) : ''
    return hub.knownWorld(account) ?? hub.worldOf(START_EMAIL)
  }
  const areas: Area[] = [
    signIn(hub),
    handoff(hub, worldOfCall),
    pairing(hub),
    sessions(hub),
    joining(hub),
    machines(hub),
    tasks(hub),
    relay(hub),
    asks(hub),
    assistant(),
    notes(hub),
    push(),
    profile(),
    talk(hub),
  ]
  const merged = <Key extends keyof Area>(key: Key): NonNullable<Area[Key]> =>
    Object.assign({}, ...areas.map((area) => area[key]))
  const open = merged('open')
  const routes = merged('routes')
  const sockets = merged('sockets')
  const control = new Control(hub, options.controlKey ?? '', merged('commands'))
  const webBuild = options.webRoot ? serveWebBuild(options.webRoot) : async () => null

  const answer = async (call: Call): Promise<Response> => {
    const method = call.method === 'HEAD' ? 'GET' : call.method
    const path = call.url.pathname
    if (path.startsWith(`${CONTROL_PATH}/`) && method === 'POST') {
      return control.answer(call, path.slice(CONTROL_PATH.length + 1))
    }
    const openRoute = findRoute(open, method, path)
    if (!openRoute && !path.startsWith('/api/')) {
      return (method === 'GET' ? await webBuild(call) : null) ?? lost(path)
    }
    return control.pass(worldOfCall(call), call, async () => {
      try {
        if (openRoute) return await openRoute.handler({ ...call, params: openRoute.params })
        const me = hub.identify(call)
        const route = findRoute(routes, method, path)
        if (!route) throw new Refusal(404, 'not_found', 'The hub has no such door.')
        return await route.handler({ ...call, params: route.params }, me)
      } catch (failure) {
        return refusalOf(failure).toResponse()
      }
    })
  }

  const onRequest = async (request: IncomingMessage, target: ServerResponse) => {
    const gone = new AbortController()
    target.on('close', () => gone.abort())
    let result: Response
    try {
      const call = callOf(request, gone.signal)
      checkDoor(call, hub.origin)
      result = await answer(call)
    } catch (failure) {
      if (failure instanceof Cut) return request.socket.destroy()
      result = refusalOf(failure).toResponse()
    }
    try {
      await send(result, target, request.method === 'HEAD')
    } catch {
      // The client left, or the source broke off: either way the answer ends here.
      target.destroy()
    }
  }

  const upgrader = new WebSocketServer({ noServer: true, maxPayload: 16 * 1024 * 1024 })
  const onUpgrade = async (request: IncomingMessage, stream: Duplex, head: Buffer) => {
    stream.on('error', () => stream.destroy())
    const gone = new AbortController()
    stream.on('close', () => gone.abort())
    const accept = () =>
      new Promise<WebSocket>((resolve) => {
        upgrader.handleUpgrade(request, stream, head, (socket) => {
          socket.on('error', () => socket.terminate())
          resolve(socket)
        })
      })
    let call: Call
    try {
      call = callOf(request, gone.signal)
      checkDoor(call, hub.origin)
    } catch (failure) {
      return refuseUpgrade(stream, refusalOf(failure))
    }
    let socket: WebSocket | undefined
    try {
      const verdict = await control.pass(worldOfCall(call), call, async () => noContent())
      if (!verdict.ok) {
        const { error, message } = await verdict.json().catch(() => ({}))
        throw new Refusal(verdict.status, error ?? 'refused', message ?? 'Refused.')
      }
      const me = hub.identify(call, true)
      const path = call.url.pathname
      const route = findRoute(sockets, 'GET', path)
      if (!route) throw new Refusal(404, 'not_found', 'The hub has no such socket.')
      const plan = route.handler({ ...call, params: route.params }, me)
      socket = await accept()
      const { world, credential } = me
      hub.track({ world, path, credential, machineId: plan.machineId ?? null, socket })
      plan.open?.(socket)
    } catch (failure) {
      if (failure instanceof Cut) return stream.destroy()
      const refusal = refusalOf(failure)
      if (socket) return socket.close(1011, refusal.code)
      if (call.url.searchParams.has('closed')) refuseTerminal(await accept(), refusal)
      else refuseUpgrade(stream, refusal)
    }
  }

  const server = createServer((request, target) => void onRequest(request, target))
  server.on('upgrade', (request, stream, head) => void onUpgrade(request, stream, head))
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(options.port, '127.0.0.1', resolve)
  })
  hub.origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`

  return {
    url: hub.origin,
    async close() {
      await hub.close()
      const closed = new Promise((resolve) => server.close(resolve))
      server.closeAllConnections()
      // A client that does not answer the close must not keep the hub alive.
      const late = setTimeout(() => {
        for (const socket of upgrader.clients) socket.terminate()
      }, 500)
      await closed
      clearTimeout(late)
    },
  }
}

/**
 * The hub opens terminals on this computer, so it answers only under its own name (which ends DNS rebinding) and
 * only to its own pages. Programs that are no browser name no origin; they need a token or a cookie anyway.
 */
function checkDoor(call: Call, ownOrigin: string): void {
  const host = call.headers.get('host') ?? ''
  // Without a port when it is the usual one.
  const own = new URL(ownOrigin).host
  if (host !== own && host !== own.replace('127.0.0.1', 'localhost')) {
    throw new Refusal(421, 'foreign_host', 'The hub does not answer under that name.')
  }
  const origin = call.headers.get('origin')
  if (origin !== null && origin !== `http://${host}`) {
    throw new Refusal(403, 'foreign_origin', 'The hub answers only its own pages.')
  }
  // Browsers leave the origin out of simple reads, but say where those come from. A foreign link may still
  // open the app.
  const site = call.headers.get('sec-fetch-site') ?? 'none'
  const opensPage =
    call.headers.get('sec-fetch-mode') === 'navigate' && !call.url.pathname.startsWith('/api/')
  if (site !== 'none' && site !== 'same-origin' && !opensPage) {
    throw new Refusal(403, 'foreign_origin', 'The hub answers only its own pages.')
  }
}

function refusalOf(failure: unknown): Refusal {
  if (failure instanceof Refusal) return failure
  console.error('[hub] request failed', failure)
  return new Refusal(500, 'hub_failed', 'Something went wrong in the hub; its output says what.')
}

function refuseUpgrade(stream: Duplex, { status, code, message }: Refusal): void {
  const body = JSON.stringify({ error: code, message })
  stream.end(
    `HTTP/1.1 ${status} ${STATUS_CODES[status]}\r\nConnection: close\r\nContent-Type: application/json\r\n` +
      `Content-Length: ${Buffer.byteLength(body)}\r\n\r\n${body}`,
  )
}

function lost(path: string): Response {
  if (path !== '/') return page('Nothing here', '<p>The hub has no such page.</p>', { status: 404 })
  return page(
    'The hub is running',
    `<p>It serves no web build now. <a href="/link">Connect a phone</a> that shows a code, or
    <a href="/link/phone">show a code</a> to scan.</p>`,
  )
}
