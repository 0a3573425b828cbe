import type { Transport } from '@corvane/core/bridge'
import { encoded } from '@corvane/core/http'
import { readAnswer } from '@corvane/core/peer'
import {
  block,
  field,
  filled,
  flag,
  maybe,
  number,
  or,
  type Read,
  record,
  rows,
  text,
} from '@corvane/core/read'
import { Refusal } from '@corvane/core/refusal'
import { iceServer } from '@corvane/core/talk/frames'
import { mayHaveArrived } from '../service/failure'
import { talkFetch } from './talkFetch'

export const talkPerson = record({ userId: filled, name: or(text, '') }, { keepRest: true })
export type TalkPerson = Read<typeof talkPerson>

const people = field('people', rows(talkPerson))

const callsStatus = block({ configured: Boolean, relay: or(flag, null), iceServers: rows(iceServer) })

const searchHit = record({
  conversationId: filled,
  messageId: filled,
  /** Set for a reply in a thread. */
  parentId: maybe(filled),
  sentAt: number,
  /** The text around the hit, with each found word between the search marks. */
  snippet: or(text, ''),
  from: or(text, ''),
})
export type TalkSearchHit = Read<typeof searchHit>

const found = block({ hits: rows(searchHit), more: Boolean })

/** Null when no answer came. */
const ask = (path: string, fetchImpl?: Transport, init?: RequestInit) =>
  talkFetch(path, init, fetchImpl)
    .then(readAnswer)
    .catch(() => null)

const tell = (method: string, path: string, body: object, fetchImpl?: Transport) =>
  ask(path, fetchImpl, { method, body: JSON.stringify(body) })

/** Whether the service has done it; null when no answer came, so that it may have. */
async function isDone(...request: Parameters<typeof tell>): Promise<boolean | null> {
  const answer = await tell(...request)
  if (answer?.ok) return true
  return answer && !mayHaveArrived(new Refusal('', answer)) ? false : null
}

/** Everybody in the organisation, or the service's reason for not telling. Never rejects. */
export async function askPeople(
  fetchImpl?: Transport,
): Promise<{ people: TalkPerson[] } | { error: string | null }> {
  const answer = await ask('/api/talk/people', fetchImpl)
  if (!answer?.ok) return { error: answer?.code || null }
  return answer.json === undefined ? { error: null } : { people: people(answer.json) }
}

/** What the service says of its calls, under any status; null when it says nothing. Never rejects. */
export async function askCallsStatus(fetchImpl?: Transport): Promise<Read<typeof callsStatus> | null> {
  const answer = await ask('/api/talk/calls/status', fetchImpl)
  return answer?.json === undefined ? null : callsStatus(answer.json)
}

/** Whom the person has blocked; null when that could not be learned. */
export async function askBlocks(fetchImpl?: Transport): Promise<string[] | null> {
  const answer = await ask('/api/talk/blocks', fetchImpl)
  return answer?.ok && answer.json !== undefined ? rows(filled)(answer.body.blocked) : null
}

export const sendBlock = (userId: string, blocked: boolean, fetchImpl?: Transport) =>
  isDone(blocked ? 'POST' : 'DELETE', '/api/talk/block', { userId }, fetchImpl)

export const sendReport = (messageId: string, reason: string, fetchImpl?: Transport) =>
  isDone('POST', '/api/talk/report', { messageId, reason }, fetchImpl)

export async function askRoomLink(
  roomId: string,
  fetchImpl?: Transport,
): Promise<{ url: string | null } | { failure: 'roomClosed' | 'unreachable' }> {
  const answer = await tell('POST', '/api/talk/room/link', { roomId }, fetchImpl)
  if (answer && !answer.ok) return { failure: 'roomClosed' }
  return answer?.json === undefined ? { failure: 'unreachable' } : { url: filled(answer.body.url) ?? null }
}

/** Null when the search failed. */
export async function askSearch(query: string, fetchImpl?: Transport): Promise<Read<typeof found> | null> {
  const answer = await ask(encoded`/api/talk/search?q=${query}`, fetchImpl)
  return answer?.ok && answer.json !== undefined ? found(answer.json) : null
}
