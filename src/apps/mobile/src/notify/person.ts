import { ownerScope } from '../session/ownerScope'

/** Who is signed in. Push and reminders are a person's in every workspace, so they outlast an owner scope. */
export function currentPerson(): string | null {
  const { owner } = ownerScope()
  return owner && (owner.email ?? 'token')
}

/** Call it when work begins; the result tells whether the person of that moment is still signed in. */
export function stillSignedIn(): () => boolean {
  const person = currentPerson()
  return () => person !== null && person === currentPerson()
}
