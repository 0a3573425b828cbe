import { isFields } from '../json'
import type { BlockGraph, BlockPort, BlockSide, GraphBlock } from './blockGraph'
import { type FileTexts, type GraphView, parseGraphFiles as parseWithView } from './graphFiles'

export { GRAPH_FILE, VIEW_FILE } from './graphFiles'

/** The graph with the positions alone, for callers that keep no other part of its view. */
export function parseGraphFiles(files: FileTexts): ({ graph: BlockGraph } & Pick<GraphView, 'pos'>) | null {
  const parsed = parseWithView(files)
  return parsed && { graph: parsed.graph, pos: parsed.pos }
}

/** The entries of a block's list. A file written by hand may hold anything there; validation reports that. */
export const recordsIn = <T>(entries: readonly T[] | undefined): T[] =>
  Array.isArray(entries) ? entries.filter((entry): boolean => isFields(entry)) : []

/** Of blocks with the same id, the last counts. */
export const blocksById = (graph: BlockGraph): Map<string, GraphBlock> =>
  new Map(graph.blocks.map((block) => [block.id, block]))

/** The blocks of the graph whose outputs this one consumes, each once. */
export function usedBlocks(block: GraphBlock, byId: Map<string, GraphBlock>): GraphBlock[] {
  const ids = new Set(
    recordsIn(block.refs)
      .filter((ref) => ref.kind === 'uses')
      .map((ref) => ref.to),
  )
  return [...ids].flatMap((id) => byId.get(id) ?? [])
}

/** Every block after the blocks that it uses. Fails on a cycle. */
export function orderBlocks(graph: BlockGraph): GraphBlock[] {
  const byId = blocksById(graph)
  const placed = new Set<string>()
  const ordered: GraphBlock[] = []
  let waiting = graph.blocks
  while (waiting.length > 0) {
    const left: GraphBlock[] = []
    for (const block of waiting) {
      if (usedBlocks(block, byId).every(({ id }) => placed.has(id))) {
        placed.add(block.id)
        ordered.push(block)
      } else left.push(block)
    }
    if (left.length === waiting.length) {
      throw new Error(`dependency cycle between: ${left.map(({ id }) => id).join(', ')}`)
    }
    waiting = left
  }
  return ordered
}

/** What a runner needs to run one block. */
export interface BlockRunSpec {
  blockId: string
  side: BlockSide
  kind: string
  language?: string
  entrypoint?: string
  inputs: Record<string, unknown>
  ports: BlockPort[]
  expectedOutputs: BlockPort[]
}

export function blockSpec(block: GraphBlock, inputs: Record<string, unknown> = {}): BlockRunSpec {
  const { id, side, kind, language, entrypoint } = block
  return {
    blockId: id,
    side,
    kind,
    ...(language && { language }),
    ...(entrypoint && { entrypoint }),
    inputs,
    ports: block.inputs ?? [],
    expectedOutputs: block.outputs ?? [],
  }
}

/** How screens show a kind of block. */
export interface KindMeta {
  /** One of the theme's block categories. */
  cat: string
  det: 'det' | 'nondet' | null
  icon: string
  label: string
}

const KIND_METAS = new Map<string, KindMeta>([
  ['deterministic', { cat: 'logic', det: 'det', icon: 'compute', label: 'Deterministic' }],
  ['non-deterministic', { cat: 'ai', det: 'nondet', icon: 'ai', label: 'AI step' }],
  ['compute', { cat: 'logic', det: 'det', icon: 'compute', label: 'Compute' }],
  ['data', { cat: 'data', det: null, icon: 'db', label: 'Data' }],
  ['repository', { cat: 'data', det: null, icon: 'db', label: 'Repository' }],
  ['integration', { cat: 'integration', det: null, icon: 'integ', label: 'Integration' }],
])

export const metaOf = ({ kind }: Pick<GraphBlock, 'kind'>): KindMeta =>
  KIND_METAS.get(kind) ?? { cat: 'generic', det: null, icon: 'mock', label: kind }

/** The names of the inputs and the types of the outputs: "key · value → boolean". */
export function sigOf({ inputs, outputs }: Pick<GraphBlock, 'inputs' | 'outputs'>): string {
  if (inputs.length === 0 && outputs.length === 0) return ''
  const side = (words: string[]) => words.join(' · ') || '—'
  return `${side(recordsIn(inputs).map((port) => port.name))} → ${side(recordsIn(outputs).map((port) => port.type))}`
}
