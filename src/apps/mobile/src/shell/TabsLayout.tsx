import { lazy } from 'react'
import { useLateCode } from '../controls/useLateCode'
import { RequireAuth } from '../signIn/RequireAuth'
import { StartupScreen } from '../signIn/startup/StartupScreen'
import { loadHome } from './later'

/** The dock as the route offers it: loaded with the tabs, because the first frame has no use for it. */
export const BuddyTabBar = lazy(async () => ({ default: (await loadHome()).BuddyTabBar }))

function Home() {
  const home = useLateCode(loadHome)
  return home ? <home.default /> : <StartupScreen />
}

/** The home of the app, behind the session guard. */
export function TabsLayout() {
  return (
    <RequireAuth>
      <Home />
    </RequireAuth>
  )
}
