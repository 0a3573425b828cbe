import type { TextStore } from '../platform/storage/store'
import type { Skin } from './palettes'

export type Mode = 'light' | 'dark' | 'system'

export interface Choice {
  readonly mode: Mode
  readonly skin: Skin
}

const KEY = 'corvane.appearance'
const MODES: readonly unknown[] = ['light', 'dark', 'system'] satisfies Mode[]
const SKINS: readonly unknown[] = ['zen', 'vice', 'frost'] satisfies Skin[]

/** The stored choice laid over `current`: each member counts by itself, and unreadable ones change nothing. */
export function readChoice(text: string, current: Choice): Choice {
  let stored: Partial<Record<keyof Choice, unknown>> | null
  try {
    stored = JSON.parse(text)
  } catch {
    return current
  }
  return {
    mode: MODES.includes(stored?.mode) ? (stored?.mode as Mode) : current.mode,
    skin: SKINS.includes(stored?.skin) ? (stored?.skin as Skin) : current.skin,
  }
}

export interface Appearance {
  get(): Choice
  subscribe(listener: () => void): () => void
  /** Reads the remembered choice; one that the person makes before it arrives wins. */
  restore(): Promise<void>
  choose(change: Partial<Choice>): void
}

/** The person's choice of skin and mode, remembered on the device. */
export function createAppearance(initial: Choice, store: TextStore): Appearance {
  let choice = initial
  let chosen = false
  const listeners = new Set<() => void>()

  function set(next: Choice) {
    if (next.mode === choice.mode && next.skin === choice.skin) return
    choice = next
    for (const listener of listeners) listener()
  }

  return {
    get: () => choice,
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    async restore() {
      const text = await store.read(KEY).catch(() => null)
      if (text && !chosen) set(readChoice(text, choice))
    },
    choose(change) {
      chosen = true
      set({ ...choice, ...change })
      // A choice that cannot be kept still holds for this run.
      store.write(KEY, JSON.stringify({ mode: choice.mode, skin: choice.skin })).catch(() => undefined)
    },
  }
}
