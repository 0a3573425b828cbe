/*
 * Starts the app and nests the providers around the screens. Loading the module holds the splash
 * and registers the sign-out work; the component then loads fonts, starts the session and draws
 * the tree once the fonts are settled. The session's state flows into the data provider, beneath
 * which the theme, the syncs, the stack and the overlays live.
 */
import { QueryClientProvider } from '@tanstack/react-query'
import { lazy, Suspense, useEffect } from 'react'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { KeyboardRoot } from '../controls/frame/keyboard/KeyboardRoom'
import { PhoneFrame } from '../controls/frame/surfaceChrome'
import { DataPortProvider } from '../data/port/DataPortProvider'
import { queryClient } from '../data/queryClient'
import { disablePush } from '../notify/pushGate'
import { hideSplash, holdSplash } from '../platform/look/splash'
import { APP_BASE_URL } from '../service/origins'
import { getSessionContext } from '../service/sessionContext'
import { beforeSignOut } from '../session/ownerScope'
import { useSession } from '../session/sessionStore'
import { useSessionBootstrap } from '../session/useSessionBootstrap'
import { dropSurfaceCopyOnSignOut } from '../surfaces/surfaceCopy'
import { useLoadFonts } from '../theme/fonts'
import { ThemeProvider } from '../theme/ThemeProvider'
import { GestureRoot } from './GestureRoot'
import { loadMounted } from './later'
import { LaunchPresentation } from './launch/LaunchPresentation'
import { PageSurfaceSync } from './PageSurfaceSync'
import { ThemedStack } from './ThemedStack'
import { useStartWork } from './useStartWork'

/**
 * Both parts come from the same lazily loaded module, and lazy wants a default export, hence the
 * wrapping. Each has its own Suspense with an empty fallback, so the screens do not wait for them.
 */
const Syncs = lazy(async () => ({ default: (await loadMounted()).Syncs }))
const Overlays = lazy(async () => ({ default: (await loadMounted()).Overlays }))

/** However the start goes, the launch splash is gone this long after the fonts are ready. */
const SPLASH_LIMIT_MS = 800

// These run on import, before the first render, and not again when the layout renders anew.
holdSplash()
beforeSignOut(disablePush)
dropSurfaceCopyOnSignOut()

/** Everything around the screens: what they read, what works beside them and what lies above them. */
export function RootLayout() {
  const [fontsLoaded, fontsFailed] = useLoadFonts()
  // A failed font load counts as ready too; otherwise the app would stay blank for good.
  const ready = fontsLoaded || fontsFailed !== null
  useSessionBootstrap()
  const { isSignedIn, token } = useSession()
  useStartWork()

  // The clock starts only when the fonts are settled, and unmounting stops it.
  useEffect(() => {
    if (!ready) return
    const timer = setTimeout(hideSplash, SPLASH_LIMIT_MS)
    return () => clearTimeout(timer)
  }, [ready])

  // Stands below the hooks, so the session and the start work begin while the fonts are still
  // loading.
  if (!ready) return null
  return (
    <GestureRoot style={{ flex: 1 }}>
      <SafeAreaProvider>
        <KeyboardRoot>
          <QueryClientProvider client={queryClient}>
            <DataPortProvider
              appBaseUrl={APP_BASE_URL}
              signedIn={isSignedIn}
              preferCloud={isSignedIn}
              token={token}
              getSession={getSessionContext}
            >
              <ThemeProvider initialSkin="zen" initialMode="dark">
                <PageSurfaceSync />
                <Suspense fallback={null}>
                  <Syncs />
                </Suspense>
                <PhoneFrame fullCanvas>
                  <ThemedStack />
                  <Suspense fallback={null}>
                    <Overlays />
                  </Suspense>
                  <LaunchPresentation />
                </PhoneFrame>
              </ThemeProvider>
            </DataPortProvider>
          </QueryClientProvider>
        </KeyboardRoot>
      </SafeAreaProvider>
    </GestureRoot>
  )
}
