import {
  type BoardCard,
  isLive,
  isTodoKind,
  TODO_BOARD,
  TODO_WHENS,
  type TodoArea,
  type TodoKind,
  type TodoWhen,
} from '@corvane/core/board/cards'
import { DAY_MS } from '@corvane/core/durations'
import { newCardId, newId } from '../board/ids'
import { idsOf, type TodoOp } from './todoDocument'

export const TITLE_MAX = 500
export const TODO_BUCKETS = ['unsorted', ...TODO_WHENS] as const

export type TodoBucket = (typeof TODO_BUCKETS)[number]
export type TodoFilter = TodoArea | 'all'

export interface TodoOptions {
  kind?: TodoKind
  area?: TodoArea
  whenBucket?: TodoWhen
  body?: string
  checklist?: readonly string[]
}

/** Null removes a field. */
export interface TodoPatch {
  title?: string
  area?: TodoArea | null
  whenBucket?: TodoWhen | null
  doneAt?: number | null
  resolution?: 'yes' | 'no' | null
}

export const newTodoId = newCardId

const titleOf = (text: string) => text.trim().slice(0, TITLE_MAX)

/**
 * The filter makes a new array, so the sort does not reorder the caller's. A lower `ord` stands
 * higher; between equals the newer card comes first.
 */
export const sortTodos = (cards: readonly BoardCard[]): BoardCard[] =>
  cards
    .filter((card) => isTodoKind(card.kind) && isLive(card))
    .sort((a, b) => a.ord - b.ord || b.createdAt - a.createdAt)

/** A new item for the top of the list; null for an empty title. A title that is cut stands whole in the body. */
export function makeTodo(
  input: TodoOptions & { title: string },
  cards: readonly BoardCard[],
  at = Date.now(),
): BoardCard | null {
  const { kind = 'todo', area, whenBucket, checklist = [] } = input
  const whole = input.title.trim()
  if (!whole) return null
  // A title of 600 characters puts all 600 here, then an empty line and the given body. A title
  // that fits gives false, which the filter drops.
  const body = [whole.length > TITLE_MAX && whole, input.body?.trim()].filter(Boolean).join('\n\n')
  // The top is one less than the first live `ord`: -2 gives -3, and an empty list gives 0.
  // Optional fields are spread in only when they have a value, so an unset one is a missing key.
  return {
    id: newTodoId(),
    boardId: TODO_BOARD,
    columnId: TODO_BOARD,
    kind,
    title: titleOf(whole),
    tags: [],
    links: [],
    checklist: checklist.map((text) => ({ id: newId('check'), text, done: false })),
    origin: 'you',
    ord: (sortTodos(cards)[0]?.ord ?? 1) - 1,
    createdAt: at,
    updatedAt: at,
    ...(area && { area }),
    ...(whenBucket && { whenBucket }),
    ...(body && { body }),
  }
}

/**
 * Works on a copy. A missing or blank title keeps the old one. For the other fields undefined
 * means no change and null deletes the key; a null left in `doneAt` would count as done for
 * `isDone`.
 */
export function patchTodo(card: BoardCard, patch: TodoPatch, at = Date.now()): BoardCard {
  const next = { ...card, title: titleOf(patch.title ?? '') || card.title, updatedAt: at }
  for (const name of ['area', 'whenBucket', 'doneAt', 'resolution'] as const) {
    if (patch[name] === null) delete next[name]
    else if (patch[name] !== undefined) Object.assign(next, { [name]: patch[name] })
  }
  return next
}

/** The service's list, with what still waits to be sent laid over it. */
export function mergePull(
  local: readonly BoardCard[],
  remote: readonly BoardCard[],
  pending: readonly TodoOp[],
): BoardCard[] {
  const puts = idsOf(pending, 'put')
  const archives = idsOf(pending, 'archive')
  // In a Map the later entry wins, so the local cards must follow the remote ones. A local card
  // without a waiting put is left out, which lets the service's version, or its absence, stand.
  // Archives are taken away afterwards and so win over a put of the same card.
  const byId = new Map([...remote, ...local.filter(({ id }) => puts.has(id))].map((card) => [card.id, card]))
  return sortTodos([...byId.values()].filter(({ id }) => !archives.has(id)))
}

/**
 * Compared with undefined, so that a time of 0 still counts as done.
 */
export const isDone = (card: BoardCard): boolean => card.doneAt !== undefined

/** The filter "all" does not include the area "spill". */
export const openTodos = (cards: readonly BoardCard[], area: TodoFilter): BoardCard[] =>
  sortTodos(cards).filter(
    (card) => !isDone(card) && (area === 'all' ? card.area !== 'spill' : card.area === area),
  )

export const todoBucket = (card: BoardCard): string => card.whenBucket ?? 'unsorted'

export const groupTodos = (items: readonly BoardCard[]): { bucket: TodoBucket; items: BoardCard[] }[] =>
  TODO_BUCKETS.map((bucket) => ({
    bucket,
    items: items.filter((card) => todoBucket(card) === bucket),
  })).filter((group) => group.bucket !== 'unsorted' || group.items.length > 0)

/** Within the last 24 hours, whatever the calendar says. */
export const doneToday = (card: BoardCard, at = Date.now()): boolean =>
  card.doneAt !== undefined && at - card.doneAt < DAY_MS

export const doneTodayTodos = (cards: readonly BoardCard[], at = Date.now()): BoardCard[] =>
  sortTodos(cards).filter((card) => doneToday(card, at))
