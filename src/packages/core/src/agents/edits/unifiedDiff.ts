/*
 * Parses git-style diff text into files, hunks and numbered lines. A single pass keeps a current
 * file and hunk: up to a file's first hunk, lines go to readHeader, which settles path and status,
 * and after it they are content. Line numbers restart at each hunk header, and the count of kept
 * lines at each file. diffTotals sums the files, including lines that were cut.
 */
import { headerPaths, sidePath, unquotePath } from './gitPaths'

export interface DiffLine {
  kind: 'add' | 'del' | 'ctx' | 'note'
  text: string
  oldNo?: number
  newNo?: number
}

export interface DiffHunk {
  header: string
  lines: DiffLine[]
}

export interface DiffFile {
  path: string
  /** The path before a rename. */
  oldPath?: string
  status: 'modified' | 'added' | 'deleted' | 'renamed' | 'binary'
  /** All lines count, also those that were not kept. */
  added: number
  deleted: number
  hunks: DiffHunk[]
  truncated?: boolean
}

/**
 * The lengths are optional, as in "@@ -0 +7 @@", and only the two starting numbers are captured.
 */
const HUNK_HEADER = /^@@ -(\d+)(?:,\d+)? \+(\d+)(?:,\d+)? @@/

const restAfter = (start: string, line: string) => (line.startsWith(start) ? line.slice(start.length) : null)

/** Takes in a line that stands before the file's first hunk. */
function readHeader(file: DiffFile, line: string): void {
  const oldSide = restAfter('--- ', line)
  const newSide = restAfter('+++ ', line)
  const renamedFrom = restAfter('rename from ', line)
  const renamedTo = restAfter('rename to ', line)
  // A new side of /dev/null gives an empty path, which means deleted, and the path found earlier
  // stays. A later line may replace the status, so a new binary file ends as binary.
  if (newSide !== null && sidePath(newSide)) file.path = sidePath(newSide)
  else if (newSide !== null || line.startsWith('deleted file mode')) file.status = 'deleted'
  else if ((oldSide !== null && !sidePath(oldSide)) || line.startsWith('new file mode')) file.status = 'added'
  else if (line.startsWith('Binary files ') || line === 'GIT binary patch') file.status = 'binary'
  else if (renamedFrom || renamedTo) file.status = 'renamed'
  if (renamedFrom) file.oldPath = unquotePath(renamedFrom)
  if (renamedTo) file.path = unquotePath(renamedTo)
}

/** The files of a git-style unified diff, each with at most `maxLinesPerFile` of its lines. */
export function parseUnifiedDiff(text: string, { maxLinesPerFile = 1500 } = {}): DiffFile[] {
  const files: DiffFile[] = []
  let file: DiffFile | undefined
  let hunk: DiffHunk | undefined
  let kept = 0
  let oldNo = 0
  let newNo = 0

  for (const sent of text.split('\n')) {
    const line = sent.endsWith('\r') ? sent.slice(0, -1) : sent
    const marker = line[0]
    const both = marker === 'd' ? restAfter('diff --git ', line) : null
    // Without a git header, "--- " opens a file only while none is open. Inside a hunk the same
    // start is a removed line whose text begins with "-- ".
    if (both !== null || (!file && line.startsWith('--- '))) {
      const [oldPath, path] = both === null ? [null, sidePath(line.slice(4))] : headerPaths(both)
      const moved = oldPath && oldPath !== path && { oldPath }
      file = { path, ...moved, status: 'modified', added: 0, deleted: 0, hunks: [] }
      files.push(file)
      // With the old hunk still set, the next file's header lines would be read as content.
      hunk = undefined
      kept = 0
    }
    if (!file) continue

    const starts = marker === '@' && HUNK_HEADER.exec(line)
    if (starts) {
      oldNo = Number(starts[1])
      newNo = Number(starts[2])
      hunk = { header: line, lines: [] }
      file.hunks.push(hunk)
      continue
    }
    if (!hunk) {
      readHeader(file, line)
      continue
    }

    const rest = line.slice(1)
    let read: DiffLine
    // The numbers advance here even for a line that is cut below. A context line moves both
    // counters, and a note moves neither.
    if (marker === '+') read = { kind: 'add', text: rest, newNo: newNo++ }
    else if (marker === '-') read = { kind: 'del', text: rest, oldNo: oldNo++ }
    else if (marker === ' ') read = { kind: 'ctx', text: rest, oldNo: oldNo++, newNo: newNo++ }
    else if (marker === '\\') read = { kind: 'note', text: rest.trim() }
    else continue
    if (marker === '+') file.added++
    if (marker === '-') file.deleted++
    // The limit covers all hunks of a file together, context and notes included. Hunks that start
    // beyond it still appear, with a header and no lines.
    if (kept++ < maxLinesPerFile) hunk.lines.push(read)
    else file.truncated = true
  }
  return files
}

export const diffTotals = (files: readonly DiffFile[]) => ({
  files: files.length,
  added: files.reduce((sum, file) => sum + file.added, 0),
  deleted: files.reduce((sum, file) => sum + file.deleted, 0),
})
