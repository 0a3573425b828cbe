/**
 * Lets a caller stop waiting for a promise when a signal aborts; the work itself runs on, and its
 * late result is ignored.
 */
export const abortError = (): Error => new DOMException('The operation was aborted.', 'AbortError')

/** Gives up at the abort, without waiting for the work. */
export function orAborted<T>(
  work: Promise<T>,
  signal: AbortSignal | null | undefined,
  failure: () => Error = abortError,
): Promise<T> {
  if (!signal) return work
  return new Promise((resolve, reject) => {
    const abort = () => reject(failure())
    // A signal that has already aborted sends no further event, so the listener alone would miss
    // it.
    if (signal.aborted) abort()
    signal.addEventListener('abort', abort)
    // Without the removal, a long-lived signal would gather a listener from each call.
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', abort))
  })
}
