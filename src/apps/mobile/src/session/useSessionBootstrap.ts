import { useEffect } from 'react'
import { type SessionState, useSessionStore } from './sessionStore'

/** Restores the session once the app has drawn for the first time; gives the status. */
export function useSessionBootstrap(): SessionState['status'] {
  useEffect(() => {
    const { status, hydrate } = useSessionStore.getState()
    if (status === 'loading') void hydrate()
  }, [])
  return useSessionStore(({ status }) => status)
}
