/*
 * Runs `film` and the overlay together against a mocked camera and permission, and checks how a
 * request ends: with the video, with null, or not yet, after an error. `open` brings a test to a
 * camera that is ready; from there the buttons, the route and the props caught from the mocked
 * camera drive it. `mockStop` links the stop button to the promise that `record` waits for.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { useImperativeHandle as mockUseHandle } from 'react'
import { setCurrentPath } from '../controls/frame/currentPath'
import { ensurePermission } from '../permissions/permissions'
import type { Film, VideoCameraProps } from '../platform/media/videoCamera'
import { draw } from '../testing/draw'
import { setRoute } from '../testing/fakeRouter'
import { FilmingOverlay } from './FilmingOverlay'
import { film } from './film'

jest.mock('../permissions/permissions', () => ({ ensurePermission: jest.fn() }))

const VIDEO: Film = { uri: 'file:///cache/video.mp4', mime: 'video/mp4' }
const MAX_BYTES = 16_649_216

/**
 * The props of the latest drawing, through which a test plays a camera that gets ready or fails.
 * Jest lifts the mock's factory above the imports and lets it use outer variables only if their
 * names begin with `mock`.
 */
let mockProps: VideoCameraProps
const mockRecord = jest.fn()
let mockStop = () => {}
jest.mock('../platform/media/videoCamera', () => ({
  VideoCamera(props: VideoCameraProps) {
    mockProps = props
    // `stop` looks up `mockStop` when it is called, so it reaches the function that the current
    // recording put there.
    mockUseHandle(props.ref, () => ({ record: mockRecord, stop: () => mockStop() }))
    return null
  },
}))

// Loaded with the first film, which is slow in a test.
beforeAll(() => import('./FilmingScreen'))

async function open({ hasSound = true } = {}) {
  jest.mocked(ensurePermission).mockResolvedValue(hasSound)
  // A recording stays pending until it is stopped, and each one puts its own resolver into
  // `mockStop`.
  mockRecord.mockImplementation(() => new Promise((resolve) => (mockStop = () => resolve(VIDEO))))
  draw(<FilmingOverlay />)
  const result = film({ lens: 'back', maxBytes: MAX_BYTES })
  await screen.findByLabelText('Camera')
  // The shutter is disabled until the camera reports this.
  act(() => mockProps.onReady())
  // The promise is wrapped in an object: returned bare from an async function, it would make
  // `open` wait until the film is over.
  return { result }
}

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))

test('a minute of video fits into the largest file that is taken', async () => {
  const { result } = await open()
  press('Start recording')
  // The picture gets 1,694,911 bits a second. With the sound, a minute takes about 14.15 million
  // bytes, below the 15.82 million that are 95 % of the size.
  const { bytes, seconds } = mockRecord.mock.calls[0][0]
  expect([bytes, seconds]).toEqual([MAX_BYTES, 60])
  // The phone stops at 95 % of the size, and the sound takes up to 192 kbit/s.
  expect(((mockProps.bitRate + 192_000) / 8) * seconds).toBeLessThan(0.95 * bytes)
  press('Stop recording')
  expect(await act(() => result)).toBe(VIDEO)
  expect(screen.queryByLabelText('Camera')).toBeNull()
})

test.each([
  ['the way back', () => fireEvent(screen.getByLabelText('Camera'), 'requestClose')],
  ['another screen', () => act(() => setRoute({ pathname: '/call' }))],
])('%s ends a recording and keeps it, and closes the camera without one', async (_, leave) => {
  const first = await open()
  press('Start recording')
  leave()
  expect(await act(() => first.result)).toBe(VIDEO)
  screen.unmount()
  // Back to the first path, or the second move to `/call` would be no change and the camera would
  // stay open.
  setRoute({ pathname: '/' })
  const second = await open()
  leave()
  expect(await act(() => second.result)).toBeNull()
})

test('no camera opens over a screen that came while the permission was asked for', async () => {
  // The path changes before the permission is given, so `film` finds another one when it goes on.
  jest.mocked(ensurePermission).mockImplementation(async () => {
    setCurrentPath('/call')
    return true
  })
  draw(<FilmingOverlay />)
  expect(await film({ lens: 'back', maxBytes: MAX_BYTES })).toBeNull()
})

test('a second film does not end the one that is being recorded', async () => {
  const { result } = await open()
  press('Start recording')
  // The store already holds a request, so this one gives up without touching it.
  expect(await film({ lens: 'front', maxBytes: MAX_BYTES })).toBeNull()
  press('Stop recording')
  expect(await act(() => result)).toBe(VIDEO)
})

test('without the microphone it says so and films in silence', async () => {
  await open({ hasSound: false })
  expect(mockProps.silent).toBe(true)
  screen.getByText(/^No sound/)
})

test('another screen closes the camera also when the recording left nothing', async () => {
  const { result } = await open()
  let fail = () => {}
  mockRecord.mockImplementationOnce(
    () => new Promise((_, reject) => (fail = () => reject(new Error('empty')))),
  )
  // Calls `fail` through an arrow, since `fail` gets its rejecting function only when `record`
  // runs.
  mockStop = () => fail()
  press('Start recording')
  // Stops the recording, which is then rejected; the screen closes only on the next run of its
  // effect, when nothing is being recorded any more.
  act(() => setRoute({ pathname: '/call' }))
  expect(await result).toBeNull()
})

test('a camera that another app holds is named until it comes', async () => {
  await open()
  act(() => mockProps.onFailure())
  screen.getByText(/Another app may be using it/)
  act(() => mockProps.onReady())
  expect(screen.queryByText(/Another app/)).toBeNull()
})

test('a recording that breaks off can be begun again', async () => {
  await open()
  // Only one call is rejected. The second press gets the pending recording that `open` set up, and
  // clears the message as it starts.
  mockRecord.mockRejectedValueOnce(new Error('busy'))
  press('Start recording')
  await screen.findByText('The recording stopped. Please try again.')
  press('Start recording')
  expect(screen.queryByText(/^The recording stopped/)).toBeNull()
})
