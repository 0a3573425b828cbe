import { fieldsOf, parseJson } from '../json'
import { asSent, block, rows } from '../read'
import type { BlockGraph } from './blockGraph'

/** Both from the repository's root. */
export const GRAPH_FILE = '.qv/graph.json'
export const VIEW_FILE = '.qv/view.json'

/** How a graph is arranged on the canvas. The entries are the canvas's own, and kept as they were read. */
export interface GraphView {
  /** By block id. */
  pos: Readonly<Record<string, unknown>>
  scopes: unknown[]
  groups: unknown[]
  hidden: unknown[]
}

/** The texts of a repository's files, by path. */
export type FileTexts = Readonly<Record<string, string | null | undefined>>

const entries = rows(asSent<unknown>)
const view = block({ pos: fieldsOf, scopes: entries, groups: entries, hidden: entries })

export const emptyGraph = (id: string): BlockGraph => ({ id, root: '', blocks: [] })

const fileText = (content: object) => `${JSON.stringify(content, null, 2)}\n`

export const serializeGraph: (graph: BlockGraph) => string = fileText
export const serializeView: (view: GraphView) => string = fileText

function hasBlockShape(value: unknown): boolean {
  const { id, inputs, outputs, refs } = fieldsOf(value)
  return typeof id === 'string' && [inputs, outputs, refs].every(Array.isArray)
}

/** Only the shape: a file that is written back must lose nothing, and the rest is for validation to report. */
function hasGraphShape(value: unknown): value is BlockGraph {
  const { root, blocks } = fieldsOf(value)
  return typeof root === 'string' && Array.isArray(blocks) && blocks.every(hasBlockShape)
}

/** Null without a usable graph. A root that names no block gives way to the first block. */
export function parseGraphFiles(files: FileTexts): ({ graph: BlockGraph } & GraphView) | null {
  const graph = parseJson(files[GRAPH_FILE] ?? '')
  if (!hasGraphShape(graph)) return null
  const root = (graph.blocks.find(({ id }) => id === graph.root) ?? graph.blocks[0])?.id ?? graph.root
  return { graph: { ...graph, root }, ...view(parseJson(files[VIEW_FILE] ?? '')) }
}
