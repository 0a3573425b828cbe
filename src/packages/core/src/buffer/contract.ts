/*
 * Defines the records of the buffer as types and, beside them, as forms that pair a runtime reader
 * with a JSON Schema. Small forms for strings, choices and times are combined by `listOf` and
 * `recordOf`, which build both halves from the same parts. A reader signals a misfit with
 * undefined, and that travels up through lists and records until the outermost read gives
 * undefined too. The phone client reads answers through `bufferContract`, and the schema document
 * is derived from the same object.
 */
import { type Fields, isFields } from '../json'
import { number, oneOf, type Reader, text } from '../read'

/**
 * The union type, the reader and the schema's enum all derive from this list, so a new kind is
 * added here.
 */
const BUFFER_KINDS = ['text', 'link', 'event'] as const
export const BUFFER_SOURCES = ['web', 'desktop', 'mobile', 'agent'] as const

export type BufferKind = (typeof BUFFER_KINDS)[number]
export type BufferSource = (typeof BUFFER_SOURCES)[number]

export interface BufferItem {
  id: string
  kind: BufferKind
  text: string
  source: BufferSource
  device: string | null
  /**
   * In milliseconds, since `bufferAge` divides differences by 1000.
   */
  at: number
}

/** What was sent, and the log of what the sides did with it. */
export interface BufferView {
  items: BufferItem[]
  events: BufferItem[]
}

export interface BufferWrite {
  text: string
  /**
   * A hint at most: `cleanBufferInput` honours "event" and otherwise decides between link and text
   * by the words.
   */
  kind?: BufferKind
  source: BufferSource
  device?: string | null
}

export interface BufferWritten {
  item: BufferItem
}

export interface BufferBellEvent {
  kind: 'buffer'
  id: string
  source: BufferSource
}

/**
 * A reader and the JSON Schema of what it takes, made together so that they always agree. Unlike the readers of
 * other clients these forgive nothing: one bad field, and the whole record does not fit.
 */
interface Form<T> {
  read: Reader<T>
  schema: Fields
}

const string: Form<string> = { read: text, schema: { type: 'string' } }

const among = <T extends string>(known: readonly T[]): Form<T> => ({
  read: oneOf(...known),
  schema: { type: 'string', enum: known },
})

/**
 * Null is a valid value here, so callers must test a result against undefined and not for
 * truthiness.
 */
const device: Form<string | null> = {
  read: (value) => (value === null ? null : text(value)),
  schema: { type: ['string', 'null'] },
}

/**
 * An empty list fits. With one misfit among three entries the result is undefined, not a list of
 * two.
 */
const listOf = <T>({ read, schema }: Form<T>): Form<T[]> => ({
  read(value) {
    const entries = Array.isArray(value) ? value.map((entry) => read(entry)) : undefined
    return entries?.every((entry) => entry !== undefined) ? entries : undefined
  },
  schema: { type: 'array', items: schema },
})

/**
 * Fields named in `optional` may be absent but must fit when present. Fields outside the shape are
 * dropped, not refused: `{ text: 'a', source: 'web', more: 1 }` reads without `more`.
 */
function recordOf<T>(shape: { [Name in keyof T]-?: Form<T[Name]> }, optional: string[] = []): Form<T> {
  const forms = Object.entries<Form<unknown>>(shape)
  return {
    read(value) {
      if (!isFields(value)) return undefined
      // An absent optional field is skipped before reading, as its undefined would otherwise count
      // as a misfit. An absent required field stays in and fails the record.
      const entries = forms
        .filter(([name]) => value[name] !== undefined || !optional.includes(name))
        .map(([name, form]) => [name, form.read(value[name])])
      return entries.every(([, entry]) => entry !== undefined) ? Object.fromEntries(entries) : undefined
    },
    schema: {
      type: 'object',
      properties: Object.fromEntries(forms.map(([name, form]) => [name, form.schema])),
      required: Object.keys(shape).filter((name) => !optional.includes(name)),
    },
  }
}

const kind = among(BUFFER_KINDS)
const source = among(BUFFER_SOURCES)
const at = { read: number, schema: { type: 'number' } }
const item = recordOf<BufferItem>({ id: string, kind, text: string, source, device, at })

export const bufferContract = {
  BufferItem: item,
  BufferView: recordOf<BufferView>({ items: listOf(item), events: listOf(item) }),
  BufferWrite: recordOf<BufferWrite>({ text: string, kind, source, device }, ['kind', 'device']),
  BufferWritten: recordOf<BufferWritten>({ item }),
  BufferBellEvent: recordOf<BufferBellEvent>({
    kind: { read: oneOf('buffer'), schema: { type: 'string', const: 'buffer' } },
    id: string,
    source,
  }),
}

/** The contract as one document, to be published on the product's web host. */
export const bufferJsonSchema = (webHost = 'corvane.example') => ({
  $schema: 'https://json-schema.org/draft/2020-12/schema',
  $id: `https://${webHost}/schemas/features/buffer.schema.json`,
  $defs: Object.fromEntries(Object.entries(bufferContract).map(([name, form]) => [name, form.schema])),
})
