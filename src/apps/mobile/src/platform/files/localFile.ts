import type { TextStore } from '../storage/store'

/** A file on the device. A browser may hold it in memory, and `blob` then comes before `uri`. */
export interface LocalFile {
  uri: string
  blob?: Blob
}

export interface NamedFile extends LocalFile {
  name: string
  mime: string
}

/** A form's fields in their order. */
export type FormFields = Record<string, string | NamedFile>

/** The options of a request that sends a form. */
export interface FormRequest {
  body: BodyInit
  headers?: Record<string, string>
}

/** A folder of the app's documents: texts by name, and copies of files. It is made when first used. */
export interface Folder extends TextStore {
  /** Writes a new, long text without ever holding it whole. A failure leaves nothing of it. */
  writePieces(name: string, pieces: Iterable<string>): Promise<void>
  readBytes(name: string): Promise<Uint8Array | null>
  writeBytes(name: string, bytes: Uint8Array<ArrayBuffer>): Promise<void>
  /** Writes into a file that is there, from byte `start` on. Whatever happens, the bytes before it stay. */
  writeBytesFrom(name: string, start: number, bytes: Uint8Array<ArrayBuffer>): Promise<void>
  /** In bytes; 0 for a missing file. */
  sizeOf(name: string): Promise<number>
  names(): Promise<string[]>
  /** Takes a file in, and gives its address there. A temporary file may be gone from its old place. */
  keep(file: LocalFile, name: string): Promise<string>
  /** Deletes the file if it lies in this folder, and never another. */
  release(uri: string): void
}

/** A temporary file, written piece by piece. */
export interface CacheFile {
  append(bytes: Uint8Array<ArrayBuffer>): void
  /** Ends the writing. */
  finish(mime: string): LocalFile
  /** Deletes it, finished or not. Never fails. */
  discard(): void
}

/** A file system takes 255 bytes, and the callers put an id in front. */
const LONGEST_NAME = 150

/** A name from outside, as one that every file system takes; a long one keeps its end, which tells the type. */
export const safeFileName = (name: string): string => name.replace(/[^\w.-]/g, '_').slice(-LONGEST_NAME)
