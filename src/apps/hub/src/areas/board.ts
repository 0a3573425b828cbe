import { type BoardCard, type BoardTree, isLive, readCard, TODO_BOARD } from '@corvane/core/board/cards'
import { doneAllowed, doneRefusalCode, doneRefusalWords } from '@corvane/core/board/doneProof'
import type { Area } from '../area'
import { bodyOf, HttpError } from '../http'
import type { Me } from '../hub'
import { ownerOf, perPerson, perWorld, type World } from '../world'

const HOUR_MS = 3_600_000
const BOARD_ID = 'board:main'

type Seed = Pick<BoardCard, 'title'> & Partial<BoardCard>

/**
 * Gives sample cards ids and positions by their place in the list, so the first card of the main
 * board is "card:board:main-0". All are dated five hours back, which lets a change made now count
 * as newer.
 */
function seeded(world: World, boardId: string, seeds: Seed[]): Map<string, BoardCard> {
  const at = world.now() - 5 * HOUR_MS
  const blank = { boardId, columnId: boardId, tags: [], links: [], checklist: [], origin: 'you' }
  const cards = seeds.map((seed, ord) => ({
    ...blank,
    id: `card:${boardId}-${ord}`,
    ord,
    createdAt: at,
    updatedAt: at,
    ...seed,
  }))
  return new Map(cards.map((card) => [card.id, card]))
}

/** Todos belong to a person, in whichever space. */
export const todosOf = perPerson(({ world }) =>
  seeded(world, TODO_BOARD, [
    { kind: 'todo', title: 'Send the autumn menu to the printer', area: 'work', whenBucket: 'today' },
    { kind: 'decision', title: 'Open on Sundays in winter?', area: 'work', whenBucket: 'today' },
    { kind: 'todo', title: 'Descale the kettle', area: 'home', whenBucket: 'later' },
    { kind: 'todo', title: 'A tasting evening for regulars', area: 'idea', whenBucket: 'someday' },
    { kind: 'todo', title: 'Order receipt paper', area: 'work', doneAt: world.now() - 2 * HOUR_MS },
  ]),
)

function firstBoard(world: World, spaceId: string | null) {
  // A person's own board has the space null, finds no workspace and takes the fallback title.
  const title = world.workspaces.find(({ id }) => id === spaceId)?.name ?? 'Tea shop'
  // Each key becomes both the id and the role of its column, and the order here is the order on
  // the board. The seeds below name their column by the same key.
  const columns = Object.entries({
    backlog: 'Backlog',
    doing: 'In progress',
    review: 'In review',
    done: 'Done',
  })
  const tree: BoardTree = {
    boards: [{ id: BOARD_ID, title }],
    columns: columns.map(([role, title], ord) => ({
      id: role,
      boardId: BOARD_ID,
      title,
      role,
      ord,
      createdAt: 0,
    })),
    epics: [],
    sprints: [],
  }
  const cards = seeded(world, BOARD_ID, [
    {
      columnId: 'backlog',
      title: 'Gift cards at the till',
      body: 'Sell and redeem them.\nA card keeps what is left on it.',
    },
    { columnId: 'backlog', title: 'Warn when a tea runs low', origin: 'boko', tags: ['stock', 'idea'] },
    { columnId: 'backlog', title: 'The receipt cuts off long names', origin: 'feedback', tags: ['bug'] },
    { columnId: 'doing', title: 'Brewing times on the menu', body: 'From the table in the Library.' },
    { columnId: 'done', title: 'Round prices to five cents' },
  ])
  return { tree, cards }
}

/**
 * Filled by boardOf as spaces are first opened. Teammates in one workspace share the board, since
 * the key is the space and not the person.
 */
const teamBoardsOf = perWorld(() => new Map<string, ReturnType<typeof firstBoard>>())
const ownBoardOf = perPerson(({ world }) => firstBoard(world, null))

