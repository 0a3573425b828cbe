/*
 * Pins down which texts are pair links and what each scanned text is taken for. The hosts come
 * from the settings, so the cases follow the configured origins. The first table puts each text
 * through both `parsePairLink` and `pairRouteFor`, as a route must exist exactly when a code does.
 */
import { settings } from '../platform/settings'
import { pairRouteFor, parsePairLink, readScanned } from './pairLink'

/**
 * With 16 characters this is the shortest code allowed, so `slice(1)` falls one short, just as 129
 * letters are one too many.
 */
const CODE = 'abcDEF_123-45678'
const APP = new URL(settings.appOrigins.prod).host
const MOBILE = settings.mobileHosts.dev

test.each([
  [`https://${APP}/link/pair?c=${CODE}`, true],
  [`  https://${MOBILE}/link/pair/?x=1&c=${CODE}#top `, true],
  [`http://localhost:4173/link/pair?c=${CODE}`, true],
  [`corvane://link/pair?c=${CODE}`, true],
  [`corvane-mobile://link/pair?c=${CODE}`, true],
  [`corvane-dev://link/pair?c=${CODE}`, true],
  [`corvane-staging://link/pair?c=${CODE}`, true],
  [`https://${APP}/link/pair?c=${CODE.slice(1)}`, false],
  [`https://${APP}/link/pair?c=${'a'.repeat(129)}`, false],
  [`https://${APP}/link/pair?c=${CODE}%20`, false],
  [`https://${APP}/link/pair/more?c=${CODE}`, false],
  [`http://${APP}/link/pair?c=${CODE}`, false],
  [`https://${APP}.evil.example/link/pair?c=${CODE}`, false],
  [`other://link/pair?c=${CODE}`, false],
  [`https://${APP}/link/pair`, false],
  [CODE, false],
  ['', false],
])('%s is a pair link: %s', (text, isPairLink) => {
  expect(parsePairLink(text)).toBe(isPairLink ? CODE : null)
  expect(pairRouteFor(text)).toBe(isPairLink ? `/pair?c=${CODE}` : null)
})

// A claim needs at least four characters after `/claim/`, and its query and fragment are cut off.
test.each([
  ['  ', null],
  [`corvane://link/pair?c=${CODE}`, { kind: 'pair', code: CODE }],
  [`https://${APP}/claim/abcd?x=1#y`, { kind: 'claim', url: `https://${APP}/claim/abcd` }],
  [`https://${APP}/claim/abc`, { kind: 'foreign' }],
  [`http://${APP}/claim/abcd`, { kind: 'foreign' }],
  ['https://elsewhere.example/claim/abcd', { kind: 'foreign' }],
  [CODE, { kind: 'foreign' }],
])('a QR with "%s" is %j', (text, scanned) => {
  expect(readScanned(text)).toEqual(scanned)
})
