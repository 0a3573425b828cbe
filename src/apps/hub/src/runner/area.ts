import type { CompanionStatus } from '@corvane/core/machines/companion'
import type { WebSocket } from 'ws'
import type { Call } from '../http'
import type { Routes } from '../routes'
import type { Agents } from './agent/agents'
import type { Terminals } from './terminals'
import type { Workspace } from './workspace'

/** What the areas of one machine's runner share. */
export interface Computer {
  /** What the machine was called when its runner started. */
  name?: string
  workspaces: Workspace[]
  /** The workspace that a route's `:ws` names; refuses an unknown one. */
  workspaceOf(call: Pick<Call, 'params'>): Workspace
  terminals: Terminals
  /** The agent tools that a made-up machine is listed with; it reports them in place of this computer's. */
  playedTools?: CompanionStatus['agents']
  /** It stands for another computer than the hub's own, and starts without example tasks and requests. */
  isMadeUp: boolean
  /** The played agents. Their first work is done when somebody first asks. */
  agents(): Promise<Agents>
  now(): number
}

/** A relayed request. Its path is what follows "/proxy"; `bodyOf` and the other helpers of `http.ts` take it. */
export type RunnerCall = Omit<Call, 'address'>

/**
 * One subject of a machine's runner: one file in `runner/areas/` and one line in `runner/areas.ts`, written like an
 * area of the hub (`../area.ts`). Its function is called once for each machine of each account, so its variables
 * are that machine's own; `areas/gates.ts` is a whole example.
 */
export interface RunnerArea {
  routes?: Routes<(call: RunnerCall) => Response | Promise<Response>>
  /** Takes over an opened socket. An `HttpError` that it throws closes the socket with that reason. */
  sockets?: Routes<(call: Pick<Call, 'url' | 'params'>, socket: WebSocket) => void>
  /** `raiseGate: (fields) => …` is `await hub.on(machineId).raiseGate(fields)` in a test. */
  commands?: Record<string, RunnerCommand>
  /** Ends what the area has started. */
  close?(): void | Promise<void>
}

export type RunnerCommand = (...args: never[]) => unknown
