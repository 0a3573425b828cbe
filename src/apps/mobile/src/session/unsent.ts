import { create } from 'zustand'
import { beforeSignOut } from './ownerScope'
import { personKeyNow, usePersonKey } from './personKey'

/**
 * Holds what a person has chosen and not sent, and what is too large to be written down with their words, such as
 * pictures. It outlasts the screen and the session, though not the app; the next person sees none of it.
 */
export function unsent<T>(nothing: T) {
  const useHeld = create(() => ({ person: personKeyNow(), value: nothing }))
  beforeSignOut(() => useHeld.setState({ value: nothing }))
  const valueFor = (person: number) => (held: { person: number; value: T }) =>
    held.person === person ? held.value : nothing
  return {
    useValue: (): T => useHeld(valueFor(usePersonKey())),
    change(next: (old: T) => T): void {
      const person = personKeyNow()
      useHeld.setState((held) => ({ person, value: next(valueFor(person)(held)) }))
    },
  }
}