/** A board belongs to a space: a workspace, or a person's own. */
function boardOf({ world, person, spaceId }: Pick<Me, 'world' | 'person' | 'spaceId'>) {
  if (spaceId === null) return ownBoardOf({ world, person })
  const boards = teamBoardsOf(world)
  const board = boards.get(spaceId) ?? firstBoard(world, spaceId)
  // Has to be stored, or a new board would be made for each request and changes would be lost.
  boards.set(spaceId, board)
  return board
}

/**
 * Throws 422 if the card may not stand where it wants to go, and otherwise changes nothing. It
 * needs the stored card to know which column the move starts from.
 */
function checkMove({ boards, columns }: BoardTree, card: BoardCard, stored?: BoardCard): void {
  // The column must belong to the card's own board, so a card with a foreign board id is refused
  // even if the column id exists.
  const columnOf = (one?: BoardCard) =>
    columns.find(({ id, boardId }) => id === one?.columnId && boardId === one.boardId)
  const column = columnOf(card)
  if (!column) throw new HttpError(422, 'unknown_column', 'That board has no such column.')
  const boardNeedsProof = boards.find(({ id }) => id === card.boardId)?.doneNeedsProof
  // A new card has no stored version, so its beforeRole is undefined.
  const move = { ...card, boardNeedsProof, beforeRole: columnOf(stored)?.role, afterRole: column.role }
  if (doneAllowed(move, card, stored, true)) return
  const code = doneRefusalCode(card, true)
  throw new HttpError(422, code, doneRefusalWords(code))
}

/** The board of each space and the todo list of each person. Of two changes to a card, the later one wins. */
export function board() {
  return {
    routes: {
      'GET /api/board/tree': (_call, me) => Response.json(boardOf(me).tree),

      'GET /api/board/:id/cards': ({ params }, me) =>
        Response.json({
          cards: [...boardOf(me).cards.values()].filter(({ boardId }) => boardId === params.id),
        }),

      'GET /api/todo': (_call, me) => Response.json({ cards: [...todosOf(me).values()] }),

      'PUT /api/board/cards': async (call, me) => {
        const card = readCard((await bodyOf(call)).card)
        if (!card?.title.trim()) throw new HttpError(422, 'bad_card', 'A card needs an id and a title.')
        const { tree, cards } = boardOf(me)
        const isTodo = card.boardId === TODO_BOARD
        const shelf = isTodo ? todosOf(me) : cards
        const stored = shelf.get(card.id)
        // Equal times let the incoming card win: with 1000 stored, 1000 and 1001 are taken and 999
        // is refused. A stored card that is no longer live refuses every change. The reply carries
        // the stored card, so the client can take it over.
        if (stored && (!isLive(stored) || stored.updatedAt > card.updatedAt))
          return Response.json({ error: 'stale', card: stored }, { status: 409 })
        if (!isTodo) checkMove(tree, card, stored)
        shelf.set(card.id, card)
        return Response.json({ card })
      },

      'DELETE /api/board/cards': ({ url }, me) => {
        const id = url.searchParams.get('id') ?? ''
        const card = todosOf(me).get(id) ?? boardOf(me).cards.get(id)
        if (!card) throw new HttpError(404, 'card_not_found', 'No such card.')
        // Deleting again keeps the first time. The card stays in its map, so the list routes still
        // return it with the mark.
        card.archivedAt ??= me.world.now()
        return Response.json({ ok: true })
      },
    },

    commands: {
      /** Renames a card of the person's own board on a computer whose clock is a minute ahead. */
      renameCardElsewhere(world: World, title: string, next: string) {
        for (const card of ownBoardOf(ownerOf(world)).cards.values()) {
          // Every card with that title is renamed. The later time makes an edit from a client on
          // the hub's clock stale for the next minute.
          if (card.title === title) Object.assign(card, { title: next, updatedAt: world.now() + 60_000 })
        }
      },

      setDoneNeedsProof(world: World, doneNeedsProof: boolean) {
        for (const one of ownBoardOf(ownerOf(world)).tree.boards) one.doneNeedsProof = doneNeedsProof
      },

      todoTitles: (world: World) =>
        [...todosOf(ownerOf(world)).values()].filter(isLive).map(({ title }) => title),
    },
  } satisfies Area
}
