import { fnv1a32 } from '@corvane/mascot/night/seeds'
import { fitsHeader } from '../service/sessionContext'
import type { Owner } from './ownerScope'
import type { SessionMode, StoredSession } from './storedSession'

export interface Identity {
  /** "loading" until the restore at start has decided. */
  status: 'loading' | 'signedIn' | 'signedOut'
  mode: SessionMode | null
  /** None in cookie mode: the HTTP client keeps the cookie. */
  token: string | null
  orgId: string | null
  email: string | null
}

export const NOBODY: Identity = { status: 'signedOut', mode: null, token: null, orgId: null, email: null }

export function identityOf({ mode, token, orgId, email }: StoredSession): Identity {
  return {
    status: 'signedIn',
    mode,
    // A token that is still stored from before is not sent in a cookie session.
    token: (mode === 'token' && token) || null,
    orgId: orgId && fitsHeader(orgId) ? orgId : null,
    email: email || null,
  }
}

export const ownerOf = ({ status, email, orgId }: Identity): Owner | null =>
  status === 'signedIn' ? { email: email?.trim().toLowerCase() || null, orgId } : null

/**
 * Names the person of a session, also for what is stored on the device: the e-mail in lower case, or a short hash of
 * the token where there is none. Null for nobody.
 */
export function personOf(identity: Identity): string | null {
  const owner = ownerOf(identity)
  return owner && (owner.email ?? fnv1a32(identity.token ?? ''))
}

export const isSamePerson = (a: Identity, b: Identity): boolean => personOf(a) === personOf(b)

export const isSameOwner = (a: Identity, b: Identity): boolean => isSamePerson(a, b) && a.orgId === b.orgId
