/*
 * Checks how threadCells packs rows into cells, with both sides written as kinds: spaces part the
 * rows of a cell, bars part the cells.
 */
import { type TaskThreadRow, threadCells } from './threadRows'

/**
 * Only kind and key are filled in, as threadCells reads nothing else.
 */
const rowsOf = (kinds: string) =>
  kinds.split(' ').map((kind, at) => ({ kind, key: String(at) }) as TaskThreadRow)

// In the second case the first cell is full at four rows, so the last two start another.
test.each([
  ['an answer ends its cell', 'user work agent agent user', 'user work agent | agent | user'],
  ['a run of steps is never one cell', 'work tool edit tool tool tool', 'work tool edit tool | tool tool'],
  ['the lines of a diff share no cell', 'edit totals file lines lines', 'edit totals | file | lines | lines'],
])('%s', (_, kinds, expected) => {
  const cells = threadCells(rowsOf(kinds))
  expect(cells.map(({ rows }) => rows.map(({ kind }) => kind).join(' ')).join(' | ')).toBe(expected)
})
