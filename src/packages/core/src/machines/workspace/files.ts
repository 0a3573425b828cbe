/*
 * Reads, writes, renames, deletes, lists and searches the files and folders of a workspace by
 * turning each operation into one runner request. Most requests hand their answer to a reader that
 * fixes its shape, while bytes are fetched as a blob and given a displayable type from the path.
 * Text and binary content are saved through the same file door, but by different ways of building
 * the request.
 */
import { encoded, encodePath } from '../../http'
import { block, field, isTrue, maybe, text } from '../../read'
import { type EntryType, NEW_FILE, textUpload } from '../../repos/projectSource'
import type { RunnerRequests } from '../runnerPeers'
import { doorOf, fileDoor, treeNodes } from '../workspaces'
import { previewBlob } from './previewBlob'
import { sentRows } from './shapes'

export interface SearchOptions {
  regex?: boolean
  caseSensitive?: boolean
  max?: number
  /** Only in documents. */
  docs?: boolean
  dir?: string
}

/** The files and folders of a workspace. */
export function fileDoors({ request, call, tell }: RunnerRequests) {
  // Files and folders share this request and differ only in `type`; renameFile is the same call
  // with 'file' filled in.
  const renameEntry = (id: string, from: string, to: string, type: EntryType) =>
    call('POST', doorOf(id, '/rename'), { body: { from, to, type } })

  return {
    readTree: (id: string, path: string, depth = 1) =>
      call('GET', doorOf(id, encoded`/tree?path=${path}&depth=${depth}`), { read: field('tree', treeNodes) }),
    // The path decides the type only when the answer's own type says little: "a/pic.PNG" sent as
    // application/octet-stream comes back as image/png.
    readBytes: async (id: string, path: string) =>
      previewBlob(path, await (await request('GET', fileDoor(id, path))).blob()),
    saveFile: (id: string, path: string, content: string) =>
      tell('PUT', fileDoor(id, path), textUpload(content)),
    async saveBytes(id: string, path: string, bytes: Blob) {
      // A file that changed on disk since it was picked reads short, without failing.
      const raw = await bytes.arrayBuffer()
      const size = raw.byteLength
      // The check comes before the request, so a short read never replaces the stored file with
      // part of the new one.
      if (size !== bytes.size) throw new Error(`read ${size} of ${bytes.size} bytes, nothing was saved`)
      const headers = { 'content-type': bytes.type || 'application/octet-stream' }
      // `size` is the count of bytes really read, which by now equals the blob's own size.
      await tell('PUT', fileDoor(id, path), { query: { size }, raw, headers })
    },
    deleteFile: (id: string, path: string) => tell('DELETE', fileDoor(id, path)),
    renameFile: (id: string, from: string, to: string) => renameEntry(id, from, to, 'file'),
    createFile: (id: string, path: string) => tell('PUT', fileDoor(id, path), NEW_FILE),
    createDir: (id: string, path: string) => call('POST', doorOf(id, '/dirs'), { body: { path } }),
    deleteDir: (id: string, path: string) => tell('DELETE', doorOf(id, `/dirs/${encodePath(path)}`)),
    renameEntry,
    // With no options given, the default empty object leaves only `q` set. `caseSensitive` travels
    // under the name `case`.
    searchWorkspace: (id: string, q: string, { regex, caseSensitive, max, docs, dir }: SearchOptions = {}) =>
      call('GET', doorOf(id, '/search'), {
        query: { q, regex, case: caseSensitive, max, docs, dir },
        read: block({ hits: sentRows, truncated: isTrue, scope: maybe(text) }),
      }),
    listWorkspaceFiles: (id: string, q?: string, max?: number) =>
      call('GET', doorOf(id, '/files'), {
        query: { q, max },
        read: block({ files: sentRows, truncated: isTrue }),
      }),
  }
}
