import { type BoardCard, type BoardTree, isLive, readCard, TODO_BOARD } from '@corvane/core/board/cards'
import { doneAllowed, doneRefusalCode, doneRefusalWords } from '@corvane/core/board/doneProof'
import type { Area } from '../area'
import { fieldsOf, Refusal } from '../http'
import type { Me } from '../hub'
import { perWorld, type World } from '../world'

const HOUR_MS = 3_600_000
const BOARD_ID = 'board:main'

type Seed = Pick<BoardCard, 'title'> & Partial<BoardCard>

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

const firstTodos = (world: World) =>
  seeded(world, TODO_BOARD, [
    { kind: 'todo', title: 'Send the autumn menu to the printer', area: 'work', whenBucket: 'today' },
    { kind: 'decision', title: 'Open on Sundays in winter?', area: 'work', whenBucket: 'today' },
    { kind: 'todo', title: 'Descale the kettle', area: 'home', whenBucket: 'later' },
    { kind: 'todo', title: 'A tasting evening for regulars', area: 'idea', whenBucket: 'someday' },
    { kind: 'todo', title: 'Order receipt paper', area: 'work', doneAt: world.now() - 2 * HOUR_MS },
  ])

function firstBoard(world: World, spaceId: string | null) {
  const title = world.workspaces.find(({ id }) => id === spaceId)?.name ?? 'Tea shop'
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

const shelvesOf = perWorld(() => ({
  boards: new Map<string | null, ReturnType<typeof firstBoard>>(),
  todos: new Map<string, Map<string, BoardCard>>(),
}))

/** A board belongs to a space. */
function boardOf(world: World, spaceId: string | null) {
  const { boards } = shelvesOf(world)
  const board = boards.get(spaceId) ?? firstBoard(world, spaceId)
  boards.set(spaceId, board)
  return board
}

/** Todos belong to a person, in whichever space. */
export function todosOf({ world, person }: Pick<Me, 'world' | 'person'>) {
  const { todos } = shelvesOf(world)
  const cards = todos.get(person.id) ?? firstTodos(world)
  todos.set(person.id, cards)
  return cards
}

function checkMove({ boards, columns }: BoardTree, card: BoardCard, stored?: BoardCard): void {
  const columnOf = (one?: BoardCard) =>
    columns.find(({ id, boardId }) => id === one?.columnId && boardId === one.boardId)
  const column = columnOf(card)
  if (!column) throw new Refusal(422, 'unknown_column', 'That board has no such column.')
  const boardNeedsProof = boards.find(({ id }) => id === card.boardId)?.doneNeedsProof
  const move = { ...card, boardNeedsProof, beforeRole: columnOf(stored)?.role, afterRole: column.role }
  if (doneAllowed(move, card, stored, true)) return
  const code = doneRefusalCode(card, true)
  throw new Refusal(422, code, doneRefusalWords(code))
}

/** The board of each space and the todo list of each person. Of two changes to a card, the later one wins. */
export function board() {
  return {
    routes: {
      'GET /api/board/tree': (_call, { world, spaceId }) => Response.json(boardOf(world, spaceId).tree),

      'GET /api/board/:id/cards': ({ params }, { world, spaceId }) =>
        Response.json({
          cards: [...boardOf(world, spaceId).cards.values()].filter(({ boardId }) => boardId === params.id),
        }),

      'GET /api/todo': (_call, me) => Response.json({ cards: [...todosOf(me).values()] }),

      'PUT /api/board/cards': async (call, me) => {
        const card = readCard((await fieldsOf(call)).card)
        if (!card?.title.trim()) throw new Refusal(422, 'bad_card', 'A card needs an id and a title.')
        const { tree, cards } = boardOf(me.world, me.spaceId)
        const isTodo = card.boardId === TODO_BOARD
        const shelf = isTodo ? todosOf(me) : cards
        const stored = shelf.get(card.id)
        if (stored && (!isLive(stored) || stored.updatedAt > card.updatedAt))
          return Response.json({ error: 'stale', card: stored }, { status: 409 })
        if (!isTodo) checkMove(tree, card, stored)
        shelf.set(card.id, card)
        return Response.json({ card })
      },

      'DELETE /api/board/cards': ({ url }, me) => {
        const id = url.searchParams.get('id') ?? ''
        const card = todosOf(me).get(id) ?? boardOf(me.world, me.spaceId).cards.get(id)
        if (!card) throw new Refusal(404, 'card_not_found', 'No such card.')
        card.archivedAt ??= me.world.now()
        return Response.json({ ok: true })
      },
    },

    commands: {
      /** Renames a card of the person's own board on a computer whose clock is a minute ahead. */
      renameCardElsewhere(world: World, title: string, next: string) {
        for (const card of boardOf(world, null).cards.values()) {
          if (card.title === title) Object.assign(card, { title: next, updatedAt: world.now() + 60_000 })
        }
      },

      setDoneNeedsProof(world: World, doneNeedsProof: boolean) {
        for (const one of boardOf(world, null).tree.boards) one.doneNeedsProof = doneNeedsProof
      },

      todoTitles: (world: World) =>
        [...todosOf({ world, person: world.people[0] }).values()].filter(isLive).map(({ title }) => title),
    },
  } satisfies Area
}
