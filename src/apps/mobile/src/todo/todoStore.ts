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
import { create } from 'zustand'
import { http } from '../platform/http'
import { inOneTab } from '../platform/inOneTab'
import { type ShownRecord, shownRecord } from '../platform/storage/shownRecord'
import { asPerson } from '../service/asPerson'
import { PERSON_WAITS_MS, withDeadline } from '../service/deadline'
import { APP_BASE_URL } from '../service/origins'
import { getSessionContext } from '../service/sessionContext'
import { captureOwner } from '../session/captureOwner'
import {
  idsOf,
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
  /** The device refused to keep what was done last: it is lost if the app ends before the service has it. */
  unkept: boolean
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
  unkept: false,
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
/** The list that the store shows. Each change of owner makes a new one. */
let list: ShownRecord<TodoEntry> | null = null
let transport: Transport | null = null
/** Grows when an operation is settled: a list that was read from the service before that is out of date. */
let revision = 0
let pullsStarted = 0
let newestPullApplied = 0

/** Starts the store afresh, on another document store or transport where one is given. */
export function configureTodo(options: { storage?: TodoStorage; fetchImpl?: Transport | null } = {}): void {
  storage = options.storage ?? storage
  if ('fetchImpl' in options) transport = options.fetchImpl ?? null
  kept = todoDocument(storage)
  list = null
  setState(NO_TODOS)
}

function show(owner: string): ShownRecord<TodoEntry> {
  const opened = shownRecord(kept.of(owner), (entry) => {
    if (list === opened) setState(entry)
  })
  list = opened
  setState({ ...NO_TODOS, owner })
  return opened
}

/** Changes a list, at once and then on the device. Rejects when the device did not keep it. */
async function change(changed: ShownRecord<TodoEntry>, step: (old: TodoEntry) => TodoEntry): Promise<void> {
  const tell = (unkept: boolean) => {
    if (list === changed && state().unkept !== unkept) setState({ unkept })
  }
  try {
    await changed.change(step)
    tell(false)
  } catch (failure) {
    tell(true)
    throw failure
  }
}

/** Options for one request, which fails if another person or token is signed in by the time it goes out. */
function asOwner(owner: string, signal: AbortSignal): BoardOptions {
  const { token } = getSessionContext()
  return {
    fetchImpl(url, init) {
      if (captureOwner() !== owner || getSessionContext().token !== token)
        throw new BoardOffline('Account changed. Reopen Todo.')
      return (transport ?? http)(url, { ...asPerson(init), signal })
    },
  }
}

/** Shows the owner's list as it is stored: another tab may have changed it. Rejects when the device cannot be read. */
export async function loadTodo(owner: string): Promise<void> {
  if (captureOwner() !== owner) return
  const own = list && state().owner === owner ? list : show(owner)
  await own.load()
  if (list === own) setState({ loaded: true })
}

let lastChange: Promise<void> = Promise.resolve()

/** Resolves once the device keeps what the person has done last; rejects when it could not. */
export const todoKept = (): Promise<void> => lastChange

function enqueue(owner: string, changed: ShownRecord<TodoEntry>, step: (old: TodoEntry) => TodoEntry): void {
  lastChange = change(changed, step)
  // It still goes out, and `unkept` tells the person.
  lastChange.catch(() => undefined)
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
  const own = list && state().owner === owner ? list : show(owner)
  const card = makeTodo({ ...options, title }, state().cards)
  if (card)
    enqueue(owner, own, ({ cards, pending }) => ({
      cards: [card, ...cards],
      pending: withPut(pending, card),
    }))
  return card
}

const cardIn = (cards: readonly BoardCard[], cardId: string) => cards.find(({ id }) => id === cardId)

const replaced = (cards: BoardCard[], cardId: string, next: BoardCard | null) =>
  cards.flatMap((card) => (card.id === cardId ? (next ?? []) : card))

function changeCard(cardId: string, step: (old: TodoEntry) => TodoEntry): void {
  const { owner, cards } = state()
  if (list && owner && owner === captureOwner() && cardIn(cards, cardId)) enqueue(owner, list, step)
}

export function updateTodo(cardId: string, patch: TodoPatch): void {
  const now = Date.now()
  changeCard(cardId, (old) => {
    const card = cardIn(old.cards, cardId)
    if (!card) return old
    // Each change has a later time than the one before, also within a millisecond: the time tells versions apart.
    const next = patchTodo(card, patch, Math.max(now, card.updatedAt + 1))
    return { cards: replaced(old.cards, cardId, next), pending: withPut(old.pending, next) }
  })
}

export function archiveTodo(cardId: string): void {
  const at = Date.now()
  changeCard(cardId, ({ cards, pending }) => ({
    cards: replaced(cards, cardId, null),
    pending: [...pending.filter((one) => one.cardId !== cardId), { op: 'archive', cardId, at }],
  }))
}

/** Sends the owner's queue, after any run that is under way. Gives the number of operations that the service took. */
export function flushTodo(owner: string): Promise<number> {
  const own = state().owner === owner ? list : null
  return inOneTab(`todo.${owner}`, async () => (own ? work(owner, own) : 0))
}

/** Gives the card that stands at the service after a put; null when none does. */
async function send(
  { op, cardId }: TodoOp,
  card: BoardCard | undefined,
  options: BoardOptions,
): Promise<BoardCard | null> {
  if (op === 'archive') {
    await archiveCard(APP_BASE_URL, cardId, options).catch((failure) => {
      if (!(failure instanceof BoardRefused && failure.status === 404)) throw failure
    })
  } else if (card) {
    const result = await putCard(APP_BASE_URL, card, options)
    if (!result.stale) return result.saved
    if (result.winner && isLive(result.winner)) return result.winner
  }
  return null
}

/** Whether the service itself refused an operation. An unreadable answer may be a hotel's sign-in page. */
const isFinal = (failure: unknown): failure is BoardRefused =>
  failure instanceof BoardRefused && !boardRetryable(failure) && !NOT_NOW.includes(failure.status)

/** Takes an operation out of the queue and puts the service's card in place. */
const settled =
  ({ op, cardId }: TodoOp, sent: BoardCard | undefined, card: BoardCard | null) =>
  (old: TodoEntry): TodoEntry => {
    // A card that was changed while it was being sent keeps its queued put, and is sent again.
    if (cardIn(old.cards, cardId)?.updatedAt !== sent?.updatedAt) return old
    return {
      cards: replaced(old.cards, cardId, card),
      pending: old.pending.filter((one) => one.op !== op || one.cardId !== cardId),
    }
  }

async function work(owner: string, own: ShownRecord<TodoEntry>): Promise<number> {
  const isCurrent = () => list === own && captureOwner() === owner
  let accepted = 0
  while (isCurrent()) {
    // Another tab may have changed, archived or sent it since. When the device cannot be read, what is known goes out.
    await loadTodo(owner).catch(() => undefined)
    const { pending, cards } = state()
    const [op] = pending
    if (!op || !isCurrent()) break
    const sent = cardIn(cards, op.cardId)
    const sending = withDeadline((signal) => send(op, sent, asOwner(owner, signal)), PERSON_WAITS_MS)
    const outcome = await sending.then(
      (card) => ({ card, taken: op.op === 'archive' || !!sent, failure: null }),
      (failure: unknown) => ({ card: sent ?? null, taken: false, failure }),
    )
    // Somebody else has signed in. The operation is still in the document, and sending it twice does no harm.
    if (list !== own) break
    if (isFinal(outcome.failure)) setState({ refusal: outcome.failure.message })
    else if (outcome.failure) {
      setState({ gate: classifyBoardError(outcome.failure) })
      break
    }
    revision += 1
    setState({ gate: null })
    if ((await settle(own, settled(op, sent, outcome.card))) && outcome.taken) accepted += 1
  }
  return accepted
}

/** False when the device took it at the second try; rejects, and so ends the run, when that fails too. */
async function settle(own: ShownRecord<TodoEntry>, step: (old: TodoEntry) => TodoEntry): Promise<boolean> {
  try {
    await change(own, step)
    return true
  } catch {
    if (list === own) await change(own, (entry) => entry)
    return false
  }
}

/** Merges the service's list into the store. Never rejects: a failure sets the gate. */
export async function pullTodo(owner: string): Promise<void> {
  const own = list
  if (!own || state().owner !== owner) return
  const pull = ++pullsStarted
  const counts = () => list === own && pull >= newestPullApplied
  setState({ syncing: true })
  try {
    if (!state().loaded) await loadTodo(owner)
    let asked: number
    let remote: BoardCard[]
    // A list that was read before an operation was settled lacks that change, and the queue no longer has it.
    do {
      asked = revision
      remote = await withDeadline(
        (signal) => fetchTodos(APP_BASE_URL, null, asOwner(owner, signal)),
        PERSON_WAITS_MS,
      )
      if (!counts()) return
    } while (asked !== revision)
    newestPullApplied = pull
    setState({ gate: null, pulledAt: Date.now() })
    await change(own, ({ cards, pending }) => ({ cards: mergePull(cards, remote, pending), pending }))
  } catch (failure) {
    if (counts()) setState({ gate: classifyBoardError(failure) })
  } finally {
    if (list === own && pull === pullsStarted) setState({ syncing: false })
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
