import { useEffect } from 'react'
import { getDataPort } from '../data/currentPort'
import { queryClient } from '../data/queryClient'
import { qk } from '../data/queryKeys'
import { useSession } from '../session/sessionStore'

/** Everything that is known of machines, their health included, begins with this key. */
const readMachinesAgain = () => void queryClient.invalidateQueries({ queryKey: qk.nodes })

/** Follows the service's machine events while somebody is signed in, so that every screen shows them at once. */
export function NodesLiveSync() {
  const { isSignedIn, token, orgId, email } = useSession()
  // biome-ignore lint/correctness/useExhaustiveDependencies: a socket stays with the person, the token and the workspace that it was opened for
  useEffect(() => {
    if (isSignedIn) return getDataPort().nodes.watch?.(readMachinesAgain)
  }, [isSignedIn, token, orgId, email])
  return null
}
