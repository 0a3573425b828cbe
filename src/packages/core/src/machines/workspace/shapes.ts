import { asSent, field, or, rows, text } from '../../read'

/** A list whose entries are handed on as the runner sent them. */
export const sentRows = rows(asSent)

/** The options that read one such list out of an answer. */
export const listNamed = (name: string) => ({ read: field(name, sentRows) })

export const textOrEmpty = or(text, '')

/** For a field of a body that is sent only when it says something: not false, 0, or without entries. */
export function given<T>(value: T | null | undefined): T | undefined {
  if (!value) return undefined
  return typeof value === 'object' && Object.keys(value).length === 0 ? undefined : value
}
