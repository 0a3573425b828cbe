import type { BoardCard } from '@corvane/core/board/cards'
import { fetchBoardTree, fetchCards, putCard } from '@corvane/core/board/client'
import { classifyBoardError } from '@corvane/core/board/failures'
import type { Transport } from '@corvane/core/bridge'
import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query'
import { useRef } from 'react'
import { http } from '../platform/http'
import { asPerson } from '../service/asPerson'
import { activeBoardOf, cardsIn, columnsOf, ordAtEnd } from './boardRules'
import { boardMobileHost } from './host'
import { newCardId } from './ids'

export const qkBoard = {
  tree: ['board', 'tree'],
  cards: (boardId?: string | null) => ['board', 'cards', boardId ?? ''],
}

const TREE_FRESH_MS = 15_000

interface NewCard {
  columnId: string
  title: string
  body?: string
}

function makeCard(boardId: string, { columnId, title, body = '' }: NewCard, ord: number): BoardCard {
  const now = Date.now()
  return {
    id: newCardId(),
    boardId,
    columnId,
    title: title.trim(),
    ...(body.trim() && { body: body.trim() }),
    tags: [],
    links: [],
    checklist: [],
    origin: 'you',
    ord,
    createdAt: now,
    updatedAt: now,
  }
}

const wording = ({ boardId, columnId, title, body }: BoardCard) =>
  JSON.stringify([boardId, columnId, title, body])

const movedTo = (card: BoardCard, columnId: string, ord: number) => ({
  ...card,
  columnId,
  ord,
  // The service keeps the newer record, and the clock of whoever changed the card last may be ahead.
  updatedAt: Math.max(Date.now(), card.updatedAt + 1),
})

/** The active board of the person's organisation, and the two changes that the phone makes to it. */
export function useBoard(given: { enabled?: boolean; fetchImpl?: Transport } = {}) {
  const enabled = given.enabled ?? true
  const send = given.fetchImpl ?? http
  const host = boardMobileHost()
  const cache = useQueryClient()
  const fetchImpl: Transport = (url, init) => send(url, asPerson(init, host.session()))

  const tree = useQuery({
    queryKey: qkBoard.tree,
    queryFn: () => fetchBoardTree(host.baseUrl, { fetchImpl }),
    enabled,
    staleTime: TREE_FRESH_MS,
    retry: false,
  })
  const board = activeBoardOf(tree.data)
  const boardId = board?.id
  const cards = useQuery({
    queryKey: qkBoard.cards(boardId),
    queryFn: () => fetchCards(host.baseUrl, boardId ?? '', null, { fetchImpl }),
    enabled: enabled && !!board,
    retry: false,
  })

  const endOf = (id: string, columnId: string) =>
    ordAtEnd(cache.getQueryData<BoardCard[]>(qkBoard.cards(id)) ?? [], columnId)
  // After every write, also a failed one: it may have lost against another change, or only its answer was lost.
  const readAgain = (id?: string) => void cache.invalidateQueries({ queryKey: qkBoard.cards(id) })

  const move = useMutation({
    mutationFn: ({ card, toColumnId }: { card: BoardCard; toColumnId: string }) =>
      putCard(host.baseUrl, movedTo(card, toColumnId, endOf(card.boardId, toColumnId)), { fetchImpl }),
    onSettled: (_result, _error, { card }) => readAgain(card.boardId),
  })
  // A card whose write failed may have been stored. Adding it again sends the same card, so that there are never two.
  const unconfirmed = useRef<BoardCard | null>(null)
  const create = useMutation({
    mutationFn: async (typed: NewCard) => {
      if (!boardId) throw new Error('no board')
      const fresh = makeCard(boardId, typed, endOf(boardId, typed.columnId))
      const last = unconfirmed.current
      const card = last && wording(last) === wording(fresh) ? last : fresh
      unconfirmed.current = card
      const result = await putCard(host.baseUrl, card, { fetchImpl })
      unconfirmed.current = null
      return result
    },
    onSettled: () => readAgain(boardId),
  })

  return {
    tree,
    cards,
    board,
    columns: columnsOf(tree.data, boardId),
    cardsOf: (columnId: string) => cardsIn(cards.data ?? [], columnId),
    gate: classifyBoardError(tree.error ?? cards.error),
    refreshing: tree.isRefetching || cards.isRefetching,
    refresh: async () => void (await Promise.all([tree.refetch(), board && cards.refetch()])),
    move,
    create,
  }
}

export type BoardState = ReturnType<typeof useBoard>
