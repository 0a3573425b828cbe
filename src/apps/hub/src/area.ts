import type { WebSocket } from 'ws'
import type { Call } from './http'
import type { Me } from './hub'
import type { Routes } from './routes'
import type { World } from './world'

type Answer = Response | Promise<Response>

/**
 * One subject of the hub: what it answers, and what tests may change in it. An area is one file in `areas/` and one
 * line in `areas.ts`; `areas/asks.ts` is a whole example.
 *
 * - The file exports a function of the hub that returns `{ … } satisfies Area`. Written so, and not as the return
 *   type, its commands keep their types and appear on `HubControl` by themselves.
 * - Its records, and those that a new account starts with, live in its own `perWorld(…)`, or in `perPerson(…)` when
 *   they are one person's.
 * - What it sends `satisfies` the type that the client in `@corvane/core` reads.
 *
 * What a machine answers behind "/api/nodes/:id/proxy" is an area of the runner: see `runner/area.ts`.
 */
export interface Area {
  /** Answered to anyone, with bodies of 64 KB at most. */
  open?: Routes<(call: Call) => Answer>
  /** Answered to who is signed in. */
  routes?: Routes<(call: Call, me: Me) => Answer>
  /** Sockets for who is signed in. A handler may refuse; what it returns takes the opened socket over. */
  sockets?: Routes<(call: Call, me: Me) => SocketPlan>
  /** `say: (world, from, text) => …` is `await hub.say(from, text)` in a test. Arguments and result travel as JSON. */
  commands?: Record<string, Command>
}

interface SocketPlan {
  /** The machine at the other end: the socket closes when that machine goes or loses its access. */
  machineId?: string
  open?: (socket: WebSocket) => void
}

export type Command = (world: World, ...args: never[]) => unknown
