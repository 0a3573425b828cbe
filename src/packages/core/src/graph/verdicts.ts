import type { BlockGraph, GraphBlock } from './blockGraph'
import { recordsIn } from './blocks'
import { foldGraph } from './foldGraph'
import { isNonDeterministic } from './vocabulary'

/** What may be done with an earlier run: reuse its result, replay the attempt, or only read the record of it. */
export const CACHE_VERDICTS = ['memo', 'attempt', 'record'] as const

export interface CacheVerdict {
  block: string
  verdict: (typeof CACHE_VERDICTS)[number]
  reason: string
  /** It uses no non-deterministic block, neither directly nor through others. */
  settled: boolean
  /** The ids of the non-deterministic blocks that it uses. */
  sources: string[]
}

function reasonOf({ verdict, settled, sources }: Omit<CacheVerdict, 'reason'>): string {
  const caveat = `never a settled fact (non-deterministic: ${sources.join(', ')})`
  switch (verdict) {
    case 'record':
      return 'non-deterministic: the run is recorded as one observation, never replayed as an answer'
    case 'memo':
      return settled
        ? 'pure: the same content over the same inputs is the same output, forever'
        : `pure over a non-deterministic value: memoizable against that record, ${caveat}`
    case 'attempt':
      return settled
        ? 'effect: not a fact — only the idempotent attempt may be replayed'
        : `effect over a non-deterministic value: only the idempotent attempt may be replayed, ${caveat}`
  }
}

function kindOf(block: GraphBlock): CacheVerdict['verdict'] {
  if (isNonDeterministic(block)) return 'record'
  return block.side === 'pure' ? 'memo' : 'attempt'
}

/** The verdict of a block, given those of the blocks that it references, which decide only whether it is settled. */
export function foldVerdict(block: GraphBlock, below: readonly CacheVerdict[]): CacheVerdict {
  const own = isNonDeterministic(block) ? [block.id] : []
  const sources = [...new Set([...own, ...below.flatMap((one) => one.sources)])].sort()
  const settled = sources.length === 0 && below.every((one) => one.settled)
  const folded = { block: block.id, verdict: kindOf(block), settled, sources }
  return { ...folded, reason: reasonOf(folded) }
}

export const localVerdict = (block: GraphBlock): CacheVerdict => foldVerdict(block, [])

/** The verdict of every block, in their order. Fails on a cycle. */
export function cacheGraph(graph: BlockGraph): CacheVerdict[] {
  const verdicts = foldGraph<CacheVerdict>(graph, 'cache', (block, verdictOf) =>
    foldVerdict(
      block,
      recordsIn(block.refs).flatMap(({ to }) => verdictOf(to) ?? []),
    ),
  )
  return graph.blocks.flatMap(({ id }) => verdicts.get(id) ?? [])
}

export const proven = ({ verdict, settled }: CacheVerdict): boolean => verdict === 'memo' && settled
