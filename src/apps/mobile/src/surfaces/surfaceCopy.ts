import { serialQueue } from '../platform/serialQueue'
import { secureStore } from '../platform/storage/secureStore'
import { onOwnerChange } from '../session/ownerScope'
import { useSessionStore } from '../session/sessionStore'

const KEY = 'corvane.surfaces'

/** One step after the other: a write that began before a sign-out cannot finish after its removal. */
const inTurn = serialQueue()

/** The last list of installed surfaces that the service gave. A copy that fails is not reported: the service has the list. */
export const surfaceCopy = {
  read: (): Promise<string | null> => inTurn(() => secureStore.read(KEY)).catch(() => null),
  write: (json: string): void => void inTurn(() => secureStore.write(KEY, json)).catch(() => undefined),
}

const drop = () => void inTurn(() => secureStore.remove(KEY)).catch(() => undefined)

/** The device has one copy, whoever is signed in, so it goes with the person. */
export function dropSurfaceCopyOnSignOut(): () => void {
  const stops = [
    onOwnerChange((_owner, before) => {
      if (before) drop()
    }),
    // A session that ran out while the app was closed ends without ever having had an owner.
    useSessionStore.subscribe(({ status }, before) => {
      if (status === 'signedOut' && before.status === 'loading') drop()
    }),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}
