/*
 * Reads and writes projects in the service's repository store over one peer per source. Saving is
 * optimistic: `readFile` and `saveFile` keep the entity tag of the version they saw in `tags`, and
 * the next save sends it as `if-match`, so the service can refuse with 412 when the file has moved
 * on. `createRemoteRepo` stands apart, with a peer of its own and its own words for a refusal.
 * Callers tell the special refusals by `reason`, through the two predicates.
 */
import type { Transport } from '../bridge'
import { encoded, encodePath } from '../http'
import { fieldsOf } from '../json'
import { workspaceProject } from '../machines/workspaces'
import { type Answer, peer } from '../peer'
import { filled } from '../read'
import { Refusal } from '../refusal'
import { NEW_FILE, type ProjectSource, textUpload } from './projectSource'

/** A newer version of the file was saved elsewhere. */
export const SAVE_CONFLICT = 'changed_elsewhere'
export const FORGE_DOOR_CLOSED = 'forge-door-closed'

/**
 * Accepts whatever was caught, null included, and looks at `reason` rather than at the class or
 * the message.
 */
export const isSaveConflict = (failure: unknown): boolean => fieldsOf(failure).reason === SAVE_CONFLICT
export const isForgeDoorClosed = (failure: unknown): boolean => fieldsOf(failure).reason === FORGE_DOOR_CLOSED

const unreachable = () => new Error('repo-service unreachable — check the API base in Settings')
const statusWords = ({ status, statusText }: Answer) => `repo-service ${status} ${statusText}`

/**
 * The answer's own code wins, then its message; the hint about the token appears only when a 401
 * or 403 brings neither.
 */
function refused(answer: Answer): Refusal {
  const isToken = answer.status === 401 || answer.status === 403
  const silent = isToken ? 'not authorised — check the API token' : statusWords(answer)
  return new Refusal(answer.code || answer.message || silent, answer)
}

/**
 * An empty or missing reason adds no property, since `Object.assign` skips it.
 */
const withReason = (message: string, answer: Answer, reason?: string) =>
  Object.assign(new Refusal(message, answer), reason && { reason })

const repo = (id: string, door: string) => encoded`/api/repos/${id}` + door
const file = (id: string, path: string) => repo(id, `/files/${encodePath(path)}`)

/** The projects in the service's repository store. A save never overwrites a version newer than the one read here. */
export function remoteSource(base: string, token = '', transport?: Transport) {
  const store = peer({ base, token, transport, credentials: 'include', unreachable, refused })
  /** The entity tag of the version last read or written, by file. */
  const tags = new Map<string, string>()

  // An answer without a tag clears the old one; otherwise the next save would name a version that
  // is no longer the last one seen.
  function keepTag(address: string, response: Response): void {
    const tag = response.headers.get('etag')
    if (tag) tags.set(address, tag)
    else tags.delete(address)
  }

  // Words a refused read by its status alone: a 404 with the code `gone` reads `repo-service 404
  // Not Found` here, but `gone` from the other calls.
  const read = (id: string, path: string) =>
    store.send('GET', file(id, path), { refused: (answer) => new Refusal(statusWords(answer), answer) })

  // Read with tag 1, a file is saved with `if-match: 1`; when that answer brings tag 2, the next
  // save sends 2. A refused save throws before `keepTag`, so the old tag stays and a repeated save
  // still names the old version until the file is read again.
  async function saveFile(id: string, path: string, text: string): Promise<void> {
    const address = file(id, path)
    const tag = tags.get(address)
    const isNewer = `${path} is newer on another device: reopen it to see that version, your text is still here`
    const response = await store.send('PUT', address, {
      ...textUpload(text, tag ? { 'if-match': tag } : {}),
      refused: (answer) =>
        answer.status === 412 ? withReason(isNewer, answer, SAVE_CONFLICT) : refused(answer),
    })
    keepTag(address, response)
  }

  // Forgets the tag, so that a new file saved later under this path does not name the deleted
  // version.
  function deleteFile(id: string, path: string) {
    tags.delete(file(id, path))
    return store.json('DELETE', file(id, path))
  }

  return {
    kind: 'remote',
    listRepos: () => store.json('GET', '/api/repos'),
    createRepo: (name, source?) =>
      store.json('POST', '/api/repos', { body: { name, source: source ?? undefined } }),
    setRepoSource: (id, source) => store.json('PUT', repo(id, '/source'), { body: source }),
    importRepo: (url, token?) =>
      store.json('POST', '/api/repos/import', { body: { url, token: filled(token) } }),
    openProject: (id) => store.json('GET', repo(id, '/project'), { read: workspaceProject }),
    async readFile(id, path) {
      const response = await read(id, path)
      const text = await response.text()
      // Only now: a version whose text never arrived must not count as seen.
      keepTag(file(id, path), response)
      return text
    },
    // Records no tag, so reading bytes does not change which version the next save names.
    readBytes: async (id, path) => (await read(id, path)).blob(),
    saveFile,
    deleteFile,
    /** Writes first: when the delete fails, the file exists under both names. */
    async renameFile(id, from, to, text) {
      await saveFile(id, to, text)
      // With equal names the delete would remove the file just written.
      if (from !== to) await deleteFile(id, from)
    },
    createFile: (id, path) => store.json('PUT', file(id, path), NEW_FILE),
    createDir: (id, path) => store.json('POST', repo(id, '/dirs'), { body: { path } }),
    deleteDir: (id, path) => store.json('DELETE', repo(id, `/dirs/${encodePath(path)}`)),
    renameEntry: (id, from, to, type) =>
      store.json('POST', repo(id, '/rename'), { body: { from, to, type } }),
  } satisfies ProjectSource
}

/** Asks the service to create a repository at the code host. */
export function createRemoteRepo(base: string, token: string, request: object, transport?: Transport) {
  // Sends no `credentials` setting, unlike `remoteSource`. The message prefers the service's hint,
  // then what the answer said, then the status.
  return peer({ base, token, transport, unreachable }).json('POST', '/api/repos/create-remote', {
    body: request,
    refused: (answer) =>
      withReason(
        filled(answer.body.hint) || answer.said || statusWords(answer),
        answer,
        filled(answer.body.reason),
      ),
  })
}
