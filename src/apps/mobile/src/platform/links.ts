import { Linking } from 'react-native'

/** Opens an address outside the app; rejects when nothing on the device takes it. */
export async function openOutside(url: string): Promise<void> {
  await Linking.openURL(url)
}

/** Opens the app's own page in the system settings. */
export const openAppSettings = (): Promise<void> => Linking.openSettings()

/** Tells each time the system hands a link to the running app. */
export function onIncomingLink(listener: () => void): () => void {
  const links = Linking.addEventListener('url', listener)
  return () => links?.remove()
}
