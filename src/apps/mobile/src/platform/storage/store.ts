/**
 * A store of texts by key. `read` gives null only for a key that holds nothing; a value that cannot be
 * read rejects, so that nobody mistakes it for an empty one and writes over it.
 */
export interface TextStore {
  read(key: string): Promise<string | null>
  write(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
}
