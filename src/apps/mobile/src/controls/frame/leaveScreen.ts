import { type Href, router } from 'expo-router'

/** Closes a screen. One that a link has opened may have nothing beneath it: `otherwise` takes its place. */
export function leaveScreen(otherwise: Href = '/'): void {
  if (router.canGoBack()) router.back()
  else router.replace(otherwise)
}
