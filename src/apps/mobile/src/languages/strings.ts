import { companionStrings } from './strings/companion'
import { machineStrings } from './strings/machines'
import { peopleStrings } from './strings/people'
import { shellStrings } from './strings/shell'
import type { StringEntry } from './stringTable'

/** Every text of the interface, by key. */
export const STRINGS = { ...shellStrings, ...machineStrings, ...peopleStrings, ...companionStrings }

export type StringKey = keyof typeof STRINGS

/** The text of a key; English serves where there is no Russian one. */
export function t(key: StringKey, lang: string): string {
  if (!Object.hasOwn(STRINGS, key)) throw new Error(`The string table has no "${key}".`)
  const entry: StringEntry = STRINGS[key]
  return (lang === 'ru' && entry.ru) || entry.en
}
