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

/** A list that fits only when every entry does. */
const whole =
  <T>(read: Reader<T>): Reader<T[]> =>
  (value) =>
    where(list(read), ({ length }) => length === asSent<unknown[]>(value).length)(value)

/** A kind that a newer version wrote is kept as it is; a known one that could not be drawn is left out. */
const elements = mapped(whole(record({ k: text }, { keepRest: true })), (stored) =>
  stored.flatMap((one) =>
    Object.hasOwn(ELEMENT_KINDS, one.k) ? (turnElement(one) ?? []) : asSent<TurnElement>(one),
  ),
)

const turn = tagged('who', {
  you: record({ id: text, h: text, images: maybe(number) }),
  mic: record({ id: text, els: elements }),
})

/** The phone's catalogue may still be loading, so whether it holds the model is only asked when a chat is opened. */
const execution = mapped(fields, (saved) => {
  const read = executionOf(saved)
  return { ...read, phoneModel: text(saved.phoneModel) ?? read.phoneModel }
})

const chat = record({
  id: text,
  title: text,
  projectId: or(text, null),
  draft: or(text, ''),
  archived: Boolean,
  execution: maybe(execution),
  updatedAt: text,
  thread: whole(turn),
})

const history: Reader<ChatHistory> = record({
  chats: whole(chat),
  activeId: or(text, ''),
  projects: rows(record({ id: text, title: text })),
})

export function historyFile(ownerKey: string): StoredRecord<ChatHistory> {
  const key = `corvane.chat.${encodeURIComponent(ownerKey)}.json`
  const empty = { chats: [], activeId: '', projects: [] }
  return storedRecord({ store: documents, key, asideKey: `${key}.bad`, read: history, empty })
}

function lacking<T extends { id: string }>(held: T[], others: T[]): T[] {
  const ids = new Set(held.map(({ id }) => id))
  return others.filter(({ id }) => !ids.has(id))
}

/**
 * What is held, with the stored chats and projects that it lacks. Nothing ever deletes one, so a missing one is
 * one that has not been read yet.
 */
export const withStored = (held: ChatHistory, stored: ChatHistory): ChatHistory => ({
  chats: [...held.chats, ...lacking(held.chats, stored.chats)],
  activeId: held.activeId,
  projects: [...lacking(held.projects, stored.projects), ...held.projects],
})
