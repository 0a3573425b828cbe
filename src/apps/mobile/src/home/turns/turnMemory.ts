import { createContext, use, useEffect, useState } from 'react'

/**
 * What has happened to the turns of the open chat: which are unfolded, saved or have come in. A row that scrolls
 * out of sight is taken down, and finds it here when it is back.
 */
export const TurnMemory = createContext<Set<string> | null>(null)

/** Names the turn or the element that is being drawn. */
export const TurnPlace = createContext('')

/** A flag of this place, off at first, that lasts as long as the chat is open. */
export function useRemembered(name: string): [boolean, (on: boolean) => void] {
  const memory = use(TurnMemory)
  const key = `${use(TurnPlace)}:${name}`
  const [on, setOn] = useState(() => memory?.has(key) ?? false)
  const set = (next: boolean) => {
    if (next) memory?.add(key)
    else memory?.delete(key)
    setOn(next)
  }
  return [on, set]
}

/** Whether this place is drawn for the first time since the chat was opened. */
export function useFirstShowing(): boolean {
  const memory = use(TurnMemory)
  const place = use(TurnPlace)
  const [isFirst] = useState(() => !memory?.has(place))
  useEffect(() => void memory?.add(place), [memory, place])
  return isFirst
}
