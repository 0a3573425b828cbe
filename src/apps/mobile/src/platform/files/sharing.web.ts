import { forSaving } from '@corvane/core/fileAddress'
import { blobOf } from './files.web'
import type { NamedFile } from './localFile'
import type { SharedItem } from './sharing'

/** The browser has begun its download by then. */
const ADDRESS_LIFE_MS = 60_000

/** Nothing can be shared into a page. */
export const sharedItems = (): SharedItem[] => []

export function clearSharedItems(): void {}

export async function shareFile(file: NamedFile, _title: string): Promise<void> {
  const href = URL.createObjectURL(forSaving(await blobOf(file)))
  Object.assign(document.createElement('a'), { href, download: file.name }).click()
  setTimeout(() => URL.revokeObjectURL(href), ADDRESS_LIFE_MS)
}
