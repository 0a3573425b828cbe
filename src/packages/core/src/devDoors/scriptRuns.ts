/*
 * Starts, lists, reads, cancels and forgets script runs on a runner, and gives the address of a
 * run's stream. All functions share the peer made from one base and token, and answers come back
 * unchecked.
 */
import type { Transport } from '../bridge'
import { encoded } from '../http'
import { devPeer } from './devPeer'

const runs = (ws: string) => encoded`/workspaces/${ws}/script-runs`
/**
 * The id is encoded, so `a/b` stays one segment, `a%2Fb`; `/cancel` is added afterwards to keep
 * its slash.
 */
const run = (ws: string, id: string) => runs(ws) + encoded`/${id}`

/** Tests, builds and package scripts that run in a workspace. */
export function scriptRunSource(base: string, token = '', transport?: Transport) {
  const { ask, streamUrl } = devPeer(base, token, transport)
  return {
    start: (ws: string, what: object) => ask('POST', runs(ws), what),
    list: (ws: string) => ask('GET', runs(ws)),
    get: (ws: string, id: string) => ask('GET', run(ws, id)),
    cancel: (ws: string, id: string) => ask('POST', `${run(ws, id)}/cancel`),
    forget: (ws: string, id: string) => ask('DELETE', run(ws, id)),
    /** What the runner offers to run. */
    runnables: (ws: string) => ask('GET', encoded`/workspaces/${ws}/runnables`),
    streamUrl: (ws: string, id: string) => streamUrl(run(ws, id)),
  }
}
