/*
 * Lists, reads, writes and deletes the chats of a runner, and gives refusals as values with a
 * `kind`. A call that names a chat first passes `atChat`, which checks the id and builds the path;
 * `chats` then opens the doors with that call's meaning of a 404. `withoutModels` sends nothing.
 */
import type { Transport } from '../bridge'
import { encoded } from '../http'
import type { Fields } from '../json'
import { type DoorAnswer, runnerDoors } from '../machines/doors'
import { field, fields, rows } from '../read'

export type ChatsAnswer<T> = DoorAnswer<T, 'forbidden' | 'unreachable' | 'too_old' | 'not_found'>

/**
 * Slashes and dots do not match, so an id cannot change the path: `c-1` passes, `../x` and an
 * empty text do not.
 */
export const validBokoChatId = (id: unknown): id is string =>
  typeof id === 'string' && /^[\w-]{1,96}$/.test(id)

/** A copy of the chat whose messages do not say which model wrote them. */
export function withoutModels<Chat extends { messages: readonly object[] }>(chat: Chat): Chat {
  // Only the messages are copied without the field; a `model` on the chat itself stays, and the
  // chat passed in is not changed.
  return { ...chat, messages: chat.messages.map(({ model: _, ...message }: { model?: unknown }) => message) }
}

/** `missing` is what a 404 means at this door. */
const chats = (
  base: string,
  token: string,
  transport: Transport | undefined,
  missing: 'too_old' | 'not_found',
) =>
  runnerDoors(base, token, transport, ({ status, code }) => {
    if (status === 404) return { kind: missing }
    // A 403 without a code still gets a reason. `null` leaves every other status to `runnerDoors`.
    return status === 403 ? { kind: 'forbidden', reason: code || 'forbidden' } : null
  })

/**
 * A bad id is answered here as `unreachable`, and `ask` is not called.
 */
const atChat = async <T>(
  id: string,
  ask: (path: string) => Promise<ChatsAnswer<T>>,
): Promise<ChatsAnswer<T>> => (validBokoChatId(id) ? ask(encoded`/chats/${id}`) : { kind: 'unreachable' })

/**
 * Ignores what was answered, so a successful write or delete gives plain `true`.
 */
const done = () => true as const

export const listBokoChats = (
  base: string,
  token = '',
  transport?: Transport,
): Promise<ChatsAnswer<Fields[]>> =>
  chats(base, token, transport, 'too_old').ask('GET', '/chats', { read: field('chats', rows(fields)) })

export const getBokoChat = (base: string, id: string, token = '', transport?: Transport) =>
  atChat<Fields>(id, (path) => chats(base, token, transport, 'not_found').ask('GET', path, { read: fields }))

export const putBokoChat = (base: string, id: string, chat: object, token = '', transport?: Transport) =>
  atChat<true>(id, (path) =>
    chats(base, token, transport, 'too_old').ask('PUT', path, { body: chat, read: done }),
  )

export const deleteBokoChat = (base: string, id: string, token = '', transport?: Transport) =>
  atChat<true>(id, (path) => chats(base, token, transport, 'not_found').ask('DELETE', path, { read: done }))
