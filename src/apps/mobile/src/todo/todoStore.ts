import { type BoardCard, isLive } from '@corvane/core/board/cards'
import { archiveCard, type BoardOptions, fetchTodos, putCard } from '@corvane/core/board/client'
import {
  type BoardGate,
  BoardOffline,
  BoardRefused,
  boardRetryable,
  classifyBoardError,
} from '@corvane/core/board/failures'
import type { Transport } from '@corvane/core/bridge'
import { failureText } from '@corvane/core/failureText'
import { create } from 'zustand'
import { http } from '../platform/http'
import { asPerson } from '../service/asPerson'
import { APP_BASE_URL } from '../service/origins'
import { getSessionContext } from '../service/sessionContext'
import { captureOwner } from '../session/captureOwner'
import {
  idsOf,
  joinEntries,
  type TodoEntry,
  type TodoOp,
  type TodoStorage,
  todoDocument,
  todoStorage,
} from './todoDocument'
import { makeTodo, mergePull, patchTodo, type TodoOptions, type TodoPatch } from './todoModel'

interface TodoState extends TodoEntry {
  /** Whose list this is. After a sign-out it is still the last person's: compare it before showing anything. */
  owner: string | null
  /** The owner's stored entry has been read. */
  loaded: boolean
  syncing: boolean
  pulledAt: number | null
  gate: BoardGate | null
  /** The words of the last operation that the service refused for good. */
  refusal: string
}

export const NO_TODOS: TodoState = {
  owner: null,
  cards: [],
  pending: [],
  loaded: false,
  syncing: false,
  pulledAt: null,
  gate: null,
  refusal: '',
}

export const useTodo = create<TodoState>(() => NO_TODOS)

const { getState: state, setState } = useTodo

/** Statuses that ask to try again later. */
const NOT_NOW = [408, 425, 429]

let storage = todoStorage
let kept = todoDocument(storage)
let transport: Transport | null = null
/** The worker run that each owner started last. */
const runs = new Map<string, Promise<number>>()
/** Grows when an operation is retired or the list changes hands: a read that began before that is out of date. */
let revision = 0
let pullsStarted = 0
let newestPullApplied = 0

/** Starts the store afresh, on another document store or transport where one is given. */
export function configureTodo(options: { storage?: TodoStorage; fetchImpl?: Transport | null } = {}): void {
  storage = options.storage ?? storage
  if ('fetchImpl' in options) transport = options.fetchImpl ?? null
  kept = todoDocument(storage)
  runs.clear()
  hold({})
}

function hold(list: Partial<TodoState>): void {
  revision += 1
  setState({ ...NO_TODOS, ...list })
}

/** Gives a check for after each wait: does the store still hold this owner's list? */
function holding(owner: string): () => boolean {
  const since = kept
  return () => kept === since && state().owner === owner
}

function save(owner: string): Promise<unknown> {
  const { cards, pending, loaded } = state()
  return kept.write(owner, { cards, pending }, loaded)
}

/** For one request, which never goes out as somebody else. */
function asOwner(owner: string): BoardOptions {
  const { token } = getSessionContext()
  return {
    fetchImpl(url, init) {
      if (captureOwner() !== owner || getSessionContext().token !== token)
        throw new BoardOffline('Account changed. Reopen Todo.')
      return (transport ?? http)(url, asPerson(init))
    },
  }
}

/** Reads the owner's stored entry into the store, once. Rejects when the device cannot be read. */
export async function loadTodo(owner: string): Promise<void> {
  const isLoaded = () => state().owner === owner && state().loaded
  if (isLoaded()) return
  const [source, asked] = [kept, revision]
  const stored = await source.read(owner)
  if (source !== kept || captureOwner() !== owner || isLoaded()) return
  if (revision !== asked) return loadTodo(owner)

  const early = state().owner === owner ? state() : null
  hold({ ...(early ? joinEntries(early, stored) : stored), owner, loaded: true, syncing: !!early?.syncing })
  if (early?.pending.length) await save(owner)
}

function enqueue(owner: string, entry: TodoEntry): void {
  setState(entry)
  // The change is in the list and on its way; the worker writes again, and says so when that fails too.
  save(owner).catch(() => undefined)
  flushTodo(owner).catch(() => undefined)
}

const withPut = (pending: TodoOp[], card: BoardCard): TodoOp[] =>
  idsOf(pending, 'put').has(card.id)
    ? pending
    : [...pending, { op: 'put', cardId: card.id, at: card.updatedAt }]

/** Null without an owner, and for an empty title. */
export function addTodo(title: string, options: TodoOptions = {}): BoardCard | null {
  const owner = captureOwner()
  if (!owner) return null
  if (state().owner !== owner) hold({ owner })
  const { cards, pending } = state()
  const card = makeTodo({ ...options, title }, cards)
  if (card) enqueue(owner, { cards: [card, ...cards], pending: withPut(pending, card) })
  return card
}

function changeCard(cardId: string, change: (card: BoardCard, entry: TodoEntry) => TodoEntry): void {
  const { owner, cards } = state()
  const card = cards.find(({ id }) => id === cardId)
  if (card && owner && owner === captureOwner()) enqueue(owner, change(card, state()))
}

const replaced = (cards: BoardCard[], cardId: string, next: BoardCard | null) =>
  cards.flatMap((card) => (card.id === cardId ? (next ?? []) : card))

