/*
 * Runs the search over the real catalogue for the results that a person sees, and over small
 * made-up items for the ranking and the rule that all terms must match.
 */
import { t } from '../../languages/strings'
import { SURFACES } from './catalogue'
import { filterSurfaces } from './findPlaces'

const catalogue = (lang: string) =>
  SURFACES.map(({ id, label, keywords }) => ({ id, label: t(label, lang), keywords }))

const find = (query: string, lang = 'en') => filterSurfaces(catalogue(lang), query).map(({ id }) => id)

test('a blank query keeps everything in its order', () => {
  expect(find('  ')).toEqual(SURFACES.map(({ id }) => id))
})

// In SURFACES canvas stands after shared-canvas, so finding it first shows that the score
// outweighs the order of the list.
test.each([
  ['canvas', 'en', ['canvas', 'shared-canvas']],
  ['  CHAT ', 'en', ['home', 'talk']],
  ['to do', 'en', ['todo']],
  ['чат', 'ru', ['home', 'talk']],
  ['доска', 'en', ['board', 'shared-canvas']],
  ['there is no such place', 'en', []],
])('"%s" in %s finds %j', (query, lang, ids) => {
  expect(find(query, lang)).toEqual(ids)
})

test.each([
  ['the start of the label', { label: 'Run log' }],
  ['the start of a later word', { label: 'New—run' }],
  ['a place inside a word', { label: 'Overrun' }],
  ['the start of a keyword', { label: 'Shells', keywords: ['runs', 'x'] }],
  ['a place inside the first keyword that has it', { label: 'Pults', keywords: ['overrun', 'run'] }],
])('a match at %s is worth more than the ones below it', (_, item) => {
  const weaker = [
    { label: 'Run log' },
    { label: 'New—run' },
    { label: 'Overrun' },
    { label: 'Shells', keywords: ['runs', 'x'] },
    { label: 'Pults', keywords: ['overrun', 'run'] },
  ]
  // The item goes in last, behind those worth less, so only its score can bring it to the front.
  // The steps are 4, 3, 2, 1.5 and 1; Pults gets 1 because "overrun" is met before "run".
  const from = weaker.findIndex(({ label }) => label === item.label)
  const found = filterSurfaces([...weaker.slice(from + 1), item], 'run')
  expect(found[0]).toBe(item)
})

test('every term has to match', () => {
  // "Shared canvas" scores 3 for canvas and 4 for sha. "Canvas" gets 4 and 0, and a single 0 drops
  // it.
  const items = [{ label: 'Shared canvas' }, { label: 'Canvas' }]
  expect(filterSurfaces(items, 'canvas sha')).toEqual([items[0]])
})
