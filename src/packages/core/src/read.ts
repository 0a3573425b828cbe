import { type Fields, fieldsOf, isFields, parseJson } from './json'

/**
 * Outside JSON is read once, where it comes in, and the reader gives the type:
 *
 *     const node = record({ id: filled, name: maybe(text), online: or(flag, false), roles: rows(text) })
 *     type NodeRecord = Read<typeof node>
 *
 * A reader is a plain function that gives undefined for a value that does not fit, and never throws. Bad rows drop
 * out, bad fields fall back (`maybe`, `or`), and a record without a field that it needs does not fit.
 */
export type Reader<T> = (value: unknown) => T | undefined

/** A reader that has a result for any value. */
export type SureReader<T> = (value: unknown) => T

/** A reader whose value may be missing. */
export type MaybeReader<T> = Reader<T> & { optional: true }

/** The type that a reader gives. */
export type Read<R extends Reader<unknown>> = Exclude<ReturnType<R>, undefined>

export const text: Reader<string> = (value) => (typeof value === 'string' ? value : undefined)

/** A text that is not empty. */
export const filled: Reader<string> = (value) => text(value) || undefined

/** A text that is not blank, without the blanks around it. */
export const trimmed: Reader<string> = (value) => text(value)?.trim() || undefined

/** A finite number. */
export const number: Reader<number> = (value) =>
  typeof value === 'number' && Number.isFinite(value) ? value : undefined

export const flag: Reader<boolean> = (value) => (typeof value === 'boolean' ? value : undefined)

/** True only for exactly true, and false for anything else. */
export const isTrue: SureReader<boolean> = (value) => value === true

/** Any object, with its fields unread. */
export const fields: Reader<Fields> = (value) => (isFields(value) ? value : undefined)

/** The one unchecked cast, for what is handed on unchanged and never drawn. Also a reader: `read: asSent<Plan>`. */
export const asSent = <T = unknown>(value: unknown): T => value as T

/** Exactly one of these values. */
export function oneOf<const T extends string | number | boolean | null>(...known: readonly T[]): Reader<T> {
  return (value) => known.find((one) => one === value)
}

/** Any text, for a set of words that a newer peer may add to; the type names the known ones. */
export const word = <Known extends string>(value: unknown): Known | (string & {}) | undefined => text(value)

/** What does not fit is missing: a record leaves the key out, and a request gives undefined. */
export function maybe<T>(read: Reader<T>): MaybeReader<T> {
  return Object.assign((value: unknown) => read(value), { optional: true as const })
}

/** What does not fit reads as the fallback, which may be null. */
export function or<T>(read: Reader<T>, fallback: NoInfer<T>): SureReader<T>
export function or<T>(read: Reader<T>, fallback: null): SureReader<T | null>
export function or<T>(read: Reader<T>, fallback: T | null): SureReader<T | null> {
  return (value) => {
    const result = read(value)
    return result === undefined ? fallback : result
  }
}

/** The result of the first reader that the value fits. */
export function either<R extends Reader<unknown>[]>(...readers: R): Reader<Read<R[number]>> {
  return (value) => {
    for (const read of readers) {
      const result = read(value)
      if (result !== undefined) return result as Read<R[number]>
    }
    return undefined
  }
}

/** Turns what was read into something else; by giving undefined, `change` says that it does not fit after all. */
export function mapped<T, U>(read: Reader<T>, change: (value: T) => U | undefined): Reader<U> {
  return (value) => {
    const result = read(value)
    return result === undefined ? undefined : change(result)
  }
}

/** Only what passes the check fits. */
export function where<T>(read: Reader<T>, check: (value: T) => boolean): Reader<T> {
  return mapped(read, (value) => (check(value) ? value : undefined))
}

/** A list without the entries that do not fit. Anything but a list does not fit. */
export function list<T>(read: Reader<T>): Reader<T[]> {
  return (value) =>
    Array.isArray(value) ? value.map((entry) => read(entry)).filter((row) => row !== undefined) : undefined
}

