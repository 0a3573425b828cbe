import type { FileEdit } from '@corvane/core/agents/edits/hunks'
import { type DiffFile, type DiffLine, diffTotals } from '@corvane/core/agents/edits/unifiedDiff'
import type { Folds } from '../useFolds'

/** A line of a hunk, or its header. */
export type ShownLine = DiffLine | { kind: 'hunk'; text: string }

/** A diff as the rows of a list, so that only what is in view is drawn. A file's card is a run of them. */
export type DiffRow = { key: string } & (
  | { kind: 'totals'; files: number; added: number; deleted: number }
  | { kind: 'file'; file: DiffFile; open: boolean }
  | { kind: 'lines'; lines: ShownLine[]; fileKey: string; columns: number }
  | { kind: 'fileEnd'; truncated: boolean }
)

const OPEN_UP_TO_FILES = 3
const LINES_A_ROW = 6

const STATUSES = { created: 'added', deleted: 'deleted', modified: 'modified' } as const

/** The files that an agent's edits changed, in the form of a parsed diff. */
export const fromTaskFiles = (files: readonly FileEdit[]): DiffFile[] =>
  files.map(({ path, change, added, removed, hunks }) => ({
    path,
    status: STATUSES[change],
    added,
    deleted: removed,
    hunks: hunks.map(({ header, lines }) => ({
      header,
      lines: lines.map(({ t, text }) => ({ kind: t, text })),
    })),
  }))

/** "+3 -1"; empty without files. */
export function totalsLabel(files: readonly DiffFile[] | null): string {
  if (!files?.length) return ''
  const { added, deleted } = diffTotals(files)
  return `+${added} -${deleted}`
}

function bodyRows(file: DiffFile, fileKey: string): DiffRow[] {
  // The hunks behind the cut of a long file have a header and nothing else.
  const lines = file.hunks
    .filter((hunk) => hunk.lines.length > 0 || !file.truncated)
    .flatMap((hunk): ShownLine[] => [{ kind: 'hunk', text: hunk.header }, ...hunk.lines])
  const columns = lines.reduce((widest, { text }) => Math.max(widest, drawnText(text).length), 0)
  const rows: DiffRow[] = []
  for (let at = 0; at < lines.length; at += LINES_A_ROW)
    rows.push({
      kind: 'lines',
      key: `${fileKey}:${at}`,
      lines: lines.slice(at, at + LINES_A_ROW),
      fileKey,
      columns,
    })
  rows.push({ kind: 'fileEnd', key: `${fileKey}:end`, truncated: !!file.truncated })
  return rows
}

/** A minified file is one line of any length, which no text view can lay out. */
const COLUMNS_MAX = 2000

/** A line as it is drawn: tabs as blanks, so that its width is known, and never empty, so that it keeps its height. */
export const drawnText = (text: string): string =>
  (text.length > COLUMNS_MAX ? `${text.slice(0, COLUMNS_MAX)}…` : text).replaceAll('\t', '    ') || ' '

/** `scope` keeps the keys of several diffs in one list apart. */
export function diffRows(files: readonly DiffFile[], folds: Folds, scope = 'diff'): DiffRow[] {
  const rows: DiffRow[] = [{ kind: 'totals', key: `${scope}:totals`, ...diffTotals(files) }]
  const repeats = new Map<string, number>()
  for (const file of files) {
    // Git names a path twice when a file became a link.
    const before = repeats.get(file.path) ?? 0
    repeats.set(file.path, before + 1)
    const key = `${scope}:file${before || ''}:${file.path}`
    const open = folds.get(key) ?? files.length <= OPEN_UP_TO_FILES
    rows.push({ kind: 'file', key, file, open }, ...(open ? bodyRows(file, key) : []))
  }
  return rows
}
