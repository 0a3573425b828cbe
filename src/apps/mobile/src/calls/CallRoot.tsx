import { useEffect } from 'react'
import { useSessionStore } from '../session/sessionStore'
import { talkMayStart } from '../talk/talkMayStart'
import { useTalk } from '../talk/talkStore'

/** Keeps talk going while somebody is signed in. Another person or organisation starts with a blank one. */
export function CallRoot() {
  const who = useSessionStore(({ status, mode, orgId, email, token }) =>
    status === 'signedIn' && talkMayStart({ mode, orgId }) ? JSON.stringify([orgId, email, token]) : null,
  )
  useEffect(() => {
    if (!who) return
    const { connect, loadPeople, checkConfigured, reset } = useTalk.getState()
    connect()
    void loadPeople()
    void checkConfigured()
    return reset
  }, [who])
  return null
}
