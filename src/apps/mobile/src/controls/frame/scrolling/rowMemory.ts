import { createContext, use, useEffect, useState } from 'react'
import { createStore, useStore } from 'zustand'

/**
 * What the rows of a list keep for as long as the list is open. A row that scrolls out of sight is taken down: what
 * is unfolded in it, or how its last request went, it finds here when it is back.
 */
export const RowMemory = createContext<Map<string, unknown> | null>(null)

/** Names the row, or the part of a row, that is being drawn; null for what stands around the rows. */
export const RowPlace = createContext<string | null>(null)

/** Gives what `make` made when this row first asked for that name. Outside a row it lasts as long as the component. */
export function useKept<T>(name: string, make: () => T): T {
  const memory = use(RowMemory)
  const place = use(RowPlace)
  const [kept] = useState((): T => {
    if (!memory || place === null) return make()
    const key = `${place}:${name}`
    if (!memory.has(key)) memory.set(key, make())
    return memory.get(key) as T
  })
  return kept
}

/** `useState` for a row. What is set after the row was taken down counts as well. */
export function useRowState<T>(name: string, first: T) {
  const cell = useKept(name, () => createStore<T>(() => first))
  return [useStore(cell), (next: T) => cell.setState(next, true)] as const
}

/** Whether this row is drawn for the first time since the list was opened. */
export function useFirstShowing(): boolean {
  const seen = useKept('seen', () => createStore(() => false))
  const [isFirst] = useState(() => !seen.getState())
  useEffect(() => seen.setState(true, true), [seen])
  return isFirst
}
