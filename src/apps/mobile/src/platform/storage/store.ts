/**
 * A store of texts by key. `read` gives null only for a key that holds nothing; a value that cannot be
 * read rejects, so that nobody mistakes it for an empty one and writes over it.
 */
export interface TextStore {
  read(key: string): Promise<string | null>
  write(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
  /**
   * Writes a long text in pieces, between frames. It takes the old one's place only once all are there. A store
   * with this is written by nothing but the running app; in a browser, another tab may write at any time.
   */
  writePieces?(key: string, pieces: Iterable<string>): Promise<void>
  /** Runs work that reads and then writes a key, while no other tab does the same. */
  alone?<T>(key: string, work: () => Promise<T>): Promise<T>
}
