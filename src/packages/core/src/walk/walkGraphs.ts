import type { ImportMapNode } from '../canvas/importMap'
import type { BlockGraph, GraphBlock } from '../graph/blockGraph'
import { fieldsOf, isFields } from '../json'
import { asSent, fields, rows } from '../read'

const GRAPH_FIELDS = ['id', 'root', 'blocks']
const BLOCK_FIELDS =
  'id name version category kind side inputs outputs refs cost metadata tests language entrypoint capabilities hash'.split(
    ' ',
  )

/** Names the first field that a proposed graph may not have; null when there is none. */
export function unknownFields(graph: unknown): string | null {
  if (!isFields(graph)) return null
  const onGraph = Object.keys(graph).find((key) => !GRAPH_FIELDS.includes(key))
  if (onGraph !== undefined) return `unknown field "${onGraph}" on the graph`
  for (const block of rows(fields)(graph.blocks)) {
    const onBlock = Object.keys(block).find((key) => !BLOCK_FIELDS.includes(key))
    if (onBlock !== undefined) return `unknown field "${onBlock}" on block "${block.id || '?'}"`
  }
  return null
}

const listOf = rows(asSent<unknown>)

/** Puts the ids of a proposed flow under a slug, so that the flows of several units can be joined. */
export function namespaceFlow(flow: unknown, slug: string): BlockGraph | null {
  const { blocks: sent, root } = fieldsOf(flow)
  const own = listOf(sent).map((block) => fieldsOf(block))
  if (!own.length) return null
  const known = new Set(own.map(({ id }) => id))
  const isKnown = (id: unknown) => typeof id === 'string' && known.has(id)
  const under = (id: unknown) => `${slug}/${id ?? ''}`
  // The blocks are passed on as the agent wrote them: the runner validates them.
  const blocks = own.map((block) =>
    asSent<GraphBlock>({
      ...block,
      id: under(block.id),
      inputs: listOf(block.inputs),
      outputs: listOf(block.outputs),
      refs: listOf(block.refs).map((ref) =>
        isFields(ref) && isKnown(ref.to) ? { ...ref, to: under(ref.to) } : ref,
      ),
    }),
  )
  return { id: `${slug}-rlm`, root: isKnown(root) ? under(root) : blocks[0]!.id, blocks }
}

type Unit = Pick<ImportMapNode, 'name' | 'path' | 'status'>

/** Stands for a unit that has no flow of its own. */
function containerFor({ name, path, status }: Unit, slug: string): GraphBlock {
  const isPure = status === 'pure'
  return {
    id: `${slug}/self`,
    name: name || path,
    kind: isPure ? 'deterministic' : 'compute',
    side: isPure ? 'pure' : 'effect',
    inputs: [],
    outputs: [],
    refs: [],
  }
}

interface Assembly {
  id: string
  node: Unit
  slug: string
  own?: BlockGraph | null
  children?: readonly BlockGraph[]
}

/** Joins the namespaced flows of a unit and its children into one graph, whose root contains theirs. */
export function assembleGraph({ id, node, slug, own, children = [] }: Assembly): BlockGraph | null {
  if (!own && !children.length) return null
  const blocks = own?.blocks.length ? own.blocks.map((block) => ({ ...block })) : [containerFor(node, slug)]
  const root = blocks.find((block) => block.id === own?.root) ?? blocks[0]!
  for (const { root: to } of children) {
    if (!root.refs.some((ref) => ref?.kind === 'contains' && ref.to === to))
      root.refs = [...root.refs, { kind: 'contains', to }]
  }
  return { id, root: root.id, blocks: [...blocks, ...children.flatMap((child) => child.blocks)] }
}
