import { type FollowState, followJournal, type JournalEntry } from './follow'

export interface JournalMachine {
  kind: string
  url?: string
  token?: string
  /** Tells machines apart. */
  key: string
}

/** A view of the journal of whichever machine is current. */
export interface JournalBinding {
  machine(): JournalMachine | null | undefined
  /** Takes an entry into the view; false when it does not belong there. */
  fold(entry: JournalEntry): boolean
  /** Clears the view. */
  drop(): void
  onMachine(listener: () => void): () => void
}

export interface WatchOptions {
  follow?: typeof followJournal
  onForeign?(entry: JournalEntry): void
  onState?(state: FollowState): void
}

export const followable = (machine?: JournalMachine | null): machine is JournalMachine & { url: string } =>
  machine?.kind === 'local' && Boolean(machine.url)

/** Keeps one follower on the binding's machine until the returned function is called. */
export function watchJournalOf(
  binding: JournalBinding,
  { follow = followJournal, onForeign, onState }: WatchOptions = {},
): () => void {
  let current: { key: string; stop?(): void } | null = null

  function leave(): void {
    const left = current
    current = null
    left?.stop?.()
  }

  function start(): void {
    const machine = binding.machine()
    if (!followable(machine)) {
      leave()
      return
    }
    const { url, token = '' } = machine
    const key = `${machine.key}\n${token}`
    if (key === current?.key) return
    leave()
    // Compared by identity: the same machine may be current again when a stopped follower still reports.
    const mine: NonNullable<typeof current> = { key }
    current = mine
    mine.stop = follow(url, token, {
      onEntry: (entry) => current === mine && !binding.fold(entry) && onForeign?.(entry),
      onGap: (reason) => current === mine && reason === 'journal_replaced' && binding.drop(),
      onState: (state) => current === mine && onState?.(state),
    })
  }

  start()
  const unsubscribe = binding.onMachine(start)
  return () => {
    unsubscribe()
    leave()
  }
}

/** In milliseconds. */
export interface SettleOptions {
  /** The quiet after the last poke. */
  wait: number
  /** The longest that pokes can put a firing off. */
  maxWait: number
  /** The shortest time between two firings; it wins over `maxWait`. */
  minGap: number
  now?(): number
}

/** Fires once a burst of pokes has settled. */
export function settled(fire: () => void, { wait, maxWait, minGap, now = Date.now }: SettleOptions) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let burstAt: number | null = null
  let firedAt = -Infinity

  function cancel(): void {
    clearTimeout(timer)
    burstAt = null
  }

  function poke(): void {
    const at = now()
    burstAt ??= at
    const due = Math.max(Math.min(at + wait, burstAt + maxWait), firedAt + minGap, at)
    clearTimeout(timer)
    timer = setTimeout(() => {
      cancel()
      firedAt = now()
      fire()
    }, due - at)
  }

  return { poke, cancel }
}
