import { yieldToEventLoop } from '../platform/eventLoop'
import { modelFiles } from '../platform/models/modelFiles'
import { startSha256 } from '../platform/models/sha256'
import type { ModelFile } from './modelSpec'

export const HASH_CHUNK = 4 * 1024 * 1024

/** The part of the progress bar that the transfer fills when the file is hashed afterwards. */
const TRANSFER_SHARE = 0.9

/** Told a share from 0 to 1. */
export type Progress = (share: number) => void

/** The SHA-256 of a file of any size, in pieces between which the screen is drawn. */
export async function sha256Chunks(
  read: (count: number) => Uint8Array | Promise<Uint8Array>,
  size: number,
  progress?: Progress,
): Promise<string> {
  const hash = await startSha256()
  for (let hashed = 0; hashed < size; ) {
    const piece = await read(Math.min(HASH_CHUNK, size - hashed))
    if (piece.length === 0) break
    hash.update(piece)
    hashed += piece.length
    progress?.(hashed / size)
    await yieldToEventLoop()
  }
  return hash.hex()
}

async function digestOf(name: string, size: number, progress: Progress): Promise<string> {
  const file = modelFiles.open(name)
  try {
    return await sha256Chunks(file.read, size, progress)
  } finally {
    file.close()
  }
}

const PART = '.part'
export const partName = (name: string): string => name + PART

const underWay = new Set<string>()

/** Deletes the parts of downloads that ended with the app: they take up the room that the next attempt needs. */
export function removeAbandonedParts(): void {
  for (const name of modelFiles.names())
    if (name.endsWith(PART) && !underWay.has(name)) modelFiles.remove(name)
}

export const isOnPhone = ({ name, minBytes }: ModelFile): boolean =>
  (modelFiles.sizeOf(name) ?? -1) >= minBytes

/** Downloads under another name, and renames the file once it is checked: a file of this name is always whole. */
export async function downloadVerified(
  { name, url, minBytes, sha256 }: ModelFile,
  progress: Progress,
): Promise<void> {
  const part = partName(name)
  const share = sha256 ? TRANSFER_SHARE : 1
  underWay.add(part)
  try {
    await modelFiles.download(url, part, (written, total) =>
      progress(total > 0 ? (written / total) * share : 0),
    )
    const size = modelFiles.sizeOf(part) ?? 0
    if (size < minBytes) throw new Error('The downloaded model is incomplete.')
    if (sha256 && sha256 !== (await digestOf(part, size, (hashed) => progress(share + hashed * (1 - share)))))
      throw new Error(
        'The downloaded model does not match its checksum and was removed. Try the download again.',
      )
    await modelFiles.move(part, name)
  } catch (failure) {
    try {
      modelFiles.remove(part)
    } catch {
      // The next attempt replaces the file. The person must hear why the download failed, not why the deletion did.
    }
    throw failure
  } finally {
    underWay.delete(part)
  }
}
