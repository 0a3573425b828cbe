import { router } from 'expo-router'
import { store } from 'expo-router/build/global-state/store'
import { safeDecodeURIComponent } from 'expo-router/build/utils/url'
import { useEffect } from 'react'
import { currentPath } from '../controls/frame/currentPath'
import { installCrashReporter } from '../crash/lastCrash'
import { buildInfo } from '../feedback/buildInfo'
import { dropDraftOnSignOut } from '../feedback/feedbackDraft'
import { loadBoko } from '../mascot/bokoStore'
import { loadFaces } from '../mascot/facesStore'
import { onNotificationTap } from '../notify/pushGate'
import { loadDeviceId } from '../talk/deviceId'
import { afterFirstScreen } from './firstFrame'

/** Starts something, and may return the function that ends it. It must not throw. */
type Work = () => (() => void) | undefined

/** The router gives an address in another spelling than a link. */
const plain = (address: string) => safeDecodeURIComponent(address.replaceAll('+', ' '))

/** A second copy of the screen that is shown already would cover it with an empty one. */
function openOnce(path: string): void {
  if (plain(path) !== plain(store.getRouteInfo().pathnameWithParams)) router.push(path)
}

// What is imported here is part of the start bundle, and the first frame waits for it: keep those modules free of
// screens, the string table and animations. All that can wait belongs in mounted.tsx.

/** Started in this order with the app's first commit, before fonts or session are there. None waits for another. */
const AT_START: Work[] = [
  // The tap that started the app arrives before the first screen is there, so it has to wait for it.
  () => onNotificationTap((path) => void afterFirstScreen().then(() => openOnce(path))),
  () => void loadBoko(),
  () => void loadFaces(),
  () => void installCrashReporter(currentPath, buildInfo()),
  dropDraftOnSignOut,
  () => void loadDeviceId(),
]

function startAll(works: Work[]): () => void {
  const stops = works.map((start) => start())
  return () => {
    for (const stop of stops) stop?.()
  }
}

/** The work of the whole app that cannot wait for the first frame. */
export function useStartWork(): void {
  useEffect(() => startAll(AT_START), [])
}
