/*
 * Gives the library one folder for its files and lets a test put another in its place. The folder
 * is opened on the first call and then shared, so a replacement serves later calls of
 * `knowledgeFiles`, not a caller that already holds the old one. Picked files are read apart from
 * that folder.
 */
import { documentFolder, fileBytes } from '../platform/files/files'
import type { Folder } from '../platform/files/localFile'
import type { PickedFile } from './records'

/** The files of the library, by name. A missing one reads as null. */
export type LibraryFiles = Omit<Folder, 'keep' | 'release'>

let files: LibraryFiles | null = null

export function knowledgeFiles(): LibraryFiles {
  files ??= documentFolder('knowledge')
  return files
}

export function setKnowledgeFiles(other: LibraryFiles): void {
  files = other
}

export function memoryFiles(kept = new Map<string, string | Uint8Array>()): LibraryFiles {
  const bytesOf = (name: string) => {
    const content = kept.get(name)
    // Text and bytes share one map but not their readers: a text has null bytes and size 0.
    return typeof content === 'object' ? content : null
  }
  return {
    async read(name) {
      const content = kept.get(name)
      return typeof content === 'string' ? content : null
    },
    readBytes: async (name) => bytesOf(name),
    sizeOf: async (name) => bytesOf(name)?.length ?? 0,
    names: async () => [...kept.keys()],
    async writeBytesFrom(name, start, bytes) {
      const whole = new Uint8Array(start + bytes.length)
      // Keeps the first `start` bytes and drops the old tail. Where the old file is shorter, zeros
      // fill the gap.
      whole.set(bytesOf(name)?.subarray(0, start) ?? [])
      whole.set(bytes, start)
      kept.set(name, whole)
    },
    write: async (name, text) => void kept.set(name, text),
    writePieces: async (name, pieces) => void kept.set(name, [...pieces].join('')),
    writeBytes: async (name, bytes) => void kept.set(name, bytes),
    remove: async (name) => void kept.delete(name),
  }
}

export const readPicked = ({ uri, file }: PickedFile): Promise<Uint8Array> =>
  fileBytes({ uri, ...(file && { blob: file }) })
