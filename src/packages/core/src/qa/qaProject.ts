/*
 * Binds one runner peer to an address and token and offers the QA requests of a workspace over it,
 * encoding the workspace name so that a slash in it cannot change the path.
 */
import type { Transport } from '../bridge'
import { encoded } from '../http'
import { toolingPeer } from '../machines/runnerPeers'

/** A client of the QA scenarios in the workspaces of one machine. */
export function qaProjectSource(base: string, token = '', transport?: Transport) {
  const runner = toolingPeer(base, token, transport)
  return {
    get: (workspace: string) => runner.json('GET', encoded`/workspaces/${workspace}/qa`),
    init: (workspace: string, body: object) =>
      runner.json('POST', encoded`/workspaces/${workspace}/qa/init`, { body }),
    saveScenario: (workspace: string, title: string, steps: readonly unknown[]) =>
      runner.json('POST', encoded`/workspaces/${workspace}/qa/scenarios`, { body: { title, steps } }),
  }
}
