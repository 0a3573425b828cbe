/*
 * Reads a patch line by line into files, each with its change and hunks. The file opened last
 * collects lines until the next file header or the end marker; hunkOf and fileEdit then count what
 * was added and removed. A patch still quoted as JSON has no real line breaks and yields no files.
 */
import { type EditLine, type FileChange, type FileEdit, fileEdit, hunkOf } from './hunks'

export const PATCH_START = '*** Begin Patch'

const CHANGES: Record<string, FileChange> = { Add: 'created', Update: 'modified', Delete: 'deleted' }
const KINDS: Record<string, EditLine['t']> = { '+': 'add', '-': 'del', ' ': 'ctx' }

interface PatchedFile {
  path: string
  change: FileChange
  hunks: { header: string; lines: EditLine[] }[]
}

/** The files of a patch in the agents' own patch language. */
export function parseApplyPatch(patch: string): FileEdit[] {
  if (!patch.includes(PATCH_START)) return []
  const files: PatchedFile[] = []
  let file: PatchedFile | null = null
  for (const line of patch.split(/\r?\n|\r$/)) {
    const [, verb, path] = /^\*\*\* (Add|Update|Delete) File: (.+)$/.exec(line) ?? []
    if (verb && path) {
      // A first hunk stands ready for lines that come before any "@@"; if it stays empty, it is
      // filtered out at the end.
      file = { path: path.trim(), change: CHANGES[verb]!, hunks: [{ header: '@@', lines: [] }] }
      files.push(file)
    }
    if (!file) continue
    const movedTo = /^\*\*\* Move to: (.+)$/.exec(line)?.[1]
    const kind = KINDS[line.charAt(0)]
    // A line with no known marker, such as an empty one, falls through all branches and is
    // ignored.
    if (movedTo) file.path = movedTo.trim()
    else if (line.startsWith('*** End Patch')) file = null
    else if (line.startsWith('@@')) file.hunks.push({ header: line.trim(), lines: [] })
    else if (kind) file.hunks.at(-1)!.lines.push({ t: kind, text: line.slice(1) })
  }
  return files.map(({ path, change, hunks }) =>
    fileEdit(
      path,
      change,
      hunks.filter(({ lines }) => lines.length).map(({ header, lines }) => hunkOf(lines, header)),
    ),
  )
}
