import { lazy, Suspense, useEffect } from 'react'
import { RequireAuth } from '../signIn/RequireAuth'
import { StartupScreen } from '../signIn/startup/StartupScreen'
import { loadHome } from './later'

const HomeTabs = lazy(loadHome)

/** The dock as the route offers it: loaded with the tabs, because the first frame has no use for it. */
export const BuddyTabBar = lazy(async () => ({ default: (await loadHome()).BuddyTabBar }))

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
