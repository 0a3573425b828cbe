import { router, usePathname } from 'expo-router'
import { useEffect } from 'react'
import { links } from '../controls/frame/links'
import { secureStore } from '../platform/storage/secureStore'
import { useSessionStore } from '../session/sessionStore'
import { firstRunWorthShowing } from './permissionModel'
import { permissions } from './permissions'

const FIRST_RUN_KEY = 'corvane.permissions.firstRun'
/** These screens sign the person in and then give way to another, which would close the guide as well. */
const ENTRANCES = ['/sign-in', '/pair']

async function checkFirstRun(signedIn: AbortSignal): Promise<void> {
  if ((await secureStore.read(FIRST_RUN_KEY)) !== null) return
  const statuses = await permissions().readAll()
  if (signedIn.aborted) return
  await secureStore.write(FIRST_RUN_KEY, '1')
  if (firstRunWorthShowing(statuses)) router.push(links.permissions({ first: 1 }))
}

/** Opens the guide once per install, after the first sign-in, when something can still be asked. */
export function FirstRunPermissions() {
  const isSignedIn = useSessionStore(({ status }) => status === 'signedIn')
  const path = usePathname()
  const isInside = isSignedIn && !ENTRANCES.includes(path)
  useEffect(() => {
    if (!isInside) return
    const signedIn = new AbortController()
    // After a failure the flag is still absent, and the next sign-in checks again.
    checkFirstRun(signedIn.signal).catch(() => undefined)
    return () => signedIn.abort()
  }, [isInside])
  return null
}
