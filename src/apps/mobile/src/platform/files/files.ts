import { Directory, File, FileMode, Paths } from 'expo-file-system'
import { moveAsync } from 'expo-file-system/legacy'
import { randomId } from '../random'
import {
  appendToCached,
  deleteQuietly,
  documents,
  replaceFile,
  replaceInPieces,
  writeBytes,
} from '../storage/documents'
import type { CacheFile, Folder, FormFields, FormRequest, LocalFile } from './localFile'
import { type FormPart, multipart } from './multipart'

/** In bytes; 0 for a file that cannot be looked at. */
export const fileSize = async ({ uri }: LocalFile): Promise<number> => new File(uri).size ?? 0

export const fileBytes = ({ uri }: LocalFile): Promise<Uint8Array<ArrayBuffer>> => new File(uri).bytes()

/** The address under which a player or a picture finds the file; null while it is not known yet. */
export const useFileAddress = ({ uri }: LocalFile): string | null => uri

export async function formRequest(fields: FormFields): Promise<FormRequest> {
  const parts: Record<string, FormPart> = {}
  for (const [field, value] of Object.entries(fields)) {
    if (typeof value === 'string') parts[field] = value
    else parts[field] = { ...value, bytes: await fileBytes(value) }
  }
  return multipart(parts, `form-${randomId()}`)
}

const isIn = (folder: Directory, uri: string) => uri.startsWith(folder.uri.replace(/\/?$/, '/'))

const nameIn = (uri: string) => decodeURIComponent(uri.slice(uri.lastIndexOf('/') + 1))

export function documentFolder(folderName: string): Folder {
  const place = () => new Directory(Paths.document, folderName)
  const made = () => {
    const folder = place()
    folder.create({ intermediates: true, idempotent: true })
    return folder
  }
  const keyOf = (name: string) => `${folderName}/${name}`
  return {
    read: (name) => documents.read(keyOf(name)),
    remove: (name) => documents.remove(keyOf(name)),
    async write(name, text) {
      made()
      await documents.write(keyOf(name), text)
    },
    writePieces: (name, pieces) => replaceInPieces(new File(made(), name), name, pieces),
    async readBytes(name) {
      const file = new File(place(), name)
      return file.exists ? file.bytes() : null
    },
    writeBytes(name, bytes) {
      const fresh = new File(made(), `${name}.new`)
      return replaceFile(new File(place(), name), fresh, () => writeBytes(fresh, bytes))
    },
    async writeBytesFrom(name, start, bytes) {
      const handle = new File(place(), name).open(FileMode.ReadWrite)
      try {
        handle.offset = start
        handle.writeBytes(bytes)
      } finally {
        handle.close()
      }
    },
    sizeOf: async (name) => {
      const file = new File(place(), name)
      return file.exists ? (file.size ?? 0) : 0
    },
    // `list` makes an object of each entry, which takes the phone longer than to read the folder.
    names: async () =>
      made()
        .listAsRecords()
        .flatMap(({ uri, isDirectory }) => (isDirectory ? [] : [nameIn(uri)])),
    async keep({ uri }, name) {
      const copy = new File(made(), name)
      // A temporary file is moved: a nearly full phone may have room for a recording, and none for a second one.
      if (isIn(Paths.cache, uri)) {
        await moveAsync({ from: uri, to: copy.uri })
        return copy.uri
      }
      await new File(uri).copy(copy).catch((failure) => {
        deleteQuietly(copy)
        throw failure
      })
      return copy.uri
    },
    release(uri) {
      if (isIn(place(), uri)) deleteQuietly(new File(uri))
    },
  }
}

/** Takes the place of an earlier one of this name. */
export function openCacheFile(name: string): CacheFile {
  const file = new File(Paths.cache, name)
  file.create({ overwrite: true })
  return {
    append: (bytes) => appendToCached(file, bytes),
    finish: () => ({ uri: file.uri }),
    discard: () => deleteQuietly(file),
  }
}
