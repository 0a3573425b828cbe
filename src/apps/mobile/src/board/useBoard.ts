import { type BoardCard, isLive, readCard } from '@corvane/core/board/cards'
import { fetchBoardTree, fetchCards, type PutResult, putCard } from '@corvane/core/board/client'
import { BoardRefused, classifyBoardError } from '@corvane/core/board/failures'
import type { Transport } from '@corvane/core/bridge'
import { type QueryKey, useMutation, useMutationState, useQuery, useQueryClient } from '@tanstack/react-query'
import { useIsFocused } from 'expo-router'
import { useRef } from 'react'
import { http } from '../platform/http'
import { asPerson } from '../service/asPerson'
import { PERSON_WAITS_MS, withDeadline } from '../service/deadline'
import { ownerScope } from '../session/ownerScope'
import { useTyped } from '../session/typed'
import { activeBoardOf, cardsIn, columnsOf, ordAtEnd, type StoredCard, withStored } from './boardRules'
import { boardMobileHost } from './host'
import { newCardId } from './ids'

export const qkBoard = {
  tree: ['board', 'tree'],
  cards: (boardId?: string | null) => ['board', 'cards', boardId ?? ''],
}

const TREE_FRESH_MS = 15_000
const CHECK_MS = 8000
/** The network is often away for a moment as the phone wakes: only then does a shown board give way to the reason. */
const TRIES_MORE = 3

const MOVING = ['board', 'move']

interface Move {
  card: BoardCard
  toColumnId: string
}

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
  // The tab stays in place for as long as the app runs: what has grown old is read again on each return to it.
  const isShown = useIsFocused()
  const enabled = (given.enabled ?? true) && isShown
  const transport = given.fetchImpl ?? http
  const host = boardMobileHost()
  const cache = useQueryClient()
  const within = <T>(limitMs: number, work: (fetchImpl: Transport) => Promise<T>) =>
    withDeadline(
      (signal) => work((url, init) => transport(url, { ...asPerson(init, host.session()), signal })),
      limitMs,
    )
  const readCards = (id: string, limitMs: number) =>
    within(limitMs, (fetchImpl) => fetchCards(host.baseUrl, id, null, { fetchImpl }))

  const retryShown = (queryKey: QueryKey) => (failures: number, failure: Error) =>
    failures < TRIES_MORE && !(failure instanceof BoardRefused) && cache.getQueryData(queryKey) !== undefined

  const stored = useRef(new Map<string, StoredCard>())

  async function readNewest(id: string): Promise<BoardCard[]> {
    const read = await readCards(id, PERSON_WAITS_MS)
    return withStored(read, [...stored.current.values()], Date.now())
  }

  const tree = useQuery({
    queryKey: qkBoard.tree,
    queryFn: () => within(PERSON_WAITS_MS, (fetchImpl) => fetchBoardTree(host.baseUrl, { fetchImpl })),
    enabled,
    staleTime: TREE_FRESH_MS,
    retry: retryShown(qkBoard.tree),
    refetchOnWindowFocus: true,
  })
  const board = activeBoardOf(tree.data)
  const boardId = board?.id
  const cards = useQuery({
    queryKey: qkBoard.cards(boardId),
    queryFn: () => readNewest(boardId ?? ''),
    enabled: enabled && !!board,
    retry: retryShown(qkBoard.cards(boardId)),
    refetchOnWindowFocus: true,
  })

  const endOf = (id: string, columnId: string) =>
    ordAtEnd(cache.getQueryData<BoardCard[]>(qkBoard.cards(id)) ?? [], columnId)
  // After every write, also a failed one: it may have lost against another change, or only its answer was lost.
  const readAgain = (id?: string) => void cache.invalidateQueries({ queryKey: qkBoard.cards(id) })

  async function send(card: BoardCard): Promise<PutResult<BoardCard>> {
    try {
      return await within(PERSON_WAITS_MS, (fetchImpl) => putCard(host.baseUrl, card, { fetchImpl }))
    } catch (failure) {
      if (failure instanceof BoardRefused) throw failure
      // Perhaps only the answer was lost.
      const cards = await readCards(card.boardId, CHECK_MS).catch(() => [])
      const saved = cards.find(({ id, columnId }) => id === card.id && columnId === card.columnId)
      if (!saved) throw failure
      return { stale: false, saved }
    }
  }

  async function put(sent: BoardCard): Promise<PutResult<BoardCard>> {
    const result = await send(sent)
    const card = result.stale ? result.winner : result.saved
    if (card) {
      stored.current.set(card.id, { card, at: Date.now() })
      cache.setQueryData<BoardCard[]>(
        qkBoard.cards(card.boardId),
        (cards) => cards && withStored(cards, [...stored.current.values()], Date.now()),
      )
    }
    return result
  }

  const move = useMutation({
    mutationKey: MOVING,
    mutationFn: async ({ card, toColumnId }: Move) => {
      const mine = ownerScope()
      // A write sends the whole card: an old copy would undo what somebody has written there since.
      const all = await readNewest(card.boardId)
      if (mine.ended) throw new Error('owner changed')
      cache.setQueryData(qkBoard.cards(card.boardId), all)
      const newest = all.find(({ id }) => id === card.id) ?? card
      if (!isLive(newest)) return { stale: true as const, winner: newest }
      return put(movedTo(newest, toColumnId, endOf(card.boardId, toColumnId)))
    },
    onSettled: (_result, _error, { card }) => readAgain(card.boardId),
  })
  // A card whose write failed may have been stored. Adding it again sends the same card, so that there are never two.
  const [unconfirmed, setUnconfirmed] = useTyped<BoardCard | null>('sent card', null, readCard)
  const create = useMutation({
    mutationFn: async (typed: NewCard) => {
      if (!boardId) throw new Error('no board')
      const fresh = makeCard(boardId, typed, endOf(boardId, typed.columnId))
      const card = unconfirmed && wording(unconfirmed) === wording(fresh) ? unconfirmed : fresh
      setUnconfirmed(card)
      const result = await put(card)
      setUnconfirmed(null)
      return result
    },
    onSettled: () => readAgain(boardId),
  })

  // On a slow network a move takes seconds: the card stands in its new column already, and goes back if it is refused.
  const moving = useMutationState({
    filters: { mutationKey: MOVING, status: 'pending' },
    select: ({ state }) => state.variables as Move,
  })
  const shown = moving.reduce(
    (all, { card, toColumnId }) =>
      all.map((one) =>
        one.id === card.id ? { ...one, columnId: toColumnId, ord: ordAtEnd(all, toColumnId) } : one,
      ),
    cards.data ?? [],
  )

  return {
    tree,
    cards,
    board,
    columns: columnsOf(tree.data, boardId),
    cardsOf: (columnId: string) => cardsIn(shown, columnId),
    cardById: (id: string | null) => shown.find((card) => card.id === id && isLive(card)),
    gate: classifyBoardError(tree.error ?? cards.error),
    refreshing: tree.isRefetching || cards.isRefetching,
    refresh: async () => void (await Promise.all([tree.refetch(), board && cards.refetch()])),
    move,
    create,
  }
}

export type BoardState = ReturnType<typeof useBoard>
