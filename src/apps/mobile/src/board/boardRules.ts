import {
  type Board,
  type BoardCard,
  type BoardColumn,
  type BoardTree,
  isLive,
} from '@corvane/core/board/cards'
import { DONE_REFUSALS } from '@corvane/core/board/doneProof'
import { BoardRefused } from '@corvane/core/board/failures'
import { COLUMN_FROM_GIT, COLUMN_FROM_GIT_WORDS } from '@corvane/core/board/taskBoards'

export const PHONE_DONE_WORDS =
  'This board closes a card only when you confirm it is done. Confirm it on your computer.'
export const PHONE_REFUSED_WORDS = 'The cloud refused the move'
export const PHONE_OFFLINE_WORDS = 'Cloud unreachable, the card stayed put'

type Placed = Pick<BoardCard, 'ord' | 'createdAt'>

const byPlace = (a: Placed, b: Placed) => a.ord - b.ord || a.createdAt - b.createdAt

export const activeBoardOf = (tree?: BoardTree): Board | null => tree?.boards.find(isLive) ?? null

export const columnsOf = (tree: BoardTree | undefined, boardId: string | undefined): BoardColumn[] =>
  (tree?.columns ?? []).filter((column) => column.boardId === boardId).sort(byPlace)

export const cardsIn = (cards: readonly BoardCard[], columnId: string): BoardCard[] =>
  cards.filter((card) => card.columnId === columnId && isLive(card)).sort(byPlace)

export const ordAtEnd = (cards: readonly BoardCard[], columnId: string): number =>
  (cardsIn(cards, columnId).at(-1)?.ord ?? -1) + 1

/** How long a list may lag behind a write. */
const LAG_MS = 120_000

/** A card as the service stored it a moment ago. */
export interface StoredCard {
  card: BoardCard
  at: number
}

/** The cards as a list holds them, with the newer ones that it does not know yet. */
export function withStored(
  cards: readonly BoardCard[],
  stored: readonly StoredCard[],
  now: number,
): BoardCard[] {
  const newer = stored
    .filter(({ card, at }) => {
      const listed = cards.find(({ id }) => id === card.id)
      return now - at < LAG_MS && (!listed || listed.updatedAt < card.updatedAt)
    })
    .map(({ card }) => card)
  return [...cards.filter(({ id }) => !newer.some((card) => card.id === id)), ...newer]
}

export function refusedMoveWords(error: unknown): string {
  if (!(error instanceof BoardRefused)) return PHONE_OFFLINE_WORDS
  const code = String(error.body?.error ?? '')
  if (DONE_REFUSALS.includes(code)) return PHONE_DONE_WORDS
  if (code !== COLUMN_FROM_GIT || !error.detail) return PHONE_REFUSED_WORDS
  // An answer without a message has its code as the detail.
  return error.detail === code ? COLUMN_FROM_GIT_WORDS : error.detail
}
