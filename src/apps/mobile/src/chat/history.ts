import { type Fields, fieldsOf } from '@corvane/core/json'
import {
  asSent,
  fields,
  list,
  mapped,
  maybe,
  number,
  or,
  type Reader,
  record,
  rows,
  tagged,
  text,
  where,
} from '@corvane/core/read'
import { type ChatExecution, executionOf } from '../chatTarget/chatExecution'
import type { Steps } from '../platform/slices'
import { documents } from '../platform/storage/documents'
import { type StoredRecord, storedRecord } from '../platform/storage/storedRecord'
import { type ChatTurn, ELEMENT_KINDS, type TurnElement, turnElement } from './chatTurns'

export interface ChatRecord {
  id: string
  title: string
  projectId: string | null
  draft: string
  archived: boolean
  /** Where and with which model the chat runs. */
  execution?: ChatExecution
  updatedAt: string
  thread: ChatTurn[]
}

export interface ChatProject {
  id: string
  title: string
}

/** One owner's chats, the most recently saved first. */
export interface ChatHistory {
  chats: ChatRecord[]
  activeId: string
  projects: ChatProject[]
}

export const NO_HISTORY: ChatHistory = { chats: [], activeId: '', projects: [] }

/** A list that fits only when every entry does. */
const whole =
  <T>(read: Reader<T>): Reader<T[]> =>
  (value) =>
    where(list(read), ({ length }) => length === asSent<unknown[]>(value).length)(value)

/** An element of a kind that only a newer version of the app knows is kept; a damaged one of a known kind is not. */
const elements = mapped(whole(record({ k: text }, { keepRest: true })), (stored) =>
  stored.flatMap((one) =>
    Object.hasOwn(ELEMENT_KINDS, one.k) ? (turnElement(one) ?? []) : asSent<TurnElement>(one),
  ),
)

const turn = tagged('who', {
  you: record({ id: text, h: text, images: maybe(number) }),
  mic: record({ id: text, els: elements }),
})

/** Any phone model is accepted: the list of them may still be loading. It is checked when the chat is opened. */
const execution = mapped(fields, (saved) => {
  const read = executionOf(saved)
  return { ...read, phoneModel: text(saved.phoneModel) ?? read.phoneModel }
})

/** A chat without its turns, which are by far the most of it and are read one by one. */
const outline = record({
  id: text,
  title: text,
  projectId: or(text, null),
  draft: or(text, ''),
  archived: Boolean,
  execution: maybe(execution),
  updatedAt: text,
  thread: list(asSent<unknown>),
})

const rest = record({ activeId: or(text, ''), projects: rows(record({ id: text, title: text })) })

const HEAD = '{"chats":['
const PARSE_STEP_CHARS = 32_768

/**
 * The JSON of a history, parsed some chats at a time. The marks between two chats cannot stand inside a text, where
 * every quote is escaped. What has its fields in another order is parsed all at once.
 */
function* parsed(json: string): Steps<Fields> {
  if (!json.startsWith(HEAD)) return fieldsOf(JSON.parse(json))
  try {
    const chats: unknown[] = []
    let start = HEAD.length
    for (;;) {
      const next = json.indexOf(',"projectId":', start + PARSE_STEP_CHARS)
      if (next < 0) break
      const end = json.lastIndexOf(',{"id":"', next)
      chats.push(...JSON.parse(`[${json.slice(start, end)}]`))
      start = end + 1
      yield
    }
    const last = JSON.parse(HEAD + json.slice(start))
    return { ...last, chats: [...chats, ...last.chats] }
  } catch {
    return fieldsOf(JSON.parse(json))
  }
}

function* readHistory(json: string): Steps<ChatHistory | null> {
  const stored = yield* parsed(json)
  const others = rest(stored)
  const sentChats = list(asSent<unknown>)(stored.chats)
  if (!others || !sentChats) return null
  const chats: ChatRecord[] = []
  for (const sent of sentChats) {
    const chat = outline(sent)
    if (!chat) return null
    const thread: ChatTurn[] = []
    for (const sentTurn of chat.thread) {
      const read = turn(sentTurn)
      if (!read) return null
      thread.push(read)
      yield
    }
    chats.push({ ...chat, thread })
  }
  return { chats, ...others }
}

const PIECE_CHARS = 32_768

/** The JSON of a history, in the order of its fields, a few turns at a time. */
function* piecesOf({ chats, activeId, projects }: ChatHistory): Generator<string> {
  let piece = '{"chats":['
  for (const [index, { thread, ...chat }] of chats.entries()) {
    piece += `${index > 0 ? ',' : ''}${JSON.stringify(chat).slice(0, -1)},"thread":[`
    for (const [at, one] of thread.entries()) {
      piece += (at > 0 ? ',' : '') + JSON.stringify(one)
      if (piece.length < PIECE_CHARS) continue
      yield piece
      piece = ''
    }
    piece += ']}'
  }
  yield `${piece}],${JSON.stringify({ activeId, projects }).slice(1)}`
}

export function historyFile(ownerKey: string): StoredRecord<ChatHistory> {
  const key = `corvane.chat.${encodeURIComponent(ownerKey)}.json`
  return storedRecord({
    store: documents,
    key,
    asideKey: `${key}.bad`,
    parse: readHistory,
    pieces: piecesOf,
    empty: NO_HISTORY,
  })
}

/** What was typed into a chat since the history was last written. */
export interface LateDraft {
  chatId: string
  draft: string
  /** When it was typed. A chat that was saved later already holds it, or something newer. */
  updatedAt: string
}

/** A small file of its own, so that typing does not write all chats again. It holds one draft for a chat. */
export const lateDraftFile = (ownerKey: string): StoredRecord<LateDraft[]> =>
  storedRecord<LateDraft[]>({
    store: documents,
    key: `corvane.draft.${encodeURIComponent(ownerKey)}.json`,
    read: list(record({ chatId: text, draft: text, updatedAt: text })),
    empty: [],
  })

/** Gives the same history when that already holds the draft, or a newer one. */
export function withLateDraft(history: ChatHistory, late: LateDraft): ChatHistory {
  const chat = history.chats.find(({ id }) => id === late.chatId)
  if (!chat || chat.updatedAt >= late.updatedAt) return history
  const { draft, updatedAt } = late
  return {
    ...history,
    chats: history.chats.map((one) => (one === chat ? { ...chat, draft, updatedAt } : one)),
  }
}
