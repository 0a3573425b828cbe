/*
 * Checks that the dock and the list of places agree, that a route slot is focused by whole path
 * segments, and that installed surfaces turn into searchable places.
 */
import { dockRoutesMissingFromSurfaces, dockTabNames, routeSlotFocused, SURFACES } from './catalogue'
import { ownSurfaces } from './ownSurfaces'

test('the switcher offers every route of the dock, each place once', () => {
  expect(dockRoutesMissingFromSurfaces()).toEqual([])
  expect(new Set(SURFACES.map(({ id }) => id)).size).toBe(SURFACES.length)
  expect(dockTabNames()).toEqual(['index', 'machines', 'buddy'])
})

test.each([
  ['/talk', true],
  ['/talk/42', true],
  ['/talker', false],
  ['/', false],
  ['', false],
  [undefined, false],
])('on the path %j the talk slot is focused: %s', (path, focused) => {
  expect(routeSlotFocused('/talk', path)).toBe(focused)
})

test('installed surfaces become places, in the order of the person', () => {
  // The second surface has the lower ord, so it must come out first although it is passed last.
  // Its name is only spaces, so the code becomes the label and is split at the hyphen into qrst
  // and 7k9m, with the whole code kept as a third keyword.
  const surface = { id: 's1', name: ' Sales — plan, (2026) ', code: 'qrst-7K9m', icon: 'grid', ord: 2 }
  const nameless = { ...surface, id: 's2', name: '  ', ord: 1 }
  const places = ownSurfaces([surface, nameless])
  expect(places.map(({ label, href, keywords }) => [label, href, keywords])).toEqual([
    ['qrst-7K9m', '/s/s2', ['qrst', '7k9m', 'qrst-7k9m']],
    ['Sales — plan, (2026)', '/s/s1', ['sales', 'plan', '2026', 'qrst-7k9m']],
  ])
  expect(ownSurfaces(undefined)).toEqual([])
})
