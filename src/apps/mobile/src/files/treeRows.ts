import type { TreeNode } from '@corvane/core/machines/workspaces'
import { baseName } from './fileModel'

/** Whether a folder is open, by its path. */
export type Toggles = ReadonlyMap<string, boolean>

/** A visible entry of the tree. */
export interface TreeRow {
  kind: 'folder' | 'file'
  label: string
  depth: number
  path: string
  open?: boolean
  /** The git letters of a changed file. */
  status?: string
}

const WITHOUT_DOCS = new Set('node_modules dist build out target coverage vendor __pycache__ venv'.split(' '))

export const isDocFile = (path: string): boolean => /\.(md|markdown|mdx|canvas\.json)$/i.test(path)

/** A folder whose listing was cut short stays: it may hold documents. */
export function docsOnly(tree: readonly TreeNode[]): TreeNode[] {
  return tree.flatMap((node): TreeNode[] => {
    if (node.type !== 'folder') return isDocFile(node.path) ? [node] : []
    if (node.name.startsWith('.') || WITHOUT_DOCS.has(node.name)) return []
    const children = docsOnly(node.children)
    return children.length > 0 || node.truncated ? [{ ...node, children }] : []
  })
}

const folderKey = (parent: string, name: string) => (parent ? `${parent}/${name}` : name)

export function openAll(tree: readonly TreeNode[]): Toggles {
  const toggles = new Map<string, boolean>()
  const walk = (nodes: readonly TreeNode[], parent: string) => {
    for (const node of nodes) {
      if (node.type !== 'folder') continue
      const key = folderKey(parent, node.name)
      toggles.set(key, true)
      walk(node.children, key)
    }
  }
  walk(tree, '')
  return toggles
}

export interface TreeRows {
  count: number
  /** From `first` up to, not including, `end`. */
  slice(first: number, end: number): TreeRow[]
}

/**
 * The rows that show, depth first. A folder without a toggle is as the runner sent it. Files can be tens of
 * thousands, so each stays a bare path until its row is asked for.
 */
export function treeRows(
  tree: readonly TreeNode[],
  toggles: Toggles,
  changes: readonly { path: string; status: string }[] = [],
): TreeRows {
  const statuses = new Map(changes.map(({ path, status }) => [path, status]))
  const entries: (TreeRow | string)[] = []
  const depths: number[] = []
  const walk = (nodes: readonly TreeNode[], parent: string, depth: number) => {
    for (const node of nodes) {
      depths.push(depth)
      if (node.type === 'folder') {
        const key = folderKey(parent, node.name)
        const open = toggles.get(key) ?? node.open ?? false
        entries.push({ kind: 'folder', label: node.name, depth, path: key, open })
        if (open) walk(node.children, key, depth + 1)
      } else entries.push(node.path)
    }
  }
  walk(tree, '', 0)
  const rowOf = (entry: TreeRow | string, at: number): TreeRow =>
    typeof entry === 'string'
      ? { kind: 'file', label: baseName(entry), depth: depths[at]!, path: entry, status: statuses.get(entry) }
      : entry
  return {
    count: entries.length,
    slice: (first, end) => entries.slice(first, end).map((entry, index) => rowOf(entry, first + index)),
  }
}
