/** The functions to call at a change. `subscribe` has the shape that `useSyncExternalStore` takes. */
export function createListeners() {
  const listeners = new Set<() => void>()
  return {
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    /** A listener that subscribes during this call is told of the next change only. */
    tell(): void {
      for (const listener of [...listeners]) listener()
    },
    count: (): number => listeners.size,
  }
}
