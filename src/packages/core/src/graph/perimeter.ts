/*
 * Sums up a whole graph as one block with open ports, capabilities, effects and cost. The seams
 * between blocks decide what is internal: a matched input counts as fed and the output behind it
 * as consumed. Ports without a match stay on the outside.
 */
import { byTexts } from '../text/codeUnits'
import type { BlockCapability, BlockGraph, BlockSide } from './blockGraph'
import { recordsIn } from './blocks'
import { type CostEstimate, estimateCost } from './cost'
import { resolveGraph } from './seams'

export interface PerimeterPort {
  block: string
  port: string
  type: string
}

/** A graph seen as one block. */
export interface GraphPerimeter {
  side: BlockSide
  blocks: number
  /** Those that no block of the graph feeds. */
  inputs: (PerimeterPort & { required?: true })[]
  /** Those that no block of the graph consumes. */
  outputs: PerimeterPort[]
  capabilities: BlockCapability[]
  /** The ids of the effect blocks. */
  effects: string[]
  cost: CostEstimate
}

/**
 * JSON keeps the parts apart: a with b.c and a.b with c give different keys, where joining by dots
 * would give the same one.
 */
const keyOf = (...names: (string | undefined)[]) => JSON.stringify(names)

export function perimeter(graph: BlockGraph): GraphPerimeter {
  const { blocks } = graph
  // A match does not say whose input it feeds, so the consumer is added before the lists are
  // flattened.
  const seams = resolveGraph(graph).flatMap(({ consumer, matches }) =>
    matches.map((match) => ({ consumer, ...match })),
  )
  const fed = new Set(seams.map(({ consumer, input }) => keyOf(consumer, input)))
  // An output counts as consumed when any one of its fields is.
  const consumed = new Set(seams.map(({ from, path }) => keyOf(from, path[0])))
  // The map drops repeats. A missing scope and an empty one share a key, and neither leaves a
  // scope in the result.
  const capabilities = new Map(
    blocks
      .flatMap((block) => recordsIn(block.capabilities))
      .map(({ effect, scope }) => [keyOf(effect, scope ?? ''), { effect, ...(scope && { scope }) }]),
  )
  const effects = blocks.filter(({ side }) => side === 'effect').map(({ id }) => id)
  // One effect block makes the whole graph an effect; an empty graph is pure.
  return {
    side: effects.length > 0 ? 'effect' : 'pure',
    blocks: blocks.length,
    inputs: blocks.flatMap(({ id, inputs }) =>
      recordsIn(inputs)
        .filter(({ name }) => !fed.has(keyOf(id, name)))
        .map(({ name, type, required }) => ({ block: id, port: name, type, ...(required && { required }) })),
    ),
    outputs: blocks.flatMap(({ id, outputs }) =>
      recordsIn(outputs)
        .filter(({ name }) => !consumed.has(keyOf(id, name)))
        .map(({ name, type }) => ({ block: id, port: name, type })),
    ),
    capabilities: [...capabilities.values()].sort(byTexts(({ effect, scope = '' }) => [effect, scope])),
    effects,
    cost: estimateCost(graph),
  }
}
