/*
 * Drives the screen from the choice of a photo to the spoken answer, with fakes for the
 * permission, the audio and the service. `pick` and `press` go through `settle`, which waits for
 * the work that a tap starts, so a reply has to be set before "Show" is pressed. The last two
 * tests call the rules of `sceneRules` directly.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { ensurePermission } from '../../permissions/permissions'
import { type PickedMedia, pickMedia } from '../../platform/media/pickers'
import { runSignOutSteps } from '../../session/ownerScope'
import { draw } from '../../testing/draw'
import { fakeAudio } from '../../testing/fakeAudio'
import { signInAs } from '../../testing/fakePerson'
import { removeScreen } from '../../testing/fakeRouter'
import { fakeService, type Reply } from '../../testing/fakeService'
import { ShowScreen } from './ShowScreen'
import { downscaleTarget, MAX_SCENE_B64, pickLanguage } from './sceneRules'

jest.mock('../../permissions/permissions', () => ({ ensurePermission: jest.fn() }))

const PATH = '/api/voice/scene'
/**
 * Events go out as one JSON text per line. Each call builds a new Response, because a body can be
 * read only once.
 */
const answer =
  (...events: object[]) =>
  () =>
    new Response(events.map((event) => JSON.stringify(event)).join('\n'))
/**
 * The timer turn inside `act` lets pending promises finish, so their state changes are drawn
 * before the test looks.
 */
const settle = (change: () => unknown) =>
  act(async () => {
    change()
    await new Promise((resolve) => setTimeout(resolve))
  })
const press = (name: string) => settle(() => fireEvent.press(screen.getByLabelText(name)))

/**
 * The default photo passes every check, so a test names only the field that should fail. The
 * gallery is used because it asks for no camera permission.
 */
function pick(photo: Partial<PickedMedia> = {}) {
  const picked = { uri: 'file:///a.png', mimeType: 'image/png', base64: 'AAAA', ...photo } as PickedMedia
  jest.mocked(pickMedia).mockResolvedValue([picked])
  return press('Gallery')
}

// Signing in comes first, since "Show" stays disabled for a guest even with a photo.
beforeEach(() => {
  signInAs()
  draw(<ShowScreen />)
})
// The photo waits for its person, who leaves here.
afterEach(() => act(runSignOutSteps))

test('the answer is shown as it plays; "Stop" silences it and keeps the lines', async () => {
  const said = ['A cup.', 'It is empty.'].map((text, index) => ({ t: 'say', index, text }))
  fakeService.on(
    PATH,
    answer({ t: 'scene', text: 'cup' }, ...said, { t: 'done', ms: { firstSound: 3, total: 9 } }),
  )
  expect(screen.getByLabelText('Show')).toBeDisabled()
  await pick()
  // The Cyrillic letters make the reading Russian although the interface is English, and the outer
  // spaces must be gone from the request.
  fireEvent.changeText(screen.getByLabelText('What is happening here?'), ' Что это? ')
  fireEvent.press(screen.getByLabelText('Show'))
  // The second tap of a double tap.
  await press('Stop')
  expect(fakeService.sent(PATH)[0]!.body).toEqual({
    image: { mime: 'image/png', data: 'AAAA' },
    text: 'Что это?',
  })
  expect(screen.getByLabelText('Gallery')).toBeDisabled()
  // A "Stop" that comes too soon after "Show" is ignored. `getByText` then throws, and `waitFor`
  // presses again until the button reads "Show".
  await waitFor(async () => {
    await press('Stop')
    screen.getByText('Show')
  })
  // A single reading proves that the second line was shown but not spoken.
  expect(fakeAudio.readings).toMatchObject([{ text: 'A cup.', language: 'ru-RU' }])
  for (const text of ['cup', 'It is empty.', 'first sound in 3 ms · all in 9 ms', 'Show'])
    screen.getByText(text)

  // Another person signs in while the screen is still drawn: both the answer and the photo must
  // go.
  await settle(() => signInAs({ email: 'boris@example.com' }))
  expect(screen.queryByText('A cup.')).toBeNull()
  expect(screen.queryByLabelText('The photo BOKO will see')).toBeNull()
})

test('a photo and its phrase stay when a link takes the screen down, and go when the person goes back', async () => {
  const field = () => screen.getByLabelText('What is happening here?')
  await pick()
  fireEvent.changeText(field(), 'Что это?')
  // The order matters: the second round starts with the draft that the first one kept, and only
  // going back clears it.
  for (const [action, kept] of [
    ['REPLACE', 'Что это?'],
    ['GO_BACK', ''],
  ] as const) {
    act(() => removeScreen(action))
    screen.unmount()
    draw(<ShowScreen />)
    expect(field().props.value).toBe(kept)
    expect(screen.queryByLabelText('The photo BOKO will see') !== null).toBe(kept !== '')
  }
})

// The failures come from three places: the connection, the status, and an event inside a reply
// that began well. The text "internals" must not reach the person, and the photo stays for another
// try.
test.each<[Reply, string]>([
  [() => Promise.reject(new TypeError('Failed to fetch')), 'No connection. BOKO needs the cloud to see.'],
  [{ status: 500, body: { message: 'internals' } }, 'Could not show it. Try again in a moment.'],
  [answer({ t: 'error' }), 'Could not show it. Try again in a moment.'],
])('a failed answer is put into words (%#)', async (reply, text) => {
  fakeService.on(PATH, reply)
  await pick()
  await press('Show')
  screen.getByText(text)
  expect(screen.getByLabelText('Show')).toBeEnabled()
})

// A rejected photo is not kept, so "Show" remains disabled. The last case is one character over
// the limit.
test.each([
  ['Only photos go through: jpeg, png, webp, gif.', { mimeType: 'image/heic' }],
  ['Could not read that photo.', { base64: null }],
  ['That photo is too large. Take a smaller one.', { base64: 'A'.repeat(MAX_SCENE_B64 + 1) }],
])('%s', async (text, photo) => {
  await pick(photo)
  screen.getByText(text)
  expect(screen.getByLabelText('Show')).toBeDisabled()
})

test('a refused camera is named; a cancelled one keeps the photo', async () => {
  await pick()
  await press('Another photo')
  // The bare mock of `ensurePermission` gives undefined, which counts as a refusal, so the picker
  // is not opened for this press.
  screen.getByText('The camera is not allowed. Allow it in Settings.')
  jest.mocked(ensurePermission).mockResolvedValueOnce(true)
  jest.mocked(pickMedia).mockResolvedValue([])
  await press('Another photo')
  expect(screen.queryByRole('alert')).toBeNull()
  screen.getByLabelText('The photo BOKO will see')
})

test('a phrase without Cyrillic letters is English, and one without letters follows the interface', () => {
  expect(['what', '42'].map((phrase) => pickLanguage(phrase, 'ru'))).toEqual(['en', 'ru'])
})

// For 4000 by 3000 the short side is 3000 * 1280 / 4000 = 960. For 1 by 9000 it would round to 0
// and is raised to 1. A side of 0 gives no size at all.
test.each([
  [4000, 3000, { width: 1280, height: 960 }],
  [1, 9000, { width: 1, height: 1280 }],
  [1280, 720, null],
  [0, 2000, null],
])('a photo of %i by %i would shrink to %j', (width, height, size) =>
  expect(downscaleTarget(width, height)).toEqual(size),
)
