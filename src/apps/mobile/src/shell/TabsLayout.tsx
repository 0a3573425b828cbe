import { lazy, Suspense, useEffect } from 'react'
import { RequireAuth } from '../signIn/RequireAuth'
import { StartupScreen } from '../signIn/startup/StartupScreen'
import { loadHome } from './later'

const HomeTabs = lazy(loadHome)

/** The home of the app, behind the session guard. */
export function TabsLayout() {
  useEffect(() => {
    loadHome().catch(() => undefined)
  }, [])
  return (
    <RequireAuth>
      <Suspense fallback={<StartupScreen />}>
        <HomeTabs />
      </Suspense>
    </RequireAuth>
  )
}
