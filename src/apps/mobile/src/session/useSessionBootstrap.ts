import { useEffect } from 'react'
import { tickWhileActive } from '../platform/activity'
import { onSharedCookiesChange } from '../platform/sharedCookies'
import { beforeSignOut } from './ownerScope'
import { type SessionState, useSessionStore } from './sessionStore'

const LEAVE_AGAIN_MS = 10_000

// Also what an earlier run of the app has kept, when no screen of this one has asked for it.
beforeSignOut(async () => (await import('./typed')).forgetTyped())

let settle: () => void
/** Resolves when the session has been restored, and the service has said or failed to say whose it is. */
export const sessionSettled = new Promise<void>((resolve) => {
  settle = resolve
})

/** Restores the session once the app has drawn for the first time, and follows its cookie; gives the status. */
export function useSessionBootstrap(): SessionState['status'] {
  useEffect(() => {
    const { status, hydrate, checkCookie, leaveAgain } = useSessionStore.getState()
    void (status === 'loading' ? hydrate() : Promise.resolve()).finally(settle)
    const stops = [onSharedCookiesChange(checkCookie), tickWhileActive(LEAVE_AGAIN_MS, leaveAgain)]
    return () => {
      for (const stop of stops) stop()
    }
  }, [])
  return useSessionStore(({ status }) => status)
}
