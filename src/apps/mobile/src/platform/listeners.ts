/** Those who want to hear of a change. `subscribe` has the shape that `useSyncExternalStore` takes. */
export function createListeners() {
  const listeners = new Set<() => void>()
  return {
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    /** One that subscribes while the others are told hears of the next change only. */
    tell(): void {
      for (const listener of [...listeners]) listener()
    },
    count: (): number => listeners.size,
  }
}
