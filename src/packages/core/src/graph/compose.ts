import type { BlockGraph, GraphBlock } from './blockGraph'

/** Declares a block in code, where its type is checked. */
export const defineBlock = (block: GraphBlock): GraphBlock => block

/** Gives the graph back, or fails at a repeated id, a missing root or a reference to a missing block. */
export function defineGraph(graph: BlockGraph): BlockGraph {
  const ids = new Set<string>()
  for (const { id } of graph.blocks) {
    if (ids.has(id)) throw new Error(`duplicate block id "${id}"`)
    ids.add(id)
  }
  if (!ids.has(graph.root)) throw new Error(`root "${graph.root}" is not among the blocks`)
  for (const { id, refs } of graph.blocks) {
    const missing = refs.find(({ to }) => !ids.has(to))
    if (missing) throw new Error(`block "${id}" references missing block "${missing.to}"`)
  }
  return graph
}

export const composeGraph = (id: string, root: string, blocks: readonly GraphBlock[]): BlockGraph =>
  defineGraph({ id, root, blocks: [...blocks] })
