import { clearSharedPayloads, getSharedPayloads, shareAsync } from 'expo-sharing'
import type { NamedFile } from './localFile'

export interface SharedItem {
  /** "text", "url", "image" and the like. */
  shareType: string
  value?: string
}

/** What another app has shared into this one. It stays until it is cleared. */
export const sharedItems = (): SharedItem[] => getSharedPayloads()

export const clearSharedItems = (): void => clearSharedPayloads()

/** Opens the system's share sheet for a file, and ends when that closes. A browser downloads the file. */
export const shareFile = ({ uri, mime }: NamedFile, title: string): Promise<void> =>
  shareAsync(uri, { mimeType: mime || undefined, dialogTitle: title })
