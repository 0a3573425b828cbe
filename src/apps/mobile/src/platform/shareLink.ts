import { Share } from 'react-native'

/** Opens the system's share sheet for an address. */
export async function shareLink(url: string): Promise<void> {
  await Share.share({ message: url, url })
}
