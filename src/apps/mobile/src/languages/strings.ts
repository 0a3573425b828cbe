import { companionStrings } from './strings/companion'
import { machineStrings } from './strings/machines'
import { peopleStrings } from './strings/people'
import { shellStrings } from './strings/shell'
import type { StringEntry } from './stringTable'

/** Every text of the interface, by key. */
export const STRINGS = { ...shellStrings, ...machineStrings, ...peopleStrings, ...companionStrings }

export type StringKey = keyof typeof STRINGS

/** What stands for each "{name}" of a text. */
export type Values = Readonly<Record<string, string | number>>

/** Puts the values into a text, and nothing for a missing one. Braces or "$" in a value mean nothing. */
export const fill = (text: string, values: Values): string =>
  text.replace(/\{(\w+)\}/g, (_mark, name: string) =>
    Object.hasOwn(values, name) ? String(values[name] ?? '') : '',
  )

/** The text of a key; English serves where there is no Russian one. */
export function t(key: StringKey, lang: string, values?: Values): string {
  if (!Object.hasOwn(STRINGS, key)) throw new Error(`The string table has no "${key}".`)
  const entry: StringEntry = STRINGS[key]
  const text = (lang === 'ru' && entry.ru) || entry.en
  return values ? fill(text, values) : text
}
