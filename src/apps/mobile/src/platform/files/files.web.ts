/*
 * Keeps a page's files as blobs in its database, under keys of folder and name. A local file is a
 * blob in hand, a `kept:` address into that database, or an address to fetch; `blobOf` turns each
 * into a blob, and sizes, bytes, forms and `keep` build on it. `keep` hands out the `kept:`
 * addresses that `release` later deletes by. Cache files stay in memory.
 */
import { fileAddress } from '@corvane/core/fileAddress'
import { useEffect, useState } from 'react'
import { eachInSlices } from '../slices'
import { pageDatabase } from '../storage/pageDatabase.web'
import type { CacheFile, Folder, FormFields, FormRequest, LocalFile } from './localFile'

/** The scheme of files that lie in the page's database. */
const KEPT = 'kept:'
const pageFiles = pageDatabase<Blob>('files')

export async function blobOf({ uri, blob }: LocalFile): Promise<Blob> {
  if (blob) return blob
  if (!uri.startsWith(KEPT)) return (await fetch(uri)).blob()
  const kept = await pageFiles.read(uri.slice(KEPT.length))
  if (!kept) throw new Error('the file is gone')
  return kept
}

/**
 * A file that cannot be opened counts as 0 bytes.
 */
export const fileSize = async (file: LocalFile): Promise<number> =>
  (await blobOf(file).catch(() => null))?.size ?? 0

export const fileBytes = async (file: LocalFile): Promise<Uint8Array<ArrayBuffer>> =>
  new Uint8Array(await (await blobOf(file)).arrayBuffer())

export function useFileAddress({ uri, blob }: LocalFile): string | null {
  const isHeld = !!blob || uri.startsWith(KEPT)
  const [made, setMade] = useState<string | null>(null)
  useEffect(() => {
    if (!isHeld) return
    // The file may change or the component go before the address is made; a late one is then not
    // shown.
    let isWanted = true
    const making = blobOf({ uri, blob }).then(fileAddress)
    making.then(
      (address) => isWanted && setMade(address),
      (failure) => console.warn('[files] could not open a file', failure),
    )
    return () => {
      isWanted = false
      // The next file must not appear for a moment under the address of the last.
      setMade(null)
      // Waits for the address, so that one which is made after the cleanup is revoked too and does
      // not hold its blob in memory.
      making.then(
        (address) => URL.revokeObjectURL(address),
        () => undefined,
      )
    }
  }, [uri, blob, isHeld])
  return isHeld ? made : uri
}

export async function formRequest(fields: FormFields): Promise<FormRequest> {
  const form = new FormData()
  for (const [field, value] of Object.entries(fields)) {
    if (typeof value === 'string') form.append(field, value)
    else form.append(field, new Blob([await blobOf(value)], { type: value.mime }), value.name)
  }
  return { body: form }
}

export function documentFolder(folderName: string): Folder {
  // The slash keeps a folder `a` from taking in the files of `ab`.
  const prefix = `${folderName}/`
  return {
    read: async (name) => (await pageFiles.read(prefix + name))?.text() ?? null,
    write: (name, text) => pageFiles.write(prefix + name, new Blob([text])),
    remove: (name) => pageFiles.remove(prefix + name),
    async writePieces(name, pieces) {
      const blobs: Blob[] = []
      await eachInSlices(pieces, (piece) => blobs.push(new Blob([piece])))
      // Written once all pieces are there, so a failure among them leaves the earlier file as it
      // was.
      await pageFiles.write(prefix + name, new Blob(blobs))
    },
    async readBytes(name) {
      const blob = await pageFiles.read(prefix + name)
      return blob && new Uint8Array(await blob.arrayBuffer())
    },
    writeBytes: (name, bytes) => pageFiles.write(prefix + name, new Blob([bytes])),
    async writeBytesFrom(name, start, bytes) {
      const before = await pageFiles.read(prefix + name)
      // The result ends with the new bytes: 3 bytes written at 4 into a file of 10 give a file of
      // 7.
      await pageFiles.write(prefix + name, new Blob([before?.slice(0, start) ?? '', bytes]))
    },
    sizeOf: async (name) => (await pageFiles.read(prefix + name))?.size ?? 0,
    names: async () =>
      (await pageFiles.keys()).filter((key) => key.startsWith(prefix)).map((key) => key.slice(prefix.length)),
    async keep(file, name) {
      // A picked file is only a reference to the disk, where it may change or go.
      const source = await blobOf(file)
      // The bytes alone carry no type, so it is handed on.
      await pageFiles.write(prefix + name, new Blob([await source.arrayBuffer()], { type: source.type }))
      return KEPT + prefix + name
    },
    release(uri) {
      // Addresses of other folders, and those that were never kept, are left alone.
      if (!uri.startsWith(KEPT + prefix)) return
      // Nobody waits for the deletion, so its failure is only logged.
      pageFiles
        .remove(uri.slice(KEPT.length))
        .catch((failure) => console.warn('[files] could not delete a file', failure))
    },
  }
}

export function openCacheFile(name: string): CacheFile {
  let pieces: Uint8Array<ArrayBuffer>[] = []
  return {
    append: (bytes) => void pieces.push(bytes),
    // The address is a mere label: `blobOf` takes the blob first and never fetches it.
    finish: (mime) => ({ uri: `memory:${name}`, blob: new Blob(pieces, { type: mime }) }),
    discard() {
      pieces = []
    },
  }
}
