/*
 * Keeps model files in the document folder, turning each bare name into a file there for every
 * operation.
 */
import { Directory, File, FileMode, Paths } from 'expo-file-system'
import { moveAsync } from 'expo-file-system/legacy'
import type { ModelFiles } from './types'

const file = (name: string) => new File(Paths.document, name)

export const modelFiles: ModelFiles = {
  names: () => new Directory(Paths.document).list().map(({ name }) => name),
  // An unreadable size counts as 0, because null is kept for a file that does not exist.
  sizeOf: (name) => (file(name).exists ? (file(name).size ?? 0) : null),
  async download(url, name, onProgress) {
    // `idempotent` lets the download overwrite an existing file instead of failing.
    await File.downloadFileAsync(url, file(name), {
      idempotent: true,
      onProgress: ({ bytesWritten, totalBytes }) => onProgress(bytesWritten, totalBytes),
    })
  },
  open(name) {
    const handle = file(name).open(FileMode.ReadOnly)
    return { read: (count) => handle.readBytes(count), close: () => handle.close() }
  },
  move: (from, to) => moveAsync({ from: file(from).uri, to: file(to).uri }),
  remove(name) {
    // Deleting a missing file would throw; the check makes removal repeatable.
    if (file(name).exists) file(name).delete()
  },
  freeBytes: () => Paths.availableDiskSpace,
}
