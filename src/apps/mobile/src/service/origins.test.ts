/*
 * Checks how a host name maps to the origin of a web app and which addresses count as the
 * product's own, with the expected values taken from the same settings that the code under test
 * reads.
 */
import { settings } from '../platform/settings'
import {
  APP_BASE_URL,
  appOriginForHost,
  currentAppOrigin,
  DEV_APP_ORIGIN,
  isOurOrigin,
  PROD_APP_ORIGIN,
  STAGING_APP_ORIGIN,
} from './origins'

const { mobileHosts, stagingDomain } = settings

// `appOriginForHost` needs the dot before the staging domain, so a name that merely ends in the
// same letters falls through to production.
test.each([
  [mobileHosts.prod, PROD_APP_ORIGIN],
  [mobileHosts.dev.toUpperCase(), DEV_APP_ORIGIN],
  [mobileHosts.devPreview, DEV_APP_ORIGIN],
  [stagingDomain, STAGING_APP_ORIGIN],
  [`any.${stagingDomain}`, STAGING_APP_ORIGIN],
  [`not${stagingDomain}`, PROD_APP_ORIGIN],
  ['', PROD_APP_ORIGIN],
  [null, PROD_APP_ORIGIN],
])('the host %s belongs to %s', (host, origin) => {
  expect(appOriginForHost(host)).toBe(origin)
})

test('the phone talks to the production service unless its build names another', () => {
  expect([APP_BASE_URL, currentAppOrigin()]).toEqual([PROD_APP_ORIGIN, PROD_APP_ORIGIN])
})

// Origins are compared with their port, so `:8443` makes a different one.
test.each([
  [`${PROD_APP_ORIGIN}/any/path?x=1`, true],
  [`https://${mobileHosts.staging}`, true],
  [`http://${mobileHosts.prod}`, false],
  [PROD_APP_ORIGIN.replace('https://', 'https://somebody@'), false],
  [`${PROD_APP_ORIGIN}.evil.example`, false],
  [`${PROD_APP_ORIGIN}:8443`, false],
  ['no address', false],
])('%s is ours: %s', (address, ours) => {
  expect(isOurOrigin(address)).toBe(ours)
})
