import type { WorkspaceProject } from '../machines/workspaces'

export type EntryType = 'file' | 'folder'

/** A store of projects whose files an editor reads and writes: a machine's workspaces, or the service's repositories. */
export interface ProjectSource {
  kind: 'workspace' | 'remote'
  listRepos(): Promise<unknown>
  createRepo(name: string, source?: unknown): Promise<unknown>
  importRepo(url: string, token?: string): Promise<unknown>
  setRepoSource?(id: string, source: unknown): Promise<unknown>
  openProject(id: string, depth?: number): Promise<WorkspaceProject>
  readFile(id: string, path: string): Promise<string>
  readBytes(id: string, path: string): Promise<Blob>
  saveFile(id: string, path: string, text: string): Promise<void>
  deleteFile(id: string, path: string): Promise<unknown>
  /** `text` is the content of the file, for a store that renames by writing it anew. */
  renameFile(id: string, from: string, to: string, text: string): Promise<unknown>
  /** Refused when the file exists. */
  createFile(id: string, path: string): Promise<unknown>
  createDir(id: string, path: string): Promise<unknown>
  deleteDir(id: string, path: string): Promise<unknown>
  renameEntry(id: string, from: string, to: string, type: EntryType): Promise<unknown>
}

/** The request that writes the text of a file. */
export const textUpload = (text: string, headers?: Record<string, string>) => ({
  raw: text,
  headers: { 'content-type': 'text/plain; charset=utf-8', ...headers },
})

export const NEW_FILE = textUpload('', { 'if-none-match': '*' })
