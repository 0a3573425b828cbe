/*
 * Defines what a card, a board, a column and the whole tree look like, as readers that check an
 * answer of the service and fill gaps with defaults. The static types are derived from the
 * readers, so a field is added or changed in one place. The client passes its answers through
 * these readers, and the other board modules use the types and the small tests on kinds and keys.
 */
import {
  asSent,
  block,
  either,
  filled,
  flag,
  isTrue,
  maybe,
  number,
  or,
  type Read,
  record,
  rows,
  text,
} from '../read'

export const CARD_KINDS = ['ticket', 'todo', 'decision'] as const
export const TODO_AREAS = ['work', 'home', 'idea', 'spill'] as const
export const TODO_WHENS = ['today', 'later', 'someday'] as const

/** The board and the column of every todo item. */
export const TODO_BOARD = 'todo'

/**
 * Derived from the list, so a kind added to `CARD_KINDS` joins this type by itself, but
 * `isTodoKind` has to be extended by hand.
 */
export type TodoKind = Exclude<(typeof CARD_KINDS)[number], 'ticket'>
export type TodoArea = (typeof TODO_AREAS)[number]
export type TodoWhen = (typeof TODO_WHENS)[number]

export const isTodoKind = (kind: unknown): kind is TodoKind => kind === 'todo' || kind === 'decision'

/** A key that people type, such as "ABC-12". */
export const isCardKey = (key: string): boolean => /^[a-z][a-z\d]{0,9}-[1-9]\d{0,8}$/i.test(key.trim())

// A put replaces the whole record, so what other front ends wrote into it must go back as it came.
const WHOLE = { keepRest: true }

/**
 * A number or a text both mark a record as archived. `isLive` compares with undefined alone, so
 * null must be read as absent.
 */
const archivedAt = maybe(either(number, filled))
const checkItem = block({ id: or(text, ''), text: or(text, ''), done: isTrue }, WHOLE)

/**
 * `kind`, `area` and `whenBucket` are read as plain text and not checked against the lists above.
 */
export const readCard = record(
  {
    id: filled,
    boardId: or(text, ''),
    columnId: or(text, ''),
    kind: maybe(text),
    title: or(text, ''),
    body: maybe(text),
    tags: rows(text),
    links: rows(asSent<unknown>),
    checklist: rows(checkItem),
    origin: or(text, 'you'),
    ord: or(number, 0),
    createdAt: or(number, 0),
    updatedAt: or(number, 0),
    archivedAt,
    area: maybe(filled),
    whenBucket: maybe(filled),
    doneAt: maybe(number),
    resolution: maybe(text),
  },
  WHOLE,
)

export const readBoard = record(
  { id: filled, title: or(text, ''), archivedAt, doneNeedsProof: maybe(flag) },
  WHOLE,
)

export const readColumn = record(
  {
    id: filled,
    boardId: or(text, ''),
    title: or(text, ''),
    role: maybe(text),
    ord: or(number, 0),
    createdAt: or(number, 0),
  },
  WHOLE,
)

export const readTree = block({
  boards: rows(readBoard),
  columns: rows(readColumn),
  epics: rows(asSent<unknown>),
  sprints: rows(asSent<unknown>),
})

export type CheckItem = Read<typeof checkItem>
export type BoardCard = Read<typeof readCard>
export type Board = Read<typeof readBoard>
export type BoardColumn = Read<typeof readColumn>
export type BoardTree = Read<typeof readTree>

/** An archived record is hidden everywhere. */
export const isLive = (record: Pick<BoardCard, 'archivedAt'>): boolean => record.archivedAt === undefined
