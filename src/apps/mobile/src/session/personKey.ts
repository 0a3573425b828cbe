import { isSamePerson } from './identity'
import { useSessionStore } from './sessionStore'

let last = useSessionStore.getState()
let changes = 0

useSessionStore.subscribe((now) => {
  if (now.status !== 'signedIn') return
  if (last.status === 'signedIn' && !isSamePerson(now, last)) changes += 1
  last = now
})

/**
 * A `key` that changes when somebody else signs in than the last time. Unlike the owner's scope it outlasts a
 * change of workspace and a session that ran out, so the same person keeps what they were typing.
 */
export const usePersonKey = (): number => useSessionStore(personKeyNow)

/** The same, outside of drawing. */
export const personKeyNow = (): number => changes
