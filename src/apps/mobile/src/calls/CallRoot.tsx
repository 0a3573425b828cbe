import { useEffect } from 'react'
import { useOwnerScope } from '../session/ownerScope'
import { useSessionStore } from '../session/sessionStore'
import { talkMayStart } from '../talk/talkMayStart'
import { useTalk } from '../talk/talkStore'

/** Keeps talk going while somebody is signed in. Another person or organisation starts with a blank one. */
export function CallRoot() {
  const { owner } = useOwnerScope()
  const token = useSessionStore((session) => session.token)
  const mayStart = useSessionStore(talkMayStart)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a socket stays with the token that it was opened for
  useEffect(() => {
    if (!owner || !mayStart) return
    const { connect, loadPeople, checkConfigured, reset } = useTalk.getState()
    connect()
    void loadPeople()
    void checkConfigured()
    return reset
  }, [owner, token, mayStart])
  return null
}
