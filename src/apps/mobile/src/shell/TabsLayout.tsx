import { lazy, Suspense, useEffect } from 'react'
import { RequireAuth } from '../session/RequireAuth'
import { loadHome } from './later'
import { StartupScreen } from './StartupScreen'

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
