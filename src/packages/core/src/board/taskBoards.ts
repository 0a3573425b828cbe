/*
 * Decides which column changes a task board accepts. The id prefix marks such a board, and
 * `columnMoveAllowed` compares a card's place before and after a write.
 */
import type { BoardCard } from './cards'

export const TASK_BOARD_PREFIX = 'board:tasks-'

/** Moves the cards of a task board as git changes. */
export const TASK_MIRROR_AGENT = 'crv-tasks'

export const COLUMN_FROM_GIT = 'column_from_git'
export const COLUMN_FROM_GIT_WORDS =
  "A task's column follows git, so it cannot be dragged: start its branch to move it to In progress, open the pull request for In review, land it for Done. The card moves itself."

export const isTaskBoard = (boardId: unknown): boolean =>
  typeof boardId === 'string' && boardId.startsWith(TASK_BOARD_PREFIX)

export const taskBacklogColumn = (boardId: string): string => `${boardId}:backlog`

type Place = Pick<BoardCard, 'boardId' | 'columnId'>

/** `before` is missing for a new card. */
export function columnMoveAllowed(
  before: Place | null | undefined,
  after: Place,
  agent?: string | null,
): boolean {
  // Comes first, as this agent is exempt from the rules below.
  if (agent === TASK_MIRROR_AGENT) return true
  if (!before) return !isTaskBoard(after.boardId) || after.columnId === taskBacklogColumn(after.boardId)
  if (!isTaskBoard(before.boardId) && !isTaskBoard(after.boardId)) return true
  // With a task board on either side, only a write that leaves the card in place passes.
  return before.boardId === after.boardId && before.columnId === after.columnId
}
