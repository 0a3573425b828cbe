import { type ErrorBoundaryProps, router, usePathname } from 'expo-router'
import { useEffect, useState } from 'react'
import { Platform } from 'react-native'
import { useCall } from '../calls/callStore'
import { buildInfo } from '../feedback/buildInfo'
import { CrashScreen } from './CrashScreen'
import { crashRecord } from './crashRecord'
import { rememberCrash } from './lastCrash'
import { loadNewerBuild } from './newerBuild'

/**
 * Whether a chunk of the web build did not load; it stays missing until the page is loaded anew. Some servers answer
 * with the start page where a file is gone: the module is then what is missing.
 */
export const isChunkLoadError = (error: Error) =>
  Platform.OS === 'web' &&
  (error?.name === 'AsyncRequireError' || /^Requiring unknown module/.test(error?.message))

// Without a network the page would give way to the browser's own, and the app be gone.
const isToLoadAnew = (error: Error) => isChunkLoadError(error) && navigator.onLine

function caughtAt(error: Error, route: string) {
  const { version, id } = buildInfo()
  return { error, record: crashRecord(error, { route, platform: 'android', version, build: id }) }
}

async function report(text: string, path: string): Promise<void> {
  const { sendReport } = await import('./sendReport')
  await sendReport(text, path || undefined)
}

/** Stands in for a route that failed while drawing, and keeps a record of the crash. */
export function RouteErrorBoundary({ error, retry }: ErrorBoundaryProps) {
  const path = usePathname()
  const [caught, setCaught] = useState(() => caughtAt(error, path))
  if (!Object.is(caught.error, error)) setCaught(caughtAt(error, path))
  useEffect(() => {
    // Chunks also fail to load when the person leaves the page: that is no crash.
    if (!isChunkLoadError(caught.error)) void rememberCrash(caught.record)
  }, [caught])

  // An update takes the older chunks away: the new build then shows the screen, unless a call would end with the page.
  const [wanted, setWanted] = useState(() =>
    isToLoadAnew(error) && useCall.getState().call.phase === 'idle' ? location.href : null,
  )
  useEffect(() => {
    if (wanted) void loadNewerBuild(wanted).then((isLoading) => isLoading || setWanted(null))
  }, [wanted])
  if (wanted) return null

  // A failed layout takes its navigator along, and the router then falls back to "/".
  const place = path === '/' ? caught.record.route : path

  function goHome(): void {
    if (isToLoadAnew(error)) {
      location.replace('/')
      return
    }
    router.replace('/')
    // A boundary around a layout keeps its error wherever the router goes.
    void retry()
  }

  return (
    <CrashScreen
      record={caught.record}
      onRetry={() => (isToLoadAnew(error) ? location.reload() : retry())}
      onHome={place === '/' ? undefined : goHome}
      onReport={(text) => report(text, place)}
    />
  )
}
