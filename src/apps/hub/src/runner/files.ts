import { openAsBlob } from 'node:fs'
import { readdir, realpath, stat } from 'node:fs/promises'
import { extname, join, sep } from 'node:path'
import { HttpError } from '../http'

export type TreeNode = TreeFolder | { type: 'file'; path: string; name: string }

interface TreeFolder {
  type: 'folder'
  name: string
  open: boolean
  children: TreeNode[]
  /** Not everything in it is listed. */
  truncated?: true
}

const TREE_ENTRIES = 5000
const UNLISTED = new Set(['.git', '.DS_Store'])
/** Folders of installed packages and of what tools make from them: too large to list. */
const UNOPENED = new Set(['node_modules', '.venv', 'venv', '__pycache__'])

const PICTURES = new Map([
  ['.png', 'image/png'],
  ['.jpg', 'image/jpeg'],
  ['.jpeg', 'image/jpeg'],
  ['.gif', 'image/gif'],
  ['.webp', 'image/webp'],
  ['.avif', 'image/avif'],
  ['.bmp', 'image/bmp'],
])

/** The real place of a path in a folder, links followed; null when it is missing or lies outside. */
async function placeInside(folder: string, path: string): Promise<string | null> {
  if (path.includes('\0')) return null
  try {
    const root = await realpath(folder)
    const place = await realpath(join(root, path))
    return place === root || place.startsWith(root.endsWith(sep) ? root : root + sep) ? place : null
  } catch {
    return null
  }
}

/** The files below a folder. The upper levels come first, so that a large project is cut short at its depths. */
export async function readTree(folder: string, depth = Number.POSITIVE_INFINITY): Promise<TreeNode[]> {
  const top: TreeFolder = { type: 'folder', name: '', open: true, children: [] }
  const waiting = [{ node: top, path: '', level: 1 }]
  let left = TREE_ENTRIES
  for (const { node, path, level } of waiting) {
    const isOpened = level <= depth && left > 0 && !UNOPENED.has(node.name)
    const found = isOpened ? await listFolder(folder, path) : null
    if (!found && node === top) throw new HttpError(404, 'not_found', 'The folder of this workspace is gone.')
    if (!found || found.length > left) node.truncated = true
    node.children = found?.slice(0, left) ?? []
    left -= node.children.length
    for (const child of node.children) {
      if (child.type === 'folder')
        waiting.push({ node: child, path: `${path}${child.name}/`, level: level + 1 })
    }
  }
  return top.children
}

export function filesOf(tree: TreeNode[]): string[] {
  return tree.flatMap((node) => (node.type === 'file' ? [node.path] : filesOf(node.children)))
}

/** Folders first, then files, each by name; null when the folder cannot be read. */
async function listFolder(root: string, path: string): Promise<TreeNode[] | null> {
  const entries = await readdir(join(root, path), { withFileTypes: true }).catch(() => null)
  if (!entries) return null
  const nodes = await Promise.all(
    entries.map(async (entry): Promise<TreeNode | null> => {
      const { name } = entry
      if (UNLISTED.has(name)) return null
      if (entry.isDirectory()) return { type: 'folder', name, open: false, children: [] }
      const file = { type: 'file' as const, path: path + name, name }
      // A linked file is shown when it can be read; linked folders could lead round in circles.
      return entry.isFile() || (entry.isSymbolicLink() && (await isFileInside(root, file.path))) ? file : null
    }),
  )
  return nodes
    .filter((node) => node !== null)
    .sort(
      (a, b) =>
        Number(a.type === 'file') - Number(b.type === 'file') || a.name.localeCompare(b.name, ['en', 'ru']),
    )
}

async function isFileInside(root: string, path: string): Promise<boolean> {
  const place = await placeInside(root, path)
  return place !== null && (await stat(place)).isFile()
}

/** The content of one file. It is never given a type that a browser would run. */
export async function answerFile(folder: string, path: string): Promise<Response> {
  const place = await placeInside(folder, path)
  if (!place || !(await stat(place)).isFile()) {
    throw new HttpError(404, 'not_found', 'There is no such file in this workspace.')
  }
  // Read on demand and without the request's signal: a stream that fails while nobody reads it ends the process.
  const content = await openAsBlob(place)
  const type = PICTURES.get(extname(place).toLowerCase()) ?? 'text/plain; charset=utf-8'
  return new Response(content, { headers: { 'content-type': type, 'x-content-type-options': 'nosniff' } })
}
