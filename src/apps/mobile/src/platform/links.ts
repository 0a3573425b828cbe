import { Linking } from 'react-native'

/** Opens an address outside the app, also one that is still on its way; rejects when nothing on the device takes it. */
export async function openOutside(url: string | Promise<string>): Promise<void> {
  await Linking.openURL(await url)
}

/** Opens the app's own page in the system settings. */
export const openAppSettings = (): Promise<void> => Linking.openSettings()

const OPENING_LIMIT_MS = 2000

/** The link that opened the app's window, or null. Android names it only once the window is in front. */
export const openingLink = (): Promise<string | null> =>
  new Promise((resolve) => {
    const limit = setTimeout(() => resolve(null), OPENING_LIMIT_MS)
    Linking.getInitialURL()
      .then(resolve, () => resolve(null))
      .finally(() => clearTimeout(limit))
  })

/** Tells each time the system hands a link to the running app. */
export function onIncomingLink(listener: () => void): () => void {
  const links = Linking.addEventListener('url', listener)
  return () => links?.remove()
}
