import { useEffect } from 'react'
import { onSharedCookiesChange } from '../platform/sharedCookies'
import { type SessionState, useSessionStore } from './sessionStore'

/** Restores the session once the app has drawn for the first time, and follows its cookie; gives the status. */
export function useSessionBootstrap(): SessionState['status'] {
  useEffect(() => {
    const { status, hydrate, checkCookie } = useSessionStore.getState()
    if (status === 'loading') void hydrate()
    return onSharedCookiesChange(checkCookie)
  }, [])
  return useSessionStore(({ status }) => status)
}
