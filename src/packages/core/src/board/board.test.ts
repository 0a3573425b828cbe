/*
 * Checks the board modules against a fake peer that records requests and gives a prepared answer.
 * The first tests follow requests through the client: the address, the body, and how each status
 * becomes a result or an error. The later ones call the pure rules directly: confirmation of done,
 * column moves on task boards, and the token estimate.
 */
import { fakePeer } from '../fakePeer'
import { type BoardCard, isCardKey, readCard } from './cards'
import { archiveCard, fetchBoardTree, fetchCards, findCard, putBoard, putBoardLock, putCard } from './client'
import { doneAllowed, doneRefusalCode, isConfirmLine, withConfirmation } from './doneProof'
import { cardScenario, settledTokens, tokensShort } from './estimate'
import { boardRetryable } from './failures'
import { columnMoveAllowed } from './taskBoards'

/**
 * The doubled slash is deliberate: the expected addresses have a single one, so the slashes that
 * end an origin must be dropped.
 */
const ORIGIN = 'https://s.example//'
/**
 * Only the id and the title are given, so the reader's defaults fill the rest; `boardId`, for one,
 * is empty, which the test of task boards relies on.
 */
const card = readCard({ id: 'card:1', title: 'Tea' }) as BoardCard

test('addresses are encoded, and only the lock sends the confirmation switch', async () => {
  const { transport: fetchImpl, sent } = fakePeer({ body: { card } })
  const board = { id: 'b', title: 'B', doneNeedsProof: true }
  await fetchBoardTree(ORIGIN, { fetchImpl, archived: true })
  await fetchCards(ORIGIN, 'board:a/b', 0, { fetchImpl })
  await findCard(ORIGIN, ' abc-7 ', { fetchImpl })
  await findCard(ORIGIN, 'card:123', { fetchImpl })
  await archiveCard(ORIGIN, 'a b&c', { fetchImpl })
  await putBoard(ORIGIN, board, { fetchImpl })
  await putBoardLock(ORIGIN, board, false, { fetchImpl })
  // `since=0` must appear although 0 is falsy, and the plain `putBoard` must lose the
  // `doneNeedsProof` that its board carries.
  expect(sent.map(({ line, body }) => [line.replace('https://s.example/api/board', ''), body])).toEqual([
    ['GET /tree?archived=1', undefined],
    ['GET /board%3Aa%2Fb/cards?since=0', undefined],
    ['GET /card?key=ABC-7', undefined],
    ['GET /card?id=card%3A123', undefined],
    ['DELETE /cards?id=a%20b%26c', undefined],
    ['PUT /boards', { board: { id: 'b', title: 'B' } }],
    ['PUT /boards', { board: { ...board, doneNeedsProof: false } }],
  ])
  expect(['abc-12', 'ABC-012', '1AB-3'].map(isCardKey)).toEqual([true, false, false])
})

// `epicId` and the `by` of a checklist line are not in the readers and must survive, while a null
// `archivedAt` reads as absent.
test('a card goes back with the fields that the phone does not know', () => {
  const sent = { ...card, epicId: 'e1', checklist: [{ id: 'c', text: 'x', done: false, by: 'mira' }] }
  expect(readCard({ ...sent, archivedAt: null })).toEqual(sent)
})

// A 200 without a card falls back to the card that was sent; a 409 without one has no winner to
// show.
test.each([
  [200, {}, { stale: false, saved: card }],
  [409, {}, { stale: true, winner: null }],
  [409, { card: { ...card, title: 'Won' } }, { stale: true, winner: { ...card, title: 'Won' } }],
])('a put answered %i with %j is an answer', async (status, body, result) => {
  await expect(putCard(ORIGIN, card, { fetchImpl: fakePeer({ status, body }).transport })).resolves.toEqual(
    result,
  )
})

// An unreadable body matters only where it is needed: a 502 is refused before the body is read,
// while a 409 must yield the winner and so fails as `UnreadableAnswer`.
test.each([
  [
    'offline',
    { name: 'BoardOffline', message: 'board storage is unreachable: Network request failed' },
    true,
  ],
  [{ status: 502, body: '<html>' }, { message: 'board request refused with 502', body: null }, true],
  [{ status: 403, body: { error: 'no' } }, { name: 'BoardRefused', detail: 'no' }, true],
  [{ status: 422, body: { error: 'bad', message: 'Too long' } }, { message: 'Too long' }, false],
  [{ status: 409, body: '<html>' }, { name: 'UnreadableAnswer' }, false],
] as const)('a put that meets %j fails', async (answer, expected, retryable) => {
  // The rejection is turned into a value so that its fields and its retry rule can both be
  // checked.
  const failure = await putCard(ORIGIN, card, { fetchImpl: fakePeer(answer).transport }).catch(
    (error) => error,
  )
  expect(failure).toMatchObject(expected)
  expect(boardRetryable(failure)).toBe(retryable)
})

test('only the person can bring the confirmation that closes a card', () => {
  const move = { boardNeedsProof: true, beforeRole: 'doing', afterRole: 'done', boardId: 'b' }
  const confirmed = { checklist: withConfirmation('card:9') }
  expect(doneAllowed(move, card, card, true)).toBe(false)
  expect(doneAllowed(move, confirmed, card, true)).toBe(true)
  expect(doneAllowed(move, confirmed, card, false)).toBe(false)
  // The same line is already stored, so an agent may repeat it.
  expect(doneAllowed(move, confirmed, confirmed, false)).toBe(true)
  expect(doneAllowed({ ...move, kind: 'todo' }, card, card, false)).toBe(true)
  expect(doneRefusalCode(confirmed, false)).toBe('done_confirm_person')
  // Text and tick are right, but the id has nothing between "chk-" and "-confirm-".
  expect(isConfirmLine({ id: 'chk--confirm-1', text: 'Confirmed done by you', done: true })).toBe(false)
})

test('the columns of a task board follow git', () => {
  const at = (column: string) => ({ boardId: 'board:tasks-a', columnId: `board:tasks-a:${column}` })
  expect(columnMoveAllowed(null, at('backlog'))).toBe(true)
  expect(columnMoveAllowed(null, at('done'))).toBe(false)
  // `card` has an empty `boardId`, so this is a move off the task board.
  expect(columnMoveAllowed(at('backlog'), card)).toBe(false)
  expect(columnMoveAllowed(at('backlog'), at('done'), 'crv-tasks')).toBe(true)
})

test('a card is estimated by its length and its steps', () => {
  // 40 characters make 10 tokens, and 4 + 1 + 0 gives 5 turns.
  expect(cardScenario({ title: 'x'.repeat(40) })).toEqual({
    inputPerTurn: 24_010,
    outputPerTurn: 1200,
    turns: 5,
  })
  // 4 + 1 + 2 * 30 would be 65 turns, which the maximum cuts to 60.
  expect(cardScenario({ title: 'x', checklist: Array(30).fill({ text: 'y' }) }).turns).toBe(60)
  expect([-1, 999.4, 1500, 1_500_000, 2_000_000].map(tokensShort)).toEqual(['?', '999', '2k', '1.5M', '2M'])
  const entries = ['settled', 'settled', 'held'].map((state) => ({ state, taskId: ' ab-1', actualTokens: 5 }))
  expect([settledTokens(entries, 'AB-1 '), settledTokens(entries, 'AB-2')]).toEqual([10, null])
})
