/*
 * Checks `incomingRoute` with tables of links, grouped by outcome: translated to a route of the
 * app, handed back untouched, or sent to the start because they lead to the listening screen. The
 * last test covers the length limit of a saved text.
 */
import { settings } from '../platform/settings'
import { incomingRoute } from './incomingLinks'

const CODE = 'abcdefgh12345678'
const app = settings.appOrigins.prod
/**
 * `mobileHosts` holds bare hosts, unlike `appOrigins`, so the scheme is added here.
 */
const mobile = `https://${settings.mobileHosts.staging}`

test.each([
  ['a pairing link', `corvane://link/pair?c=${CODE}`, `/pair?c=${CODE}`],
  ['a pairing link of the web', `${app}/link/pair?c=${CODE}`, `/pair?c=${CODE}`],
  ['one without a code', 'corvane-dev://link/pair/', '/pair'],
  ['one with a malformed code', `${mobile}/link/pair/?c=short`, '/pair'],
  ['an open link', 'corvane://link/open?to=/machines', '/machines'],
  ['one with a query of its own', `${mobile}/link/open/?to=%2Ffiles%3Fview%3Ddocs`, '/files?view=docs'],
  ['one to another site', 'corvane://link/open?to=//evil.example', '/'],
  ['one to another site, by a browser’s reading', 'corvane://link/open?to=/%5Cevil.example', '/'],
  ['one with a blank', 'corvane://link/open?to=/a%20b', '/'],
  ['one without a slash', 'corvane://link/open?to=machines', '/'],
  ['one that leads nowhere', 'corvane://link/open', '/'],
  ['shared content', 'corvane://expo-sharing', '/capture?incoming=1'],
  ['shared content by any scheme', 'other://expo-sharing/x?y', '/capture?incoming=1'],
  [
    'a link to save',
    'corvane://save?url=https%3A%2F%2Fa.example%2F%3Fb%3D1&text=no',
    '/capture?text=https%3A%2F%2Fa.example%2F%3Fb%3D1',
  ],
  ['a text to save', 'corvane-mobile://save?url=&text=a%20b%26c', '/capture?text=a+b%26c'],
  ['nothing to save', 'corvane://save', '/capture?text='],
])('%s opens its place', (_, link, route) => {
  expect(incomingRoute(link)).toBe(route)
})

// The near misses matter most: `save` is understood only with one of the app's own schemes, a web
// link must be https, and `/listen` inside a query or below another segment is not the listening
// screen.
test.each([
  '/machines',
  'corvane://machines',
  `${app}/machines`,
  `${app}/save?text=a`,
  `${app.replace('https:', 'http:')}/link/open?to=/machines`,
  'https://elsewhere.example/link/open?to=/machines',
  'not a link',
  'corvane://s/listen',
  '/note?text=/listen',
])('%s goes back to the router as it is', (link) => {
  expect(incomingRoute(link)).toBe(link)
})

// One screen in many spellings: slashes, dot segments, a query, a link within a link. They are
// caught because the check looks at the route that comes out, as the router reads it, and not at
// the text of the link.
test.each([
  '/listen',
  'corvane://listen',
  'corvane:///listen/?a=b#c',
  `${app}/listen/`,
  `${app}/board/../listen//`,
  'corvane://link/open?to=/listen/x/..',
  `corvane://expo-development-client/?url=${encodeURIComponent('corvane://listen')}`,
])('%s does not open the microphone', (link) => {
  expect(incomingRoute(link)).toBe('/')
})

test('a saved text is cut to what the capture screen takes', () => {
  // Parsed back from the query, so the length is that of the decoded text: 40,000 characters go in
  // and 32,000 remain.
  const text = new URLSearchParams(
    incomingRoute(`corvane://save?text=${'a'.repeat(40_000)}`).split('?')[1],
  ).get('text')
  expect(text).toHaveLength(32_000)
})
