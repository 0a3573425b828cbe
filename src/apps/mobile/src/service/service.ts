import type { Transport } from '@corvane/core/bridge'
import { joinHeaders } from '@corvane/core/http'
import { type Answer, type Peer, type PeerOptions, peer } from '@corvane/core/peer'
import { Refusal } from '@corvane/core/refusal'
import { http } from '../platform/http'
import { APP_BASE_URL } from './origins'
import { getSessionContext, type SessionContext, sessionHeaders } from './sessionContext'

/**
 * What a request carries of the session:
 * - "person": the cookie, the token and the active workspace;
 * - "account": the cookie and the token, for what is the person's in every workspace;
 * - "cookie": the cookie alone, as while signing in;
 * - "nobody": nothing, so that a cookie which is still there cannot answer for a code or a `token` under test.
 */
export type Sender = 'person' | 'account' | 'cookie' | 'nobody'

export interface ServiceOptions extends Partial<Omit<PeerOptions, 'credentials'>> {
  /** "person" by default. */
  as?: Sender
  /** By default whoever is signed in. */
  session?: () => SessionContext
}

/**
 * The service, for a client with its own sender, transport or words for a refusal. The session is read for each
 * request, so the result may be kept: it never speaks for somebody who has left.
 *
 *     const inbox = servicePeer({ refused: refusedAs('inbox') })
 *     const listNotices = () => inbox.json('GET', '/api/notifications', { read: field('notifications', rows(notice)) })
 */
export function servicePeer({
  as = 'person',
  session = getSessionContext,
  base = APP_BASE_URL,
  transport = http,
  headers,
  refused = refusedAs('http'),
  ...options
}: ServiceOptions = {}): Peer {
  const withSession: Transport = (url, init) =>
    transport(url, { ...init, headers: joinHeaders(headersOf(as, session()), init?.headers) })
  return peer({
    ...options,
    base,
    refused,
    transport: withSession,
    credentials: as === 'nobody' ? 'omit' : 'include',
    headers: joinHeaders({ accept: 'application/json' }, headers),
  })
}

/** Gives a refusal its message: the name and the status, such as "asks_503". */
export function refusedAs(name: string): (answer: Answer) => Refusal {
  return (answer) => new Refusal(`${name}_${answer.status}`, answer)
}

function headersOf(sender: Sender, session: SessionContext): Record<string, string> {
  switch (sender) {
    case 'person':
      return sessionHeaders(session)
    case 'account':
      return sessionHeaders({ token: session.token, orgId: null })
    case 'cookie':
    case 'nobody':
      return {}
  }
}

/** The service, asked as the signed-in person. A refusal reads "http_" and its status. */
export const service: Peer = servicePeer()
