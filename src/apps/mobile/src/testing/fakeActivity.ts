const listeners = new Set<(state: string) => void>()

/** Stands for React Native's `AppState`. */
export const fakeAppState = {
  currentState: 'active',
  addEventListener(_event: string, listener: (state: string) => void) {
    listeners.add(listener)
    return { remove: () => listeners.delete(listener) }
  },
}

/** Sends the app to the background, or brings it back. Wrap it in `act` where a screen follows it. */
export function setAppActive(active: boolean): void {
  fakeAppState.currentState = active ? 'active' : 'background'
  for (const listener of [...listeners]) listener(fakeAppState.currentState)
}
