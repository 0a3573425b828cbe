import { type Fields, isFields } from '../json'

const KEY = /^[\w.:/@-]{1,96}$/
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for
const CONTROL = /[\u0000-\u001f\u007f]/

export const PLUGIN_ID_RE = /^[a-z0-9][a-z0-9-]*(\.[a-z0-9][a-z0-9-]*)+$/

/** The id of a tool, a group or a tile. */
export const keyOf = (value: unknown): string | undefined =>
  typeof value === 'string' && KEY.test(value) ? value : undefined

export const got = (value: unknown): string => `(got ${JSON.stringify(value)})`

/** A value inside a sentence. `String` throws for a JSON object that has a key "toString". */
export function plain(value: unknown): string {
  try {
    return String(value)
  } catch {
    return JSON.stringify(value)
  }
}

/** The rules that many fields share. Each gives the field's value, and notes what is wrong with it under its path. */
export class Checker {
  constructor(readonly problems: string[] = []) {}

  note(path: string, finding: string): undefined {
    this.problems.push(`${path}: ${finding}`)
  }

  optionalText(path: string, value: unknown, max: number): string | undefined {
    if (value == null) return undefined
    if (typeof value !== 'string') return this.note(path, 'must be a string')
    const text = value.trim()
    if (text.length > max) this.note(path, `longer than ${max} characters`)
    if (CONTROL.test(text)) this.note(path, 'has control characters')
    return text || undefined
  }

  requiredText(path: string, value: unknown, max: number): string | undefined {
    if (value == null || value === '') return this.note(path, 'required')
    if (typeof value === 'string' && !value.trim()) return this.note(path, 'must not be empty')
    return this.optionalText(path, value, max)
  }

  choice<Word extends string>(path: string, value: unknown, words: readonly Word[]): Word | undefined {
    return (
      words.find((word) => word === value) ??
      this.note(path, `must be one of ${words.join(', ')} ${got(value)}`)
    )
  }

  optionalChoice<Word extends string>(
    path: string,
    value: unknown,
    words: readonly Word[],
  ): Word | undefined {
    return value === undefined ? undefined : this.choice(path, value, words)
  }

  pluginId(path: string, value: unknown): string | undefined {
    return typeof value === 'string' && PLUGIN_ID_RE.test(value)
      ? value
      : this.note(path, `a plugin id has a namespace, like acme.notes ${got(value)}`)
  }

  flag(path: string, value: unknown): boolean | undefined {
    return value === undefined || typeof value === 'boolean'
      ? value
      : this.note(path, 'must be true or false')
  }

  /** A list that may be left out. Anything else reads as an empty one. */
  list(path: string, value: unknown, finding = 'must be a list'): unknown[] {
    if (Array.isArray(value)) return value
    if (value !== undefined) this.note(path, finding)
    return []
  }

  eachObject(path: string, entries: unknown[], read: (entry: Fields, path: string) => void): void {
    for (const [index, entry] of entries.entries()) {
      if (isFields(entry)) read(entry, `${path}[${index}]`)
      else this.note(`${path}[${index}]`, 'must be an object')
    }
  }
}
