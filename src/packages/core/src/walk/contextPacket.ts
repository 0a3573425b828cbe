/** A block as the caller has it. Fields that are not named here are kept unchanged. */
export interface ContextBlock {
  id: string
  dependencies?: string[]
  /** Only an "agreed" block may be the root of a generation. */
  decision?: string
  [field: string]: unknown
}

export interface ContextSource {
  scope: string
  revision: string | number
  blocks: readonly ContextBlock[]
}

export interface ContextLimits {
  maxDepth: number
  maxBlocks: number
  maxInputTokens: number
}

export interface ContextPacket {
  /** Each after those that it depends on. */
  blocks: ContextBlock[]
  omitted: string[]
  text: string
  estimatedTokens: number
  /** What the whole source would take. */
  fullEstimatedTokens: number
}

export const CONTEXT_LIMITS: Readonly<ContextLimits> = { maxDepth: 4, maxBlocks: 40, maxInputTokens: 6000 }

export const distinctSorted = (ids: Iterable<string> = []): string[] => [...new Set(ids)].sort()

const textOf = (blocks: readonly ContextBlock[]) => blocks.map((block) => JSON.stringify(block)).join('\n')

const areSound = ({ maxDepth, maxBlocks, maxInputTokens }: ContextLimits) =>
  Number.isInteger(maxDepth) &&
  maxDepth >= 0 &&
  Number.isInteger(maxBlocks) &&
  maxBlocks >= 1 &&
  Number.isFinite(maxInputTokens) &&
  maxInputTokens >= 1

/** The roots with what they depend on, as far as the limits allow. */
export function contextPacket(
  source: ContextSource,
  roots: readonly string[],
  limits: ContextLimits = CONTEXT_LIMITS,
  estimate = (text: string) => Math.ceil(text.length / 4),
): ContextPacket {
  if (!areSound(limits)) throw new Error('Invalid RLM limits')
  const byId = new Map(source.blocks.map((block) => [block.id, block]))
  if (byId.size !== source.blocks.length) throw new Error('Duplicate context block id')
  const blocks: ContextBlock[] = []
  const path = new Set<string>()
  const finished = new Set<string>()
  const omitted = new Set<string>()

  function visit(id: string, depth: number): void {
    if (path.has(id)) throw new Error(`Cyclic context dependency: ${id}`)
    const block = byId.get(id)
    if (!block) throw new Error(`Missing context block: ${id}`)
    if (finished.has(id)) return
    omitted.add(id)
    // Not marked as done: a shorter path may still lead to this block.
    if (depth > limits.maxDepth) return
    path.add(id)
    for (const dependency of distinctSorted(block.dependencies)) visit(dependency, depth + 1)
    path.delete(id)
    finished.add(id)
    if (blocks.length >= limits.maxBlocks || estimate(textOf([...blocks, block])) > limits.maxInputTokens)
      return
    omitted.delete(id)
    blocks.push({ ...block })
  }

  for (const root of distinctSorted(roots)) visit(root, 0)
  const text = textOf(blocks)
  return {
    blocks,
    omitted: distinctSorted(omitted),
    text,
    estimatedTokens: estimate(text),
    fullEstimatedTokens: estimate(textOf(source.blocks)),
  }
}
