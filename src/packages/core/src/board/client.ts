/*
 * Sends the board requests and turns each answer into records or into an error. Every function
 * builds a peer through `board`, which maps a failed connection to `BoardOffline` and a refusal to
 * `BoardRefused`. Reads go through `json` with a reader; `findCard` and the puts take the raw
 * answer, because they decide themselves what its status and body mean.
 */
import { platformFetch, type Transport } from '../bridge'
import { encoded } from '../http'
import { type Fields, fieldsOf, isFields } from '../json'
import { type Answer, peer } from '../peer'
import { field, fields, filled, number, or, type Read, type Reader, record, rows, text } from '../read'
import { UnreadableAnswer } from '../refusal'
import { type Board, isCardKey, readBoard, readCard, readColumn, readTree } from './cards'
import { BoardOffline, BoardRefused } from './failures'

export interface BoardOptions {
  /** Adds the session's headers; the client adds none. */
  fetchImpl?: Transport
}

/** A write that lost against a change made elsewhere is an answer, and carries the record that won. */
export type PutResult<T> = { stale: false; saved: T } | { stale: true; winner: T | null }

/**
 * `refusalOf` is declared further down; that works because it is looked up when a request is made,
 * after the module has loaded.
 */
const board = (origin: string, { fetchImpl = platformFetch }: BoardOptions = {}) =>
  peer({
    base: origin,
    credentials: 'include',
    transport: fetchImpl,
    // An error that is already a `BoardOffline` passes unchanged, or its message would get the
    // "unreachable" prefix twice.
    unreachable: (cause) =>
      cause instanceof BoardOffline
        ? cause
        : new BoardOffline(text(fieldsOf(cause).message) ?? String(cause)),
    refused: refusalOf,
  })

/**
 * `body` stays null when the answer was no JSON object, such as an HTML error page.
 */
const refusalOf = ({ status, said, json }: Answer) =>
  new BoardRefused(status, said, isFields(json) ? json : null)

export const fetchBoardTree = (origin: string, options?: BoardOptions & { archived?: boolean }) =>
  board(origin, options).json('GET', '/api/board/tree', {
    query: { archived: options?.archived },
    read: readTree,
  })

type Since = number | string | null

/**
 * `== null` leaves out only null and undefined, so 0 is still sent as `?since=0`. `path` must
 * arrive encoded, since it is joined as it is.
 */
const cardsAt = (origin: string, path: string, since?: Since, options?: BoardOptions) =>
  board(origin, options).json('GET', path + (since == null ? '' : encoded`?since=${since}`), {
    read: field('cards', rows(readCard)),
  })

export const fetchCards = (origin: string, boardId: string, since?: Since, options?: BoardOptions) =>
  cardsAt(origin, encoded`/api/board/${boardId}/cards`, since, options)

export const fetchTodos = (origin: string, since?: Since, options?: BoardOptions) =>
  cardsAt(origin, '/api/todo', since, options)

const amount = or(number, 0)
const readRollup = record({ id: filled, own: amount, children: amount, total: amount, count: amount })
const readUnit = or(text, 'points')

export type CardRollup = Read<typeof readRollup>

/** Looks a card up by its key or by its id. */
export async function findCard(origin: string, ref: string, options?: BoardOptions) {
  const name = ref.trim()
  // " abc-7 " is sent as `key=ABC-7`, while "card:123" is no key and is sent as `id=card%3A123`.
  const query = isCardKey(name) ? encoded`key=${name.toUpperCase()}` : encoded`id=${name}`
  const answer = await board(origin, options).answer('GET', `/api/board/card?${query}`)
  if (!answer.ok) throw refusalOf(answer)
  const body = readableBody(answer)
  const card = readCard(body.card)
  // Keeps the status of the successful answer, so `boardRetryable` says no to it.
  if (!card) throw new BoardRefused(answer.status, 'card is missing from the answer')
  // A missing rollup becomes zeros under the card's id, so callers need no null case.
  const rollup: CardRollup = readRollup(body.rollup) ?? {
    id: card.id,
    own: 0,
    children: 0,
    total: 0,
    count: 0,
  }
  return { card, unit: readUnit(body.unit), rollup }
}

export const fetchRollup = (origin: string, boardId: string, options?: BoardOptions) =>
  board(origin, options).json('GET', encoded`/api/board/${boardId}/rollup`, {
    read: (sent) => ({
      unit: readUnit(fieldsOf(sent).unit),
      rollup: rows(readRollup)(fieldsOf(sent).rollup),
    }),
  })

/**
 * Tells a body that could not be parsed from one that merely lacks a field; without this the
 * former would pass for an empty answer.
 */
function readableBody(answer: Answer): Fields {
  if (answer.json === undefined) throw new UnreadableAnswer(answer)
  return answer.body
}

/**
 * Makes the put for one kind of record: "card" gives the path `/api/board/cards`, the body `{
 * card: … }` and the field to read from the answer.
 */
const putter =
  <T>(key: string, read: Reader<T>) =>
  async (origin: string, sent: T, options?: BoardOptions): Promise<PutResult<T>> => {
    const answer = await board(origin, options).answer('PUT', `/api/board/${key}s`, { body: { [key]: sent } })
    // 409 is let through because it means that another write won, and the answer may hold that
    // record.
    if (!answer.ok && answer.status !== 409) throw refusalOf(answer)
    const stored = read(readableBody(answer)[key])
    // A success without a record gives back what was sent; a conflict without one gives null, as
    // the sent record is not the stored one.
    return answer.ok ? { stale: false, saved: stored ?? sent } : { stale: true, winner: stored ?? null }
  }

export const putCard = putter('card', readCard)
export const putColumn = putter('column', readColumn)
export const putEpic = putter('epic', fields)
export const putSprint = putter('sprint', fields)
const putWholeBoard = putter('board', readBoard)

/** Leaves "Done needs your confirmation" as it is; only `putBoardLock` sends that. */
export const putBoard = (origin: string, { doneNeedsProof: _, ...rest }: Board, options?: BoardOptions) =>
  putWholeBoard(origin, rest, options)

/**
 * The argument is spread last, so it wins over the value that `sent` carries.
 */
export const putBoardLock = (origin: string, sent: Board, doneNeedsProof: boolean, options?: BoardOptions) =>
  putWholeBoard(origin, { ...sent, doneNeedsProof }, options)

/**
 * The id goes encoded into the query: "a b&c" becomes `a%20b%26c`, so its "&" cannot start another
 * parameter.
 */
const archiver = (collection: string) => (origin: string, id: string, options?: BoardOptions) =>
  board(origin, options).tell('DELETE', encoded`/api/board/${collection}?id=${id}`)

export const archiveCard = archiver('cards')
export const archiveColumn = archiver('columns')
export const archiveEpic = archiver('epics')
export const archiveSprint = archiver('sprints')
export const archiveBoard = archiver('boards')
