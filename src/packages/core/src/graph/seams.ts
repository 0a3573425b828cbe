// A seam is where an output of one block feeds an input of a block that uses it.

import type { BlockGraph, BlockPort, GraphBlock } from './blockGraph'
import { blocksById, recordsIn, usedBlocks } from './blocks'

export interface SeamProducer {
  blockId: string
  outputs: BlockPort[]
}

export interface SeamMatch {
  input: string
  from: string
  /** The producer's output port, then the fields down to the one that feeds the input. */
  path: string[]
  type: string
}

export interface SeamGap {
  input: string
  type: string
  reason: string
}

export interface SeamResolution {
  consumer: string
  matches: SeamMatch[]
  gaps: SeamGap[]
}

type Candidate = Omit<SeamMatch, 'input'> & { name: string }

const candidatesOf = (from: string, ports: BlockPort[] | undefined, above: string[] = []): Candidate[] =>
  recordsIn(ports).flatMap(({ name, type, fields }) => {
    const path = [...above, name]
    return [{ from, path, name, type }, ...candidatesOf(from, fields, path)]
  })

const listed = (candidates: Candidate[]) =>
  candidates.map(({ from, path }) => [from, ...path].join('.')).join(', ')

function gapReason({ name, type }: BlockPort, exact: Candidate[], typed: Candidate[]): string {
  if (exact.length > 0) {
    return `ambiguous seam: ${exact.length} outputs named ${name} of type ${type} (${listed(exact)})`
  }
  return typed.length > 0
    ? `ambiguous seam: ${typed.length} outputs of type ${type} (${listed(typed)}) — rename one for an exact name+type match`
    : `no producer output exposes type ${type}`
}

/** Feeds each input from the one output of its name and type, else from the one output of its type. */
export function resolve(
  consumer: Pick<GraphBlock, 'id' | 'inputs'>,
  producers: readonly SeamProducer[],
): SeamResolution {
  const candidates = producers.flatMap(({ blockId, outputs }) => candidatesOf(blockId, outputs))
  const matches: SeamMatch[] = []
  const gaps: SeamGap[] = []
  for (const port of recordsIn(consumer.inputs)) {
    const { name: input, type } = port
    const typed = candidates.filter((candidate) => candidate.type === type)
    const exact = typed.filter((candidate) => candidate.name === input)
    const [best, rival] = exact.length > 0 ? exact : typed
    if (best && !rival) matches.push({ input, from: best.from, path: best.path, type })
    else if (best || port.required) gaps.push({ input, type, reason: gapReason(port, exact, typed) })
  }
  return { consumer: consumer.id, matches, gaps }
}

export function resolveGraph(graph: BlockGraph): SeamResolution[] {
  const byId = blocksById(graph)
  return graph.blocks.map((block) =>
    resolve(
      block,
      usedBlocks(block, byId).map(({ id, outputs }) => ({ blockId: id, outputs })),
    ),
  )
}
