/*
 * Holds what the board tab has chosen and typed, and turns the results of moves and additions into
 * toasts. The board itself comes from useBoard; BoardBody and the two sheets only draw it and call
 * back. Both writes run the same way: the sheet closes at once, the change is sent, and a toast
 * tells how it ended. The bare import is there for its effect, which sets the board's host, and
 * must not be dropped as unused.
 */
import './boardHost'
import type { BoardCard, BoardColumn } from '@corvane/core/board/cards'
import { BoardRefused } from '@corvane/core/board/failures'
import { or, record, text } from '@corvane/core/read'
import { useState } from 'react'
import { Screen } from '../controls/frame/Screen'
import { PlusButton } from '../controls/PlusButton'
import { useToast } from '../controls/sheets/useToast'
import { useOwnerScope } from '../session/ownerScope'
import { useSessionStore } from '../session/sessionStore'
import { useTyped } from '../session/typed'
import { BoardBody } from './BoardBody'
import { refusedMoveWords } from './boardRules'
import { CardSheet } from './CardSheet'
import { type CardDraft, CreateSheet } from './CreateSheet'
import { useBoard } from './useBoard'

const TOAST_MS = 3200
const NO_DRAFT: CardDraft = { title: '', details: '' }
/**
 * Goes to useTyped along with NO_DRAFT, so a new field of CardDraft has to be added to both.
 */
const cardDraft = record({ title: or(text, ''), details: or(text, '') })

/** The board tab. It starts afresh for each owner: no draft or late toast reaches the next one. */
export function BoardScreen() {
  // A changed key makes React throw away the old OwnBoard, with its chosen column, open sheets and
  // toast.
  return <OwnBoard key={useOwnerScope().id} />
}

function OwnBoard() {
  const signedIn = useSessionStore((session) => session.status === 'signedIn')
  const state = useBoard({ enabled: signedIn })
  const { board, columns, move, create } = state
  const toast = useToast({ showMs: TOAST_MS, dismissible: true })
  // Ids are kept instead of objects, so every render looks up the column and the card in the
  // latest board.
  const [columnId, setColumnId] = useState<string | null>(null)
  const [cardId, setCardId] = useState<string | null>(null)
  const [creating, setCreating] = useState(false)
  const [draft, setDraft] = useTyped('new card', NO_DRAFT, cardDraft)

  // Falls back to the first column when none was chosen or the chosen one has disappeared. It is
  // undefined only when there are no columns.
  const column = columns.find(({ id }) => id === columnId) ?? columns[0]
  // When the card is no longer found, the sheet goes away by itself.
  const opened = state.cardById(cardId)
  const warn = (message: string) => toast.show(message, 'warn', 'stop')

  // A stale result is not a failure: the promise resolves, but the card was changed elsewhere, so
  // the toast must not claim a move.
  function moveCard(card: BoardCard, to: BoardColumn) {
    setCardId(null)
    move.mutateAsync({ card, toColumnId: to.id }).then(
      ({ stale }) =>
        stale ? warn('Edited elsewhere first, showing the latest') : toast.show(`Moved to ${to.title}`),
      (failure) => warn(refusedMoveWords(failure)),
    )
  }

  // Clears the draft only if it still equals what was sent. If "Cups" is on its way and the person
  // has begun to type "Plates", the answer for "Cups" leaves "Plates" alone.
  function addCard(title: string, body: string) {
    if (!column) return
    setCreating(false)
    // The two failures differ for the person: BoardRefused means that the cloud answered no, and
    // anything else is told as an unreachable cloud.
    create.mutateAsync({ columnId: column.id, title, body }).then(
      ({ stale }) => {
        // Cleared only on success: the draft of a card that was not saved is still there when the sheet opens.
        setDraft((now) => (now.title === title && now.details === body ? NO_DRAFT : now))
        toast.show(stale ? 'Edited elsewhere first, refreshed' : 'Card added')
      },
      (failure) =>
        warn(
          failure instanceof BoardRefused
            ? 'The cloud refused the card'
            : 'Cloud unreachable, card not saved',
        ),
    )
  }

  // Without a column there is neither a plus button nor a create sheet, as a new card would have
  // no place to go.
  return (
    <Screen
      kind="tab"
      title="Board"
      subtitle={board?.title}
      trailing={column && <PlusButton label="Add card" size={38} onPress={() => setCreating(true)} />}
      toast={toast}
    >
      <BoardBody
        state={state}
        signedIn={signedIn}
        column={column}
        onChooseColumn={setColumnId}
        onOpenCard={setCardId}
      />
      {opened && (
        <CardSheet
          card={opened}
          columns={columns}
          onMove={(to) => moveCard(opened, to)}
          onClose={() => setCardId(null)}
        />
      )}
      {creating && column && (
        <CreateSheet
          columnTitle={column.title}
          busy={create.isPending}
          draft={draft}
          onChange={setDraft}
          onSubmit={addCard}
          onClose={() => setCreating(false)}
        />
      )}
    </Screen>
  )
}
