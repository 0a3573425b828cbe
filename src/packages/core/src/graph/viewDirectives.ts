// Tells a canvas how to move from one state of a graph's view to the next.

export interface FrameEdge {
  from: string
  to: string
}

export interface FrameGroup {
  id: string
  label?: string
  blockIds: string[]
}

export interface GraphFrame {
  graph: { blocks: readonly { id: string }[]; edges: readonly FrameEdge[] }
  view?: { groups?: readonly FrameGroup[] }
}

export type ViewDirective =
  | { type: 'appear' | 'fit' | 'gap'; blockIds: string[] }
  | { type: 'rewire'; edges: FrameEdge[] }
  | { type: 'regroup'; groups: FrameGroup[] }

const edgeKey = ({ from, to }: FrameEdge) => JSON.stringify([from, to])
const groupsOf = (frame: GraphFrame) => frame.view?.groups ?? []

/** The same for any order of the groups and of the blocks in them. */
const fingerprint = (frame: GraphFrame) =>
  groupsOf(frame)
    .map(({ id, label, blockIds }) => JSON.stringify([id, label ?? null, [...blockIds].sort()]))
    .sort()
    .join()

const marking = (type: 'appear' | 'fit' | 'gap', ids: string[]): ViewDirective[] =>
  ids.length > 0 ? [{ type, blockIds: [...new Set(ids)] }] : []

/** Without a previous frame everything appears. What was removed gives no directive. */
export function diffGraph(previous: GraphFrame | null | undefined, next: GraphFrame): ViewDirective[] {
  const knownIds = new Set(previous?.graph.blocks.map(({ id }) => id))
  const ids = next.graph.blocks.map(({ id }) => id).filter((id) => !knownIds.has(id))
  const directives = marking('appear', ids)
  if (!previous) return [...directives, ...marking('fit', ids)]

  const knownEdges = new Set(previous.graph.edges.map(edgeKey))
  const edges = next.graph.edges
    .filter((edge) => !knownEdges.has(edgeKey(edge)))
    .map(({ from, to }) => ({ from, to }))
  if (edges.length > 0) directives.push({ type: 'rewire', edges })
  if (fingerprint(previous) !== fingerprint(next)) {
    const groups = groupsOf(next).map(({ id, label, blockIds }) => ({
      id,
      ...(typeof label === 'string' && { label }),
      blockIds: [...blockIds],
    }))
    directives.push({ type: 'regroup', groups })
  }
  return [...directives, ...marking('fit', [...ids, ...edges.flatMap(({ from, to }) => [from, to])])]
}

/** Marks the blocks that a validation found gaps in. */
export const gapDirectives = ({ gaps }: { gaps?: readonly { blockId?: string }[] }): ViewDirective[] =>
  marking(
    'gap',
    (gaps ?? []).flatMap(({ blockId }) => blockId || []),
  )
