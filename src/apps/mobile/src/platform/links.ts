import { Linking } from 'react-native'

/** Opens an address outside the app, also one that is still on its way; rejects when nothing on the device takes it. */
export async function openOutside(url: string | Promise<string>): Promise<void> {
  await Linking.openURL(await url)
}

/** Opens the app's own page in the system settings. */
export const openAppSettings = (): Promise<void> => Linking.openSettings()

/** Tells each time the system hands a link to the running app. */
export function onIncomingLink(listener: () => void): () => void {
  const links = Linking.addEventListener('url', listener)
  return () => links?.remove()
}
