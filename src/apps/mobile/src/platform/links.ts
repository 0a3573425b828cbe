import { Linking } from 'react-native'

/** Opens an address outside the app; rejects when nothing on the device takes it. */
export async function openOutside(url: string): Promise<void> {
  await Linking.openURL(url)
}

/** Opens the app's own page in the system settings. */
export const openAppSettings = (): Promise<void> => Linking.openSettings()
