/*
 * Guards the table of interface texts as a whole. It compares the separate parts with the merged
 * table, then the two languages of each entry, and finally checks how `fill` puts values in.
 */
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { fill, STRINGS } from './strings'
import type { StringEntry } from './stringTable'

const entries: [string, StringEntry][] = Object.entries(STRINGS)

/** What a screen relies on in a text, whatever its language: the values it fills in and the blanks at its ends. */
const shapeOf = (text: string) => [
  text.match(/\{[a-z]+\}/gi)?.sort(),
  /^\s*/.exec(text)![0],
  /\s*$/.exec(text)![0],
]

test('no key stands in two parts of the table, where the later one would overwrite the other', () => {
  const folder = join(__dirname, 'strings')
  // The parts are loaded one by one, since a duplicate key is no longer visible once they are
  // merged.
  const tables = readdirSync(folder).flatMap((file) => Object.values<object>(require(join(folder, file))))
  const keys = tables.flatMap(Object.keys)
  expect(keys.filter((key, at) => keys.indexOf(key) !== at)).toEqual([])
  expect(keys.filter((key) => !Object.hasOwn(STRINGS, key))).toEqual([])
})

test('every text speaks both languages, but for the names that stay English', () => {
  expect(
    entries
      .filter(([, { ru }]) => ru === undefined)
      .map(([key]) => key)
      .sort(),
  ).toEqual([
    'create.compute.title',
    'cv.propose',
    'cv.status.effect',
    'cv.status.pure',
    'nav.todo',
    'one.dock.bokonet',
    'radial.todo',
    'rlm.title',
    'tab.home',
    'todo.kind.todo',
    'todo.title',
  ])
})

test('both languages of a text take the same values, each once, keep the same end blanks and one line', () => {
  for (const [key, { en, ru = en }] of entries) {
    const [values = []] = shapeOf(en)
    // The key stands on both sides so that a failure names its entry. Values are compared sorted,
    // as word order may differ between languages.
    expect([key, shapeOf(ru)]).toEqual([key, shapeOf(en)])
    expect([key, new Set(values).size]).toEqual([key, values.length])
    expect([key, en + ru]).toEqual([key, expect.stringMatching(/^[^\n\r]+$/)])
  }
})

test('values go into a text as they are, and a mark without a value leaves nothing', () => {
  // "$&" must not act as a replacement pattern, nor the inserted "{n}" be filled again. Zero
  // counts as a value, while an inherited name such as "constructor" does not.
  expect(fill('{who} has {n} of {constructor}', { who: '$& {n}', n: 0 })).toBe('$& {n} has 0 of ')
})
