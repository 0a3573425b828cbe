import { useSyncExternalStore } from 'react'
import { AppState } from 'react-native'

// Android also counts the app as off the screen under a permission dialog, a picker or a share sheet. Off the screen
// no timer and no animation frame runs, except during the task of a notification; those that fell due run at the
// return. Answers, socket frames and idle callbacks still come, until the system freezes or ends the app.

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

/** Resolves as soon as the app is on screen. */
export async function untilAppActive(): Promise<void> {
  if (isAppActive()) return
  await new Promise<void>((resolve) => {
    const stopFollowing = onAppReturn(() => {
      stopFollowing()
      resolve()
    })
  })
}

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
