import type { StoredRecord } from './storedRecord'

export interface ShownRecord<T> {
  /** Reads the device, and shows what it holds with the changes that are not kept yet. */
  load(): Promise<void>
  /**
   * Shows the change at once, and settles once it is kept or could not be. One that could not still shows, and is
   * tried again with the next change. It is made anew on what is stored, which another tab may have changed: it
   * must do its work on any value, and alter none.
   */
  change(change: (old: T) => T): Promise<void>
}

type Stored<T> = Pick<StoredRecord<T>, 'get' | 'load' | 'update'>

/** A stored record for a screen that does not wait for the device. */
export function shownRecord<T>(record: Stored<T>, show: (value: T) => void): ShownRecord<T> {
  type Change = (old: T) => T
  const apply = (value: T, change: Change) => change(value)
  let shown = record.get()
  /** Not kept yet, oldest first: those that the write under way has taken, and those that came since. */
  let taken: Change[] = []
  let waiting: Change[] = []

  function refresh(): void {
    shown = [...taken, ...waiting].reduce(apply, record.get())
    show(shown)
  }

  function takeAll(old: T): T {
    if (waiting.length === 0) return old
    taken = waiting
    waiting = []
    return taken.reduce(apply, old)
  }

  return {
    async load() {
      await record.load()
      refresh()
    },
    async change(change) {
      waiting.push(change)
      shown = change(shown)
      show(shown)
      try {
        await record.update(takeAll)
        taken = []
      } catch (failure) {
        waiting = [...taken, ...waiting]
        taken = []
        throw failure
      }
      refresh()
    },
  }
}
