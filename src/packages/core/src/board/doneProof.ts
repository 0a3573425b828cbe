// "Done needs your confirmation": such a board closes a card only with a confirmation line in its checklist.
// `own` says throughout that the person makes the write, and not an agent for them.
import { type CheckItem, isTodoKind } from './cards'
import { isTaskBoard } from './taskBoards'

export const DONE_NEEDS_PROOF = 'done_needs_proof'
export const DONE_CONFIRM_PERSON = 'done_confirm_person'
export const DONE_SWITCH_PERSON = 'done_switch_person'
export const DONE_COLUMN_PERSON = 'done_column_person'

export const DONE_NEEDS_PROOF_WORDS =
  'Not yet: this board closes a card only when you confirm it is done. Open the card and confirm it yourself.'
export const DONE_CONFIRM_PERSON_WORDS =
  'Not yet: only you can confirm that a card is done. Sign in to Corvane as yourself, then open the card and confirm it.'
export const DONE_SWITCH_PERSON_WORDS =
  'Not yet: only you can turn "Done needs your confirmation" off. Sign in to Corvane as yourself and turn it off in the board menu.'
export const DONE_COLUMN_PERSON_WORDS =
  'Not yet: only you can mark a column as Done on a board that asks for your confirmation. Sign in to Corvane as yourself and do it there.'

/** The refusals of a move into done. */
export const DONE_REFUSALS: readonly string[] = [DONE_NEEDS_PROOF, DONE_CONFIRM_PERSON]

/**
 * `isConfirmLine` compares with this text exactly, so after a change of wording the lines already
 * stored no longer count.
 */
export const CONFIRMED_DONE_TEXT = 'Confirmed done by you'

type Checked = { checklist?: readonly CheckItem[] } | null | undefined

/**
 * All three must hold: the shape of the id, the exact text and the tick. Unticking the line
 * therefore takes the confirmation back.
 */
export const isConfirmLine = (item: CheckItem): boolean =>
  /^chk-.+-confirm-\d+$/.test(item.id) && item.text === CONFIRMED_DONE_TEXT && item.done

/**
 * The number is the length of the list before the line is added: an empty checklist of "card:9"
 * gives "chk-card:9-confirm-0".
 */
export const confirmLineId = (cardId: string, checklist: readonly CheckItem[] = []): string =>
  `chk-${cardId}-confirm-${checklist.length}`

/**
 * Gives a new list and leaves the given one unchanged, so the stored card can still be compared
 * with the new one.
 */
export const withConfirmation = (cardId: string, checklist: readonly CheckItem[] = []): CheckItem[] => [
  ...checklist,
  { id: confirmLineId(cardId, checklist), text: CONFIRMED_DONE_TEXT, done: true },
]

const confirmationIds = (card: Checked) =>
  (card?.checklist ?? []).filter(isConfirmLine).map((item) => item.id)

export const hasConfirmation = (card: Checked): boolean => confirmationIds(card).length > 0

/**
 * An id must be in both versions. A confirmation line that is new in this write does not count,
 * even if it is well formed.
 */
export const keepsConfirmation = (card: Checked, stored: Checked): boolean =>
  confirmationIds(card).some((id) => confirmationIds(stored).includes(id))

/**
 * The person may bring a new confirmation; an agent can only carry along one that was stored
 * before.
 */
export const doneEvidence = (card: Checked, stored: Checked, own: boolean): boolean =>
  own ? hasConfirmation(card) : keepsConfirmation(card, stored)

export interface DoneMove {
  boardNeedsProof?: boolean
  beforeRole?: string | null
  afterRole?: string | null
  boardId: string
  kind?: string
}

export function doneAllowed(move: DoneMove, card: Checked, stored: Checked, own: boolean): boolean {
  // Only the step into done is checked. A card that is in done already can be saved again, and a
  // missing `beforeRole` counts as not done.
  const closes = move.beforeRole !== 'done' && move.afterRole === 'done'
  if (!move.boardNeedsProof || !closes || isTaskBoard(move.boardId) || isTodoKind(move.kind)) return true
  return doneEvidence(card, stored, own)
}

/**
 * Meant for a move that `doneAllowed` has refused. The second code is for an agent whose card does
 * hold a confirmation line, but not one from the stored card.
 */
export const doneRefusalCode = (card: Checked, own: boolean): string =>
  own || !hasConfirmation(card) ? DONE_NEEDS_PROOF : DONE_CONFIRM_PERSON

export const doneRefusalWords = (code: string): string =>
  code === DONE_CONFIRM_PERSON ? DONE_CONFIRM_PERSON_WORDS : DONE_NEEDS_PROOF_WORDS
