import { readAnswer } from '@corvane/core/peer'
import { block, field, filled, flag, or, type Read, record, rows, text } from '@corvane/core/read'
import { iceServer } from '@corvane/core/talk/frames'
import { talkFetch } from './talkFetch'

const person = record({ userId: filled, name: or(text, '') }, { keepRest: true })
export type TalkPerson = Read<typeof person>

const people = field('people', rows(person))

const callsStatus = block({ configured: Boolean, relay: or(flag, null), iceServers: rows(iceServer) })

/** Null when no answer came. */
const ask = (path: string) =>
  talkFetch(path)
    .then(readAnswer)
    .catch(() => null)

/** Everybody in the organisation, or the service's reason for not telling. Never rejects. */
export async function askPeople(): Promise<{ people: TalkPerson[] } | { error: string | null }> {
  const answer = await ask('/api/talk/people')
  if (!answer?.ok) return { error: answer?.code || null }
  return answer.json === undefined ? { error: null } : { people: people(answer.json) }
}

/** What the service says of its calls, under any status; null when it says nothing. Never rejects. */
export async function askCallsStatus(): Promise<Read<typeof callsStatus> | null> {
  const answer = await ask('/api/talk/calls/status')
  return answer?.json === undefined ? null : callsStatus(answer.json)
}
