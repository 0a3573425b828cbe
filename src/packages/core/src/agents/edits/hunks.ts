export type FileChange = 'created' | 'modified' | 'deleted'

export interface EditLine {
  t: 'add' | 'del' | 'ctx'
  text: string
}

export interface EditHunk {
  header: string
  lines: EditLine[]
  added: number
  removed: number
}

/** What one tool call does to one file. */
export interface FileEdit {
  path: string
  change: FileChange
  hunks: EditHunk[]
  added: number
  removed: number
}

const MARKERS = { add: '+', del: '-', ctx: ' ' } as const

/** Beyond this many pairs of lines, no common ones are sought. */
const COMPARED_PAIRS_MAX = 1_000_000

export function hunkOf(lines: EditLine[], header: string): EditHunk {
  const count = (kind: EditLine['t']) => lines.filter(({ t }) => t === kind).length
  return { header, lines, added: count('add'), removed: count('del') }
}

export const lineTotals = (parts: readonly { added: number; removed: number }[]) => ({
  added: parts.reduce((sum, part) => sum + part.added, 0),
  removed: parts.reduce((sum, part) => sum + part.removed, 0),
})

export const fileEdit = (path: string, change: FileChange, hunks: EditHunk[]): FileEdit => ({
  path,
  change,
  hunks,
  ...lineTotals(hunks),
})

const linesOf = (text: string) => (text ? text.replace(/\n$/, '').split('\n') : [])

/** Tells how many lines `before` from i on and `after` from j on have in common, in their order. */
function commonLengths(before: string[], after: string[]): (i: number, j: number) => number {
  const width = after.length + 1
  const table = new Uint32Array((before.length + 1) * width)
  for (let i = before.length - 1; i >= 0; i--) {
    for (let j = after.length - 1; j >= 0; j--) {
      const at = i * width + j
      table[at] =
        before[i] === after[j] ? table[at + width + 1]! + 1 : Math.max(table[at + width]!, table[at + 1]!)
    }
  }
  return (i, j) => table[i * width + j]!
}

/** The one hunk that turns the old text into the new, with every common line in it. */
export function lineDiff(oldText: string, newText: string): EditHunk {
  const before = linesOf(oldText)
  const after = linesOf(newText)
  const lines: EditLine[] = []
  let i = 0
  let j = 0
  if (before.length * after.length <= COMPARED_PAIRS_MAX) {
    const common = commonLengths(before, after)
    while (i < before.length && j < after.length) {
      if (before[i] === after[j]) {
        lines.push({ t: 'ctx', text: before[i++]! })
        j++
      } else if (common(i + 1, j) >= common(i, j + 1)) lines.push({ t: 'del', text: before[i++]! })
      else lines.push({ t: 'add', text: after[j++]! })
    }
  }
  for (const text of before.slice(i)) lines.push({ t: 'del', text })
  for (const text of after.slice(j)) lines.push({ t: 'add', text })
  const range = ({ length }: string[]) => `${length ? 1 : 0},${length}`
  return hunkOf(lines, `@@ -${range(before)} +${range(after)} @@`)
}

/** The unified diff text of one file. */
export const unifiedOf = (path: string, change: FileChange, hunks: readonly EditHunk[]): string =>
  [
    change === 'created' ? '--- /dev/null' : `--- a/${path}`,
    change === 'deleted' ? '+++ /dev/null' : `+++ b/${path}`,
    ...hunks.flatMap(({ header, lines }) => [header, ...lines.map(({ t, text }) => MARKERS[t] + text)]),
  ].join('\n')
