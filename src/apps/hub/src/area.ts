import type { WebSocket } from 'ws'
import type { Call, Routes } from './http'
import type { Me } from './hub'
import type { World } from './world'

type Answer = Response | Promise<Response>

/** One subject of the hub: what it answers, and what tests may change in it. */
export interface Area {
  /** Answered to anyone. */
  open?: Routes<(call: Call) => Answer>
  /** Answered to who is signed in. */
  routes?: Routes<(call: Call, me: Me) => Answer>
  /** Sockets for who is signed in. A handler may refuse; what it returns takes the opened socket over. */
  sockets?: Routes<(call: Call, me: Me) => SocketPlan>
  /** Commands of the tests' door, each for the world of one account. */
  commands?: Record<string, Command>
}

export interface SocketPlan {
  /** The machine at the other end: the socket closes when that machine goes or loses its access. */
  machineId?: string
  open?: (socket: WebSocket) => void
}

export type Command = (world: World, args: never) => unknown
