import type { Transport } from '@corvane/core/bridge'
import type { Answer, Peer } from '@corvane/core/peer'
import { Refusal } from '@corvane/core/refusal'
import { servicePeer } from '../service/service'
import { getSessionContext } from '../service/sessionContext'

export interface DoorOptions {
  /** The service's origin. */
  base?: string
  /** The session's unless given; null sends none. */
  token?: string | null
  doFetch?: Transport
  signal?: AbortSignal
}

export const refusalMessage = ({ message, status }: Pick<Answer, 'message' | 'status'>): string =>
  message || `voice door answered ${status}`

/** The voice is the person's in every workspace: no request names one. */
export const voiceService = ({ base, token, doFetch }: DoorOptions = {}): Peer =>
  servicePeer({
    as: 'account',
    base,
    transport: doFetch,
    headers: { accept: '*/*' },
    session: token === undefined ? getSessionContext : () => ({ token, orgId: null }),
    refused: (answer) => new Refusal(refusalMessage(answer), answer),
  })

const TYPES_BY_ENDING = new Map([
  ['m4a', 'audio/mp4'],
  ['mp4', 'audio/mp4'],
  ['wav', 'audio/wav'],
  ['ogg', 'audio/ogg'],
  ['mp3', 'audio/mpeg'],
])

export function recordingContentType(uri: string): string {
  const ending = /^[^?#]*\.(\w+)(?:[?#]|$)/.exec(uri.toLowerCase())?.[1]
  return TYPES_BY_ENDING.get(ending ?? '') ?? 'audio/webm'
}

/** Whether a request failed for want of a connection. */
export const isOffline = (failure: unknown): boolean =>
  failure instanceof Error && /network|fetch|failed to connect|timed out/i.test(failure.message)