/** Like `list`, and anything but a list reads as an empty one. */
export function rows<T>(read: Reader<T>): SureReader<T[]> {
  const readList = list(read)
  return (value) => readList(value) ?? []
}

/** Copied by a compiled spread, a key "__proto__" would give the copy fields that nobody has read. */
const entriesOf = (sent: Fields) => Object.entries(sent).filter(([name]) => name !== '__proto__')

/** An object of like values under any names, without those that do not fit. Look outside words up by own keys. */
export function dictionary<T>(read: Reader<T>): Reader<Record<string, T>> {
  return mapped(fields, (sent) =>
    Object.fromEntries(
      entriesOf(sent).flatMap(([name, value]) => {
        const entry = read(value)
        return entry === undefined ? [] : [[name, entry]]
      }),
    ),
  )
}

/** One field of an object, such as the list in `{ "sessions": […] }`. What is no object has no fields. */
export function field<R extends Reader<unknown>>(name: string, read: R): R {
  // The reader's properties are copied, so that a `maybe` reader stays optional.
  return Object.assign((value: unknown) => read(fieldsOf(value)[name]), read)
}

export type Shape = Record<string, Reader<unknown>>

type Flat<T> = { [K in keyof T]: T[K] } & {}

export type RecordOf<S extends Shape> = Flat<
  { -readonly [K in keyof S as S[K] extends { optional: true } ? never : K]: Read<S[K]> } & {
    -readonly [K in keyof S as S[K] extends { optional: true } ? K : never]?: Read<S[K]>
  }
>

export interface RecordOptions {
  /** Fields that the shape does not name stay in the record as they were sent, without a type. */
  keepRest?: boolean
}

/** An object with these fields. It does not fit when a field without `maybe` or a fallback does not. */
export function record<S extends Shape>(shape: S, { keepRest }: RecordOptions = {}): Reader<RecordOf<S>> {
  const names = Object.keys(shape)
  return (value) => {
    if (!isFields(value)) return undefined
    const result: Record<string, unknown> = {}
    // Plain loops: a peer may send thousands of records, and the phone's engine has no JIT.
    if (keepRest) for (const name of Object.keys(value)) if (name !== '__proto__') result[name] = value[name]
    for (const name of names) {
      const read = shape[name]!
      const entry = read(value[name])
      if (entry !== undefined) result[name] = entry
      else if (!('optional' in read)) return undefined
      else if (name in result) delete result[name]
    }
    return result as RecordOf<S>
  }
}

/** A record whose fields may all be missing or fall back, so that anything but an object reads as an empty one. */
export function block<
  S extends Record<string, SureReader<NonNullable<unknown> | null> | MaybeReader<unknown>>,
>(shape: S, options?: RecordOptions): SureReader<RecordOf<S>> {
  const read = record(shape, options)
  return (value) => read(fieldsOf(value)) as RecordOf<S>
}

type Tagged<Tag extends string, Kinds extends Record<string, Reader<object>>> = {
  [Kind in keyof Kinds]: Flat<Record<Tag, Kind> & Read<Kinds[Kind]>>
}[keyof Kinds]

/** A union told apart by one field, which the result keeps: `tagged('type', { you: record({ userId: text }) })`. */
export function tagged<Tag extends string, Kinds extends Record<string, Reader<object>>>(
  tag: Tag,
  kinds: Kinds,
): Reader<Tagged<Tag, Kinds>> {
  const readers = new Map<unknown, Reader<object>>(Object.entries(kinds))
  return (value) => {
    const kind = fieldsOf(value)[tag]
    const result = readers.get(kind)?.(value)
    return result && ({ [tag]: kind, ...result } as Tagged<Tag, Kinds>)
  }
}

/** Reads a JSON text, such as a frame or a stored value; null when it is not JSON or does not fit. */
export function readJson<T>(json: string, read: Reader<T>): T | null {
  const value = parseJson(json)
  return value === undefined ? null : (read(value) ?? null)
}
