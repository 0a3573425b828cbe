/*
 * Builds the requests of a runner's debug sessions and parses the events they report. The
 * functions from `debugSource` share one peer, and so one base and token; `sessions` and `session`
 * make the paths.
 */
import type { Transport } from '../bridge'
import { encoded } from '../http'
import { devPeer } from './devPeer'

const sessions = (ws: string) => encoded`/workspaces/${ws}/debug/sessions`
/**
 * Only the id is encoded. `door` is appended as it is, so that the slash in `/cmd` survives.
 */
const session = (ws: string, id: string, door = '') => sessions(ws) + encoded`/${id}` + door

export function debugSource(base: string, token = '', transport?: Transport) {
  const { ask, streamUrl } = devPeer(base, token, transport)
  return {
    start: (ws: string, what: object) => ask('POST', sessions(ws), what),
    list: (ws: string) => ask('GET', sessions(ws)),
    command: (ws: string, id: string, command: string) => ask('POST', session(ws, id, '/cmd'), { command }),
    breakpoints: (ws: string, id: string, path: string, breakpoints: readonly unknown[]) =>
      ask('POST', session(ws, id, '/breakpoints'), { path, breakpoints }),
    evaluate: (ws: string, id: string, expression: string, frameId?: number) =>
      ask('POST', session(ws, id, '/evaluate'), { expression, frameId }),
    frame: (ws: string, id: string, frameId: number) => ask('GET', session(ws, id, `/frames/${frameId}`)),
    // Sends nothing: it only gives the address at which to listen.
    streamUrl: (ws: string, id: string) => streamUrl(session(ws, id)),
  }
}

/** One event a line. Throws when a line is not JSON. */
export const parseDebugEvents = (text: string): unknown[] =>
  text
    .split('\n')
    .filter(Boolean)
    .map((line) => JSON.parse(line))
