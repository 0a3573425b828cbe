import { lazy, Suspense, useEffect } from 'react'
import { RequireAuth } from '../session/RequireAuth'
import { StartupScreen } from './StartupScreen'

// The start-up screen needs little of the app, so the rest is loaded while it shows.
const loadHome = () => import('./HomeTabs')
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