export const updateTodo = (cardId: string, patch: TodoPatch): void =>
  changeCard(cardId, (card, { cards, pending }) => {
    const next = patchTodo(card, patch)
    return { cards: replaced(cards, cardId, next), pending: withPut(pending, next) }
  })

export const archiveTodo = (cardId: string): void =>
  changeCard(cardId, (_card, { cards, pending }) => ({
    cards: replaced(cards, cardId, null),
    pending: [...pending.filter((one) => one.cardId !== cardId), { op: 'archive', cardId, at: Date.now() }],
  }))

/** Sends the owner's queue, after any run that is under way. Gives the number of operations that the service took. */
export function flushTodo(owner: string): Promise<number> {
  const isHeld = holding(owner)
  const start = () => work(owner, isHeld)
  const run = (runs.get(owner) ?? Promise.resolve()).then(start, start).finally(() => {
    if (runs.get(owner) === run) runs.delete(owner)
  })
  runs.set(owner, run)
  return run
}

/** Gives the card that stands at the service after a put; null when none does. */
async function send(owner: string, { op, cardId }: TodoOp, card?: BoardCard): Promise<BoardCard | null> {
  if (op === 'archive') {
    await archiveCard(APP_BASE_URL, cardId, asOwner(owner)).catch((failure) => {
      if (!(failure instanceof BoardRefused && failure.status === 404)) throw failure
    })
  } else if (card) {
    const result = await putCard(APP_BASE_URL, card, asOwner(owner))
    if (!result.stale) return result.saved
    if (result.winner && isLive(result.winner)) return result.winner
  }
  return null
}

/** Only the service's own no ends an operation. An answer that cannot be read may be a hotel's sign-in page. */
const isFinal = (failure: unknown): failure is BoardRefused =>
  failure instanceof BoardRefused && !boardRetryable(failure) && !NOT_NOW.includes(failure.status)

const cardOf = ({ cardId }: TodoOp) => state().cards.find(({ id }) => id === cardId)

async function work(owner: string, isHeld: () => boolean): Promise<number> {
  // Stored operations are older and go first. When the device cannot be read, the new ones still go out.
  if (isHeld() && !state().loaded) await loadTodo(owner).catch(() => undefined)

  let accepted = 0
  while (isHeld() && captureOwner() === owner) {
    const [op] = state().pending
    if (!op) break
    const sent = cardOf(op)
    const outcome = await send(owner, op, sent).then(
      (card) => ({ card, taken: op.op === 'archive' || !!sent, failure: null }),
      (failure: unknown) => ({ card: sent ?? null, taken: false, failure }),
    )
    // Somebody else has signed in. The operation is still in the document, and sending it twice does no harm.
    if (!isHeld()) break
    if (isFinal(outcome.failure)) setState({ refusal: outcome.failure.message })
    else if (outcome.failure) {
      setState({ gate: classifyBoardError(outcome.failure) })
      break
    }
    // A card that was changed while it was being sent keeps its queued put, and is sent again.
    if (cardOf(op) === sent) retire(op, outcome.card)
    else revision += 1
    if ((await saveRetired(owner, isHeld)) && outcome.taken) accepted += 1
  }
  return accepted
}

function retire(op: TodoOp, card: BoardCard | null): void {
  revision += 1
  setState(({ cards, pending }) => ({
    cards: replaced(cards, op.cardId, card),
    pending: pending.filter((one) => one !== op),
    gate: null,
  }))
}

/** False when it took a second try; rejects, and so ends the run, when that fails too. */
async function saveRetired(owner: string, isHeld: () => boolean): Promise<boolean> {
  try {
    await save(owner)
    return true
  } catch (failure) {
    if (!isHeld()) return false
    setState({ refusal: failureText(failure) })
    await save(owner)
    return false
  }
}

/** Merges the service's list into the store. Never rejects: a failure sets the gate. */
export async function pullTodo(owner: string): Promise<void> {
  const isHeld = holding(owner)
  if (!isHeld()) return
  const pull = ++pullsStarted
  const counts = () => isHeld() && pull >= newestPullApplied
  setState({ syncing: true })
  try {
    let asked: number
    let remote: BoardCard[]
    // A list that was read before an operation was settled lacks that change, and the queue no longer has it.
    do {
      // Merged into a list that is not loaded, the service's copies would pass for newer than the stored edits.
      if (!state().loaded) await loadTodo(owner)
      asked = revision
      remote = await fetchTodos(APP_BASE_URL, null, asOwner(owner))
      if (!counts()) return
    } while (asked !== revision || !state().loaded)
    newestPullApplied = pull
    setState(({ cards, pending }) => ({
      cards: mergePull(cards, remote, pending),
      gate: null,
      pulledAt: Date.now(),
    }))
    await save(owner)
  } catch (failure) {
    if (counts()) setState({ gate: classifyBoardError(failure) })
  } finally {
    if (isHeld() && pull === pullsStarted) setState({ syncing: false })
  }
}

export async function syncTodo(owner: string): Promise<void> {
  await loadTodo(owner)
  if (captureOwner() !== owner) return
  await flushTodo(owner).catch(() => undefined)
  await pullTodo(owner)
}

/** For whoever is signed in. Never rejects: what went wrong stands in `gate` and `refusal`. */
export async function syncOwnTodo(): Promise<void> {
  const owner = captureOwner()
  if (owner) await syncTodo(owner).catch(() => undefined)
}
