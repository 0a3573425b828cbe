/*
 * Checks the readers against values that do not fit: wrong types, missing fields, bad rows and
 * unknown kinds. Most cases sit in one table that calls the reader directly; the tests after it go
 * through `readJson`, because they depend on the JSON text itself.
 */
import {
  block,
  dictionary,
  field,
  filled,
  flag,
  list,
  maybe,
  number,
  oneOf,
  or,
  type Reader,
  readJson,
  record,
  rows,
  tagged,
  text,
} from './read'

const node = record({ id: filled, name: maybe(text), online: or(flag, false) })
/**
 * The same shape as `node`, so a difference in result comes from `keepRest` alone.
 */
const openNode = record({ id: filled, name: maybe(text) }, { keepRest: true })
const frame = tagged('type', { you: record({ id: text }), bye: record({}) })

test.each<[string, Reader<unknown>, unknown, unknown]>([
  [
    'bad fields go missing or fall back',
    node,
    { id: 'a', name: 7, online: 1, more: 1 },
    { id: 'a', online: false },
  ],
  ['a record needs its needed fields', node, { id: '', name: 'x' }, undefined],
  ['a list is no record', record({}), [], undefined],
  ['the rest is kept, but no bad field', openNode, { id: 'a', name: 7, more: 1 }, { id: 'a', more: 1 }],
  ['a missing block is an empty one', block({ size: or(number, null) }), 'x', { size: null }],
  ['bad rows drop out, and falsy ones stay', rows(number), [0, null, '1', Number.NaN, 2], [0, 2]],
  ['rows of something else are none', rows(number), { length: 1 }, []],
  ['a list must be one', list(number), null, undefined],
  ['a falsy value is no reason to fall back', or(oneOf(0, null), 0), null, null],
  ['bad entries drop out of a dictionary', dictionary(number), { a: 1, b: 'x' }, { a: 1 }],
  ['what is no object has no fields', field('length', maybe(number)), 'text', undefined],
  ['a kind keeps its tag', frame, { type: 'you', id: 'u', more: 1 }, { type: 'you', id: 'u' }],
  ['a kind needs its fields', frame, { type: 'you' }, undefined],
  ['a member of every object is no kind', frame, { type: 'constructor' }, undefined],
])('%s', (_, read, sent, expected) => {
  // The strict comparison tells a missing key from one set to undefined, which proves that a bad
  // optional field is left out.
  expect(read(sent)).toStrictEqual(expected)
})

test('a key named "__proto__" gives no record fields that were not read', () => {
  // Kept as JSON text: in an object literal, this key would set the prototype instead of making a
  // field.
  const sent = '{"id":"a","__proto__":{"name":"planted"}}'
  expect(readJson(sent, openNode)?.name).toBeUndefined()
  expect(readJson(sent, dictionary(record({ name: text })))?.name).toBeUndefined()
})

test('a text that is not JSON is null, also for a reader that has a fallback', () => {
  // `rows` alone would turn anything into an empty list; null shows that the reader was not asked.
  expect(readJson('{', rows(text))).toBeNull()
})
