import type { WebSocket } from 'ws'
import { HttpError } from '../http'
import { joinTables, makeRouter } from '../routes'
import { Agents } from './agent/agents'
import { playFirstLook, playFirstWork } from './agent/firstWork'
import type { Computer, RunnerArea, RunnerCommand } from './area'
import * as allAreas from './areas'
import { Terminals } from './terminals'
import { findWorkspace, type Workspace } from './workspace'

/** The programs of a machine, as the hub reaches them. */
export interface Runner {
  /** Answers one relayed request; `path` is what follows "/proxy", with the query. */
  handle(request: {
    method: string
    path: string
    headers: Headers
    body: Uint8Array<ArrayBuffer>
    signal: AbortSignal
  }): Promise<Response>
  /** Takes over a relayed socket. */
  openSocket(path: string, socket: WebSocket): void
  commands: Map<string, RunnerCommand>
  close(): Promise<void>
}

export interface RunnerOptions {
  name?: string
  workspaces: Workspace[]
  /** The copy of the example project that played agents work in. Without it a machine starts with no tasks. */
  example?: string
  /** It starts without the example tasks and gates, which a fleet would otherwise show once for each machine. */
  isMadeUp?: boolean
  playedTools?: Computer['playedTools']
  now?: () => number
  /** How long a shell waits for someone to come back. */
  lingerMs?: number
}

const LINGER_MS = 60 * 60_000

export function startRunner({
  name,
  workspaces,
  example,
  isMadeUp = false,
  playedTools,
  now = Date.now,
  lingerMs = LINGER_MS,
}: RunnerOptions): Runner {
  const terminals = new Terminals({ now, lingerMs })
  const agents = new Agents(now, example)
  let firstWork: Promise<void> | undefined
  const computer: Computer = {
    name,
    workspaces,
    workspaceOf: ({ params }) => findWorkspace(workspaces, params.ws),
    terminals,
    playedTools,
    isMadeUp,
    async agents() {
      const play = isMadeUp ? playFirstLook : playFirstWork
      if (example && workspaces[0]) firstWork ??= play(agents, workspaces[0])
      await firstWork
      return agents
    },
    now,
  }
  const areas = Object.entries<(computer: Computer) => RunnerArea>({ ...allAreas }).map(
    ([name, make]) => [name, make(computer)] as const,
  )
  const findRoute = makeRouter(areas.map(([name, area]) => [name, area.routes]))
  const findSocket = makeRouter(areas.map(([name, area]) => [name, area.sockets]))

  return {
    async handle({ method, path, headers, body, signal }) {
      const url = new URL(`http://runner${path}`)
      const route = findRoute(method, url.pathname)
      // A 404 without a body is how clients tell that a runner is too old for an endpoint.
      if (!route) return new Response(null, { status: 404 })
      try {
        return await route.handler({
          method,
          url,
          headers,
          params: route.params,
          signal,
          bytes: async () => body,
        })
      } catch (error) {
        if (error instanceof HttpError) return error.toResponse()
        throw error
      }
    },

    openSocket(path, socket) {
      // A close follows each error, and that is what the shells listen to.
      socket.on('error', () => {})
      const url = new URL(`http://runner${path}`)
      try {
        const route = findSocket('GET', url.pathname)
        if (!route) throw new HttpError(404, 'not_opened', 'This machine has no such socket.')
        route.handler({ url, params: route.params }, socket)
      } catch (error) {
        refuseSocket(socket, url.searchParams, error)
      }
    },

    commands: joinTables(areas.map(([name, area]) => [name, area.commands])),

    async close() {
      await Promise.all([terminals.close(), agents.close(), ...areas.map(([, area]) => area.close?.())])
    },
  }
}

/** Closes a socket with the reason, which a client may also ask for as a frame. */
function refuseSocket(socket: WebSocket, query: URLSearchParams, error: unknown): void {
  const { status, code, message } =
    error instanceof HttpError ? error : new HttpError(500, 'not_opened', 'The terminal did not start.')
  if (query.get('refused') === '1') socket.send(JSON.stringify({ type: 'refused', code, message }))
  if (query.get('closed') === '1') socket.send(JSON.stringify({ type: 'closed', code, status }))
  socket.close(4000 + status, code)
}
