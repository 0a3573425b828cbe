import { router } from 'expo-router'
import { useEffect } from 'react'
import { links } from '../controls/frame/links'
import { secureStore } from '../platform/storage/secureStore'
import { useSessionStore } from '../session/sessionStore'
import { firstRunWorthShowing } from './permissionModel'
import { permissions } from './permissions'

const FIRST_RUN_KEY = 'corvane.permissions.firstRun'

async function checkFirstRun(signedIn: AbortSignal): Promise<void> {
  if ((await secureStore.read(FIRST_RUN_KEY)) !== null) return
  const statuses = await permissions().readAll()
  if (signedIn.aborted) return
  await secureStore.write(FIRST_RUN_KEY, '1')
  if (firstRunWorthShowing(statuses)) router.push(links.permissions({ first: 1 }))
}

/** Opens the guide once per install, after the first sign-in, when something can still be asked. */
export function FirstRunPermissions() {
  const status = useSessionStore((session) => session.status)
  useEffect(() => {
    if (status !== 'signedIn') return
    const signedIn = new AbortController()
    // After a failure the flag is still absent, and the next sign-in checks again.
    checkFirstRun(signedIn.signal).catch(() => undefined)
    return () => signedIn.abort()
  }, [status])
  return null
}
