import { useSyncExternalStore } from 'react'
import { AppState } from 'react-native'

/** Whether the app is on screen; in a browser, whether its page is visible. An unknown state counts as active. */
export const isAppActive = (): boolean => AppState.currentState !== 'background'

/** Tells each time the app leaves the screen or comes back to it. */
export function onAppActivity(listener: (active: boolean) => void): () => void {
  const changes = AppState.addEventListener('change', (state) => listener(state !== 'background'))
  return () => changes?.remove()
}

/** Tells each time the app comes back to the screen. */
export const onAppReturn = (listener: () => void): (() => void) =>
  onAppActivity((active) => {
    if (active) listener()
  })

/** Calls `tick` every `ms` while the app is on screen, and at once when it comes back. */
export function tickWhileActive(ms: number, tick: () => void): () => void {
  let timer = isAppActive() ? setInterval(tick, ms) : undefined
  const stopFollowing = onAppActivity((active) => {
    clearInterval(timer)
    if (!active) return
    tick()
    timer = setInterval(tick, ms)
  })
  return () => {
    stopFollowing()
    clearInterval(timer)
  }
}

export const useAppActive = (): boolean => useSyncExternalStore(onAppActivity, isAppActive)
