import { createServer, type IncomingMessage, type ServerResponse, STATUS_CODES } from 'node:http'
import { type AddressInfo, createServer as createSocketServer, type Server } from 'node:net'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import type { Area } from './area'
import * as allAreas from './areas'
import { refuseTerminal } from './areas/machines/relay'
import { withDesktopAtRoot } from './areas/store/store'
import { Control, Cut, steering } from './control'
import { CONTROL_PATH } from './controlNames'
import { devServer } from './devServer'
import { type Call, callOf, HttpError, noContent, send } from './http'
import { Hub, type HubOptions } from './hub'
import { page } from './page'
import { joinTables, makeRouter, type OfArea } from './routes'
import { serveWebBuild } from './webBuild'

const BODY_LIMIT_BYTES = 64 * 1024 * 1024
/** For callers who have proved nothing: parsing a large body would keep everybody else waiting. */
const OPEN_BODY_LIMIT_BYTES = 64 * 1024

export interface ServerOptions extends HubOptions {
  /** 0 takes any free port. */
  port: number
  /** The folder of the web build. */
  webRoot?: string
  /** The bundler's own server, which stands in for the web build while somebody works on the app. */
  bundler?: string
}

export interface RunningHub {
  url: string
  close(): Promise<void>
}

/** Starts the hub on this computer only. Fails with EADDRINUSE when the port is taken. */
export async function startHub(options: ServerOptions): Promise<RunningHub> {
  const hub = new Hub(options)
  const areas = Object.entries<(hub: Hub) => Area>({ ...allAreas, steering }).map(
    ([name, make]) => [name, make(hub)] as const,
  )
  // One router for both kinds, so that an open route cannot hide one that needs a sign-in.
  const findRoute = makeRouter(areas.flatMap(([name, area]) => routesOf(hub, name, area)))
  const findSocket = makeRouter(areas.map(([name, area]) => [name, area.sockets]))
  const control = new Control(hub, joinTables(areas.map(([name, area]) => [name, area.commands])))
  const bundler = options.bundler ? devServer(options.bundler) : null
  const webBuild = options.webRoot ? withDesktopAtRoot(serveWebBuild(options.webRoot)) : async () => null

  const bodyLimitOf = (call: Call) => {
    const route = findRoute(call.method, call.url.pathname)
    const isKnown = control.admits(call) || (!route?.handler.isOpen && hub.findCredential(call))
    return isKnown ? BODY_LIMIT_BYTES : OPEN_BODY_LIMIT_BYTES
  }
  const receive = (request: IncomingMessage, signal: AbortSignal) => {
    const call = callOf(request, signal, bodyLimitOf)
    checkCaller(call, hub.origin, hub.privateName)
    return call
  }

  const answer = async (call: Call): Promise<Response> => {
    const method = call.method === 'HEAD' ? 'GET' : call.method
    const path = call.url.pathname
    if (path.startsWith(`${CONTROL_PATH}/`) && method === 'POST') {
      return control.answer(call, path.slice(CONTROL_PATH.length + 1))
    }
    const route = findRoute(method, path)
    if (!route && !path.startsWith('/api/')) {
      if (bundler) return bundler.serve(call)
      return (method === 'GET' ? await webBuild(call) : null) ?? lost(path)
    }
    return control.pass(hub.worldOfCall(call), call, async () => {
      try {
        if (route) return await route.handler.answer({ ...call, params: route.params })
        // Strangers do not learn which endpoints there are.
        hub.identify(call)
        throw new HttpError(404, 'not_found', 'The hub has no such endpoint.')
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
      result = await answer(receive(request, gone.signal))
    } catch (failure) {
      if (failure instanceof Cut || gone.signal.aborted) return request.socket.destroy()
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
  /** Opens sockets only to say why they close again. */
  const refuser = new WebSocketServer({ noServer: true, maxPayload: 1024 })
  const onUpgrade = async (request: IncomingMessage, stream: Duplex, head: Buffer) => {
    stream.on('error', () => stream.destroy())
    const gone = new AbortController()
    stream.on('close', () => gone.abort())
    const accept = (by: WebSocketServer) =>
      new Promise<WebSocket>((resolve) => {
        by.handleUpgrade(request, stream, head, (socket) => {
          socket.on('error', () => socket.terminate())
          resolve(socket)
        })
      })
    let call: Call
    try {
      call = receive(request, gone.signal)
    } catch (failure) {
      return refuseUpgrade(stream, refusalOf(failure))
    }
    if (bundler?.hasSocket(call.url.pathname)) return bundler.join(await accept(upgrader), call)
    let socket: WebSocket | undefined
    try {
      const verdict = await control.pass(hub.worldOfCall(call), call, async () => noContent())
      if (!verdict.ok) {
        const { error, message } = await verdict.json().catch(() => ({}))
        throw new HttpError(verdict.status, error ?? 'refused', message ?? 'Refused.')
      }
      const me = hub.identify(call, true)
      const path = call.url.pathname
      const route = findSocket('GET', path)
      if (!route) throw new HttpError(404, 'not_found', 'The hub has no such socket.')
      const plan = route.handler({ ...call, params: route.params }, me)
      socket = await accept(upgrader)
      const { world, credential } = me
      hub.track({ world, path, credential, machineId: plan.machineId ?? null, socket })
      plan.open?.(socket)
    } catch (failure) {
      if (failure instanceof Cut) return stream.destroy()
      const refusal = refusalOf(failure)
      if (socket) return socket.close(1011, refusal.code)
      if (call.url.searchParams.has('closed')) refuseTerminal(await accept(refuser), refusal)
      else refuseUpgrade(stream, refusal)
    }
  }

  /** The answers of one connection go out in order, so more of them at a time would only fill the memory. */
  const turns = new WeakMap<Duplex, Promise<void>>()
  const server = createServer((request, target) => {
    const { socket } = request
    const turn = (turns.get(socket) ?? Promise.resolve())
      .then(async () => {
        if (!socket.destroyed) await onRequest(request, target)
      })
      .catch((failure) => {
        console.error('[hub] request failed', failure)
        socket.destroy()
      })
    turns.set(socket, turn)
  })
  server.on('upgrade', (request, stream, head) => {
    onUpgrade(request, stream, head).catch((failure) => {
      console.error('[hub] socket failed', failure)
      stream.destroy()
    })
  })
  const listen = (one: Server, port: number, host: string) =>
    new Promise<void>((resolve, reject) => {
      one.once('error', reject)
      one.listen(port, host, () => {
        one.off('error', reject)
        resolve()
      })
    })
  // For names under ".localhost" browsers try [::1] first: whoever listened there would get the session.
  const second = createSocketServer((socket) => server.emit('connection', socket))
  for (let port = 0; !port; ) {
    await listen(server, options.port, '127.0.0.1')
    port = (server.address() as AddressInfo).port
    await listen(second, port, '::1').catch(async (failure: NodeJS.ErrnoException) => {
      // Without that address nobody can listen on it.
      if (failure.code !== 'EADDRINUSE') return
      await new Promise((resolve) => server.close(resolve))
      if (options.port) throw failure
      port = 0
    })
  }
  // From now on an error is about one connection, such as one too many for this computer.
  for (const one of [server, second])
    one.on('error', (failure) => console.error('[hub] connection failed', failure.message))
  hub.origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`

  return {
    url: hub.origin,
    async close() {
      await hub.close()
      second.close()
      const closed = new Promise((resolve) => server.close(resolve))
      server.closeAllConnections()
      // A client that does not answer the close must not keep the hub alive.
      const late = setTimeout(() => {
        for (const { clients } of [upgrader, refuser]) for (const socket of clients) socket.terminate()
      }, 500)
      await closed
      clearTimeout(late)
    },
  }
}

interface Endpoint {
  isOpen: boolean
  answer(call: Call): Response | Promise<Response>
}

function routesOf(hub: Hub, name: string, { open = {}, routes = {} }: Area): OfArea<Endpoint>[] {
  const forAnyone = Object.entries(open).map(([route, answer]) => [route, { isOpen: true, answer }])
  const forSignedIn = Object.entries(routes).map(([route, handler]) => [
    route,
    { isOpen: false, answer: (call: Call) => handler(call, hub.identify(call)) },
  ])
  return [forAnyone, forSignedIn].map((entries) => [name, Object.fromEntries(entries)])
}

/**
 * The hub opens terminals on this computer, so it answers only under its own name (which ends DNS rebinding) and
 * only to its own pages. Programs that are no browser name no origin; they need a token or a cookie anyway.
 */
function checkCaller(call: Call, ownOrigin: string, privateName: string): void {
  const host = call.headers.get('host') ?? ''
  // Without a port when it is the usual one.
  const own = new URL(ownOrigin).host
  const names = ['127.0.0.1', 'localhost', ...(privateName ? [privateName] : [])]
  if (!names.some((name) => host === own.replace('127.0.0.1', name))) {
    throw new HttpError(421, 'foreign_host', 'The hub does not answer under that name.')
  }
  const origin = call.headers.get('origin')
  if (origin !== null && origin !== `http://${host}`) {
    throw new HttpError(403, 'foreign_origin', 'The hub answers only its own pages.')
  }
  // Browsers leave the origin out of simple reads, but say where those come from. A foreign link may still
  // open the app.
  const site = call.headers.get('sec-fetch-site') ?? 'none'
  const opensPage =
    call.headers.get('sec-fetch-mode') === 'navigate' && !call.url.pathname.startsWith('/api/')
  if (site !== 'none' && site !== 'same-origin' && !opensPage) {
    throw new HttpError(403, 'foreign_origin', 'The hub answers only its own pages.')
  }
}

function refusalOf(failure: unknown): HttpError {
  if (failure instanceof HttpError) return failure
  console.error('[hub] request failed', failure)
  return new HttpError(500, 'hub_failed', 'Something went wrong in the hub; its output says what.')
}

function refuseUpgrade(stream: Duplex, { status, code, message }: HttpError): void {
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
