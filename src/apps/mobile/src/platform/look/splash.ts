import { hideAsync, preventAutoHideAsync } from 'expo-splash-screen'

/** Keeps the launch splash up until it is told to hide. Without one there is nothing to keep. */
export function holdSplash(): void {
  preventAutoHideAsync().catch(() => undefined)
}

export function hideSplash(): void {
  hideAsync().catch(() => undefined)
}
