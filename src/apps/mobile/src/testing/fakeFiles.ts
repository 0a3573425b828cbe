/*
 * Keeps a device's files in memory, so that code which saves, reads and shares them can run in a
 * test. Texts go through `fakeDocuments` and bytes into `fakeFiles`, and a document folder joins
 * the two under one name. Bytes reach the map from a folder, a cache file or the test itself, and
 * sharing looks them up there by address. `resetFiles` empties the bytes and the sharing record
 * but leaves the texts, which `fakeDocuments` resets for itself.
 */
import type * as Files from '../platform/files/files'
import type { LocalFile, NamedFile } from '../platform/files/localFile'
import type { SharedItem } from '../platform/files/sharing'
import { fakeDocuments } from './fakeStores'

/** The device's binary files by address: "documents/<folder>/<name>", "cache/<name>", and whatever a test adds. */
export const fakeFiles = new Map<string, Uint8Array<ArrayBuffer>>()

export const fakeSharing = {
  /** What another app has shared in. */
  incoming: [] as SharedItem[],
  /** What was handed to the share sheet, with the bytes that it held at that moment. */
  sent: [] as (NamedFile & { title: string; bytes?: Uint8Array })[],
}

export function resetFiles(): void {
  fakeFiles.clear()
  fakeSharing.incoming = []
  fakeSharing.sent = []
}

function bytesOf({ uri }: LocalFile) {
  const bytes = fakeFiles.get(uri)
  // An empty file passes, since an empty array is still truthy; only an address without an entry
  // throws. `fileSize` gives 0 for both.
  if (!bytes) throw new Error(`no file at ${uri}`)
  return bytes
}

/**
 * Builds a new array each time, so bytes already handed out, such as those recorded in
 * `fakeSharing.sent`, stay as they were when a file grows.
 */
function joined(before: Uint8Array, more: Uint8Array): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(before.length + more.length)
  whole.set(before)
  whole.set(more, before.length)
  return whole
}

/** The texts of a folder lie in `fakeDocuments`, as "<folder>/<name>". */
export const fakeFilesModule: typeof Files = {
  fileSize: async ({ uri }) => fakeFiles.get(uri)?.length ?? 0,
  fileBytes: async (file) => bytesOf(file),
  useFileAddress: ({ uri }) => uri,
  async formRequest(fields) {
    const body = new FormData()
    for (const [field, value] of Object.entries(fields))
      body.append(field, typeof value === 'string' ? value : `${value.name} as ${value.mime}`)
    return { body }
  },
  documentFolder: (folder) => ({
    read: (name) => fakeDocuments.read(`${folder}/${name}`),
    write: (name, text) => fakeDocuments.write(`${folder}/${name}`, text),
    writePieces: (name, pieces) => fakeDocuments.write(`${folder}/${name}`, [...pieces].join('')),
    // One name may have a text, bytes or both, so both places are cleared.
    async remove(name) {
      await fakeDocuments.remove(`${folder}/${name}`)
      fakeFiles.delete(`documents/${folder}/${name}`)
    },
    readBytes: async (name) => fakeFiles.get(`documents/${folder}/${name}`) ?? null,
    writeBytes: async (name, bytes) => void fakeFiles.set(`documents/${folder}/${name}`, bytes),
    // Drops what stood from `start` on: 4 bytes written at 3 into a file of 10 leave 7. A `start`
    // past the end adds no gap, and a file that does not exist rejects.
    async writeBytesFrom(name, start, bytes) {
      const uri = `documents/${folder}/${name}`
      fakeFiles.set(uri, joined(bytesOf({ uri }).subarray(0, start), bytes))
    },
    sizeOf: async (name) => fakeFiles.get(`documents/${folder}/${name}`)?.length ?? 0,
    // Lists texts only; a name that has nothing but bytes does not appear.
    names: async () =>
      [...fakeDocuments.kept.keys()]
        .filter((key) => key.startsWith(`${folder}/`))
        .map((key) => key.slice(folder.length + 1)),
    // The source keeps its entry, and both addresses then hold the same array.
    async keep(file, name) {
      fakeFiles.set(`documents/${folder}/${name}`, bytesOf(file))
      return `documents/${folder}/${name}`
    },
    // An address outside this folder is left alone.
    release: (uri) => void (uri.startsWith(`documents/${folder}/`) && fakeFiles.delete(uri)),
  }),
  openCacheFile(name) {
    const uri = `cache/${name}`
    // Starts the file empty, even over an earlier one of that name. `append` needs this entry and
    // throws after `discard`.
    fakeFiles.set(uri, new Uint8Array())
    return {
      append: (more) => void fakeFiles.set(uri, joined(bytesOf({ uri }), more)),
      finish: () => ({ uri }),
      discard: () => void fakeFiles.delete(uri),
    }
  },
}

export const fakeSharingModule = {
  sharedItems: () => fakeSharing.incoming,
  clearSharedItems() {
    fakeSharing.incoming = []
  },
  async shareFile(file: NamedFile, title: string) {
    fakeSharing.sent.push({ ...file, title, bytes: fakeFiles.get(file.uri) })
  },
}
