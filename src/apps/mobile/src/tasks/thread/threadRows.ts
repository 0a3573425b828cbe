import type { EditItem, StepItem, TaskItem, ToolItem } from '@corvane/core/agents/tasks/taskItems'
import type { LongTexts } from '../../controls/markdown/longTexts'
import type { Section } from '../../controls/markdown/sections'
import { type DiffRow, diffRows, fromTaskFiles } from '../diff/diffRows'
import type { Folds } from '../useFolds'

type Said = Exclude<TaskItem, StepItem>

/** Steps that follow one another. */
export interface Work {
  kind: 'work'
  key: string
  items: StepItem[]
  failed: number
}

export type TaskBlock = Said | Work

/** The steps of open work are rows of their own: one block may hold thousands. */
export type TaskThreadRow =
  | Said
  /** One section of an agent's long answer. */
  | { kind: 'section'; key: string; section: Section; isFirst: boolean; isLast: boolean }
  /** An answer that is still to be read. */
  | { kind: 'unread'; key: string }
  | (Work & { open: boolean; live: boolean })
  | { kind: 'tool'; key: string; item: ToolItem; open: boolean }
  | { kind: 'edit'; key: string; item: EditItem; open: boolean }
  | DiffRow

export function groupTaskItems(items: readonly TaskItem[]): TaskBlock[] {
  const blocks: TaskBlock[] = []
  let work: Work | null = null
  for (const item of items) {
    if (item.kind !== 'tool' && item.kind !== 'edit') {
      blocks.push(item)
      work = null
      continue
    }
    if (!work) {
      work = { kind: 'work', key: `work:${item.key}`, items: [], failed: 0 }
      blocks.push(work)
    }
    work.items.push(item)
    if (item.failed) work.failed++
  }
  return blocks
}

function stepRows(item: StepItem, folds: Folds): TaskThreadRow[] {
  const { key } = item
  const open = !!folds.get(key)
  if (item.kind === 'tool') return [{ kind: 'tool', key, item, open }]
  const diff = open && !item.partial ? diffRows(fromTaskFiles([item]), folds, key) : []
  return [{ kind: 'edit', key, item, open }, ...diff]
}

const sectionRows = ({ key, text }: { key: string; text: string }, texts: LongTexts): TaskThreadRow[] =>
  texts.sectionsOf(key, 0, text).map((section, at, { length }) => ({
    kind: 'section',
    key: at ? `${key}/${at}` : key,
    section,
    isFirst: at === 0,
    isLast: at === length - 1,
  }))

export function taskThreadRows(
  blocks: readonly TaskBlock[],
  folds: Folds,
  working: boolean,
  texts: LongTexts,
): TaskThreadRow[] {
  return blocks.flatMap((block, index): TaskThreadRow | TaskThreadRow[] => {
    if (block.kind === 'agent' && texts.isUnread(block.key)) return { kind: 'unread', key: block.key }
    if (block.kind === 'agent' && !texts.isShort(block.key)) return sectionRows(block, texts)
    if (block.kind !== 'work') return block
    const head = { ...block, open: !!folds.get(block.key), live: working && index === blocks.length - 1 }
    return head.open ? [head, ...block.items.flatMap((item) => stepRows(item, folds))] : head
  })
}

/** Rows that the list draws, measures and moves as one. */
export interface ThreadCell {
  key: string
  /** The kinds of its rows: a drawn cell is handed only rows of the same kinds. */
  kind: string
  rows: TaskThreadRow[]
}

const ROWS_A_CELL = 4
const SHORT_KINDS = new Set<TaskThreadRow['kind']>(['user', 'notice', 'work', 'tool', 'edit'])

/**
 * Most rows are a line or two, and a round of the list's measuring for each would cost more than drawing it. So
 * short rows share a cell, which ends with the first row that may be long. A row's cell depends only on the rows
 * above it: what is pressed open stays mounted, with its focus.
 */
export function threadCells(rows: readonly TaskThreadRow[]): ThreadCell[] {
  const cells: ThreadCell[] = []
  let unfilled: ThreadCell | null = null
  for (const row of rows) {
    const cell: ThreadCell = unfilled ?? { key: row.key, kind: '', rows: [] }
    if (!unfilled) cells.push(cell)
    cell.rows.push(row)
    cell.kind += `${row.kind} `
    unfilled = SHORT_KINDS.has(row.kind) && cell.rows.length < ROWS_A_CELL ? cell : null
  }
  return cells
}

/** The first lines of a text, and a line "…" when it has more. */
export function firstLines(text: string, count: number): string {
  const lines = text.split('\n', count + 1)
  return lines.length > count ? [...lines.slice(0, count), '…'].join('\n') : text
}
