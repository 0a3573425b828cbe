/*
 * Covers the update check at three levels: pickUpdate with bare manifest entries, checkForUpdate
 * against a silent host, and the drawn gate with a faked service. Opening a link is mocked to fail
 * throughout, which lets the banner test reach its error text.
 */
import { fireEvent, screen } from '@testing-library/react-native'
import { Platform } from 'react-native'
import { settings } from '../../platform/settings'
import { draw } from '../../testing/draw'
import { fakeService } from '../../testing/fakeService'
import { untilCalm } from '../../testing/untilCalm'
import { UpdateGate } from './UpdateGate'
import { checkForUpdate, pickUpdate } from './updates'

jest.mock('../../platform/links', () => ({ openOutside: () => Promise.reject(new Error('no browser')) }))

const APK = 'https://dl.corvane.example/app.apk'
const MANIFEST = '/mobile/latest.json'
const TABLET = { platform: 'android', build: 7, tablet: true }

afterEach(() => {
  jest.useRealTimers()
  jest.restoreAllMocks()
})

// Entries are laid over a valid build 8, while build 7 is installed. An equal or fractional build,
// plain http and a host that merely begins like the right one offer nothing; a refused tablet
// address falls back to the general one.
test.each([
  [{ versionCode: '8' }, { build: 8, version: '8', url: APK, notes: '' }],
  [{ versionCode: 7 }, null],
  [{ versionCode: 8.5 }, null],
  [{ url: 'http://dl.corvane.example/app.apk' }, null],
  [{ url: 'https://dl.corvane.example.evil.example/app.apk' }, null],
  [{ tabletUrl: 'https://evil.example/app.apk' }, { url: APK }],
  [{ tabletUrl: `${APK}?tablet` }, { url: `${APK}?tablet` }],
  [
    { version: 'v'.repeat(60), notes: 'n'.repeat(1000) },
    { version: 'v'.repeat(40), notes: 'n'.repeat(400) },
  ],
])('case %#: what an entry of the manifest offers', (entry, offer) => {
  const picked = pickUpdate({ android: { versionCode: 8, url: APK, ...entry } }, TABLET)
  // A null offer is compared as null itself; otherwise only the listed fields have to match.
  expect(picked).toEqual(offer && expect.objectContaining(offer))
})

test('a host that does not answer offers nothing', async () => {
  jest.useFakeTimers()
  fakeService.hold(MANIFEST)
  const offer = checkForUpdate(TABLET)
  // As long as CHECK_LIMIT_MS; a longer limit there needs a longer wait here.
  await jest.advanceTimersByTimeAsync(6000)
  expect(await offer).toBeNull()
})

test.each([
  ['web', 'prod'],
  ['android', 'staging'],
] as const)('a %s build for %s does not ask', async (platform, channel) => {
  jest.replaceProperty(Platform, 'OS', platform)
  jest.replaceProperty(settings, 'releaseEnv', channel)
  draw(<UpdateGate />)
  // Waits for pending work first, so that a late request would be noticed too.
  await untilCalm()
  expect(fakeService.sent(MANIFEST)).toEqual([])
})

test('the banner names the address when it cannot be opened, and goes with "Later"', async () => {
  jest.replaceProperty(Platform, 'OS', 'android')
  fakeService.on(MANIFEST, { body: { android: { versionCode: 900, version: '9.0', url: APK } } })
  draw(<UpdateGate />)
  await screen.findByText('Update available · 9.0 (900)')
  // Matches the whole text, so the "Update available" line is not taken for the button.
  fireEvent.press(screen.getByText('Update'))
  await screen.findByText(`Could not open. Address: ${APK}`)
  fireEvent.press(screen.getByText('Later'))
  expect(screen.queryByText('Update')).toBeNull()
})
