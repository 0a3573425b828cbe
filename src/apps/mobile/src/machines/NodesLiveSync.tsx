import { useEffect } from 'react'
import { getDataPort } from '../data/port/currentPort'
import { qk } from '../data/queryKeys'
import { askListsFirst } from '../data/useChange'
import { useOwnerScope } from '../session/ownerScope'
import { useSessionStore } from '../session/sessionStore'

/** Everything that is known of machines, their health included, begins with this key. */
const readMachinesAgain = () => void askListsFirst([qk.nodes])

/** Follows the service's machine events while somebody is signed in, so that every screen shows them at once. */
export function NodesLiveSync() {
  const { owner } = useOwnerScope()
  const token = useSessionStore((session) => session.token)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a socket stays with the token that it was opened for
  useEffect(() => {
    if (owner) return getDataPort().nodes.watch?.(readMachinesAgain)
  }, [owner, token])
  return null
}
