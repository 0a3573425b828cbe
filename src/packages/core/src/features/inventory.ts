import type { Transport } from '../bridge'
import { encoded } from '../http'
import { fieldsOf } from '../json'
import { runnerPeer } from '../machines/runnerPeers'
import { asSent, block, isTrue, number, or, type Read, rows, text } from '../read'

const count = or(number, 0)
const entries = rows(asSent<unknown>)

const inventory = block(
  {
    root: or(text, ''),
    files: count,
    lines: count,
    bytes: count,
    langs: entries,
    dirs: entries,
    packages: count,
    parts: block(
      { top: count, total: count, declared: count, described: count, inferred: count },
      { keepRest: true },
    ),
    driftAsked: isTrue,
    dropped: count,
    gone: count,
    layers: entries,
  },
  { keepRest: true },
)
export type RepoInventory = Read<typeof inventory>

/** A client of what a runner has counted in its workspaces. */
export function projectMapSource(base: string, token = '', transport?: Transport) {
  const runner = runnerPeer(base, token, transport)
  return {
    /** An answer that counts no files is no inventory, and reads as an empty one. */
    inventory: (ws: string, { fresh, drift }: { fresh?: boolean; drift?: boolean } = {}) =>
      runner.json('GET', encoded`/workspaces/${ws}/map/inventory`, {
        query: { fresh, drift },
        read: (answer) => inventory(typeof fieldsOf(answer).files === 'number' ? answer : {}),
      }),
  }
}
