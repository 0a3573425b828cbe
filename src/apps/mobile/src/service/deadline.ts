/** For a request at whose end a person waits, or other requests: Android itself would wait for ever. */
export const PERSON_WAITS_MS = 30_000

/** For a list that the query cache asks for a second time before the person is told. */
export const LIST_WAITS_MS = PERSON_WAITS_MS / 2

/**
 * Runs an operation and gives its outcome, or rejects with "connection_timeout" once the limit has passed.
 * The operation is told through its signal; one that does not listen runs on, and its result is dropped.
 */
export function withDeadline<T>(
  operation: (signal: AbortSignal) => Promise<T> | T,
  limitMs = 8000,
): Promise<T> {
  const abort = new AbortController()
  return new Promise<T>((resolve, reject) => {
    const timer = setTimeout(() => {
      abort.abort()
      reject(new Error('connection_timeout'))
    }, limitMs)
    Promise.resolve()
      .then(() => operation(abort.signal))
      .then(resolve, reject)
      .finally(() => clearTimeout(timer))
  })
}
