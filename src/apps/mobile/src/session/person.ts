import { personOf } from './identity'
import { useSessionStore } from './sessionStore'

/** Who is signed in, in whichever workspace; see `personOf`. */
export const currentPerson = (): string | null => personOf(useSessionStore.getState())

/** Call it when work begins; the result tells whether the person of that moment is still signed in. */
export function stillSignedIn(): () => boolean {
  const person = currentPerson()
  return () => person !== null && person === currentPerson()
}
