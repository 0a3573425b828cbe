import type { BlockGraph, GraphBlock } from './blockGraph'
import { blocksById } from './blocks'

/**
 * Computes a value for every block from the values of the blocks that it references, which `valueAt` gives
 * (undefined for an id that names no block). Entries come in the order computed. A cycle fails, naming the subject.
 */
export function foldGraph<T>(
  graph: BlockGraph,
  subject: string,
  compute: (block: GraphBlock, valueAt: (id: string) => T | undefined) => T,
): Map<string, T> {
  const byId = blocksById(graph)
  const done = new Map<string, T>()
  const entered = new Set<string>()

  function valueAt(id: string): T | undefined {
    const block = byId.get(id)
    if (block && !done.has(id)) {
      if (entered.has(id)) throw new Error(`${subject}: dependency cycle through "${id}"`)
      entered.add(id)
      done.set(id, compute(block, valueAt))
    }
    return done.get(id)
  }

  for (const { id } of graph.blocks) valueAt(id)
  return done
}
