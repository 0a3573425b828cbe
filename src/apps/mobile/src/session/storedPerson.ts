import { fnv1a32 } from '@corvane/mascot/night/seeds'
import { ownerScope } from './ownerScope'
import { useSessionStore } from './sessionStore'

/**
 * Who is signed in, in whichever workspace, as a record on the device may name them; null for nobody. A session
 * without an e-mail is known by its token, of which only a short hash is kept.
 */
export function storedPerson(): string | null {
  const { owner } = ownerScope()
  return owner && (owner.email ?? fnv1a32(useSessionStore.getState().token ?? ''))
}
