/*
 * Checks both camera components against the start limit they share: a camera that reports ready
 * keeps `onFailure` silent, one that never does triggers it once, and time spent off the screen
 * does not count.
 */
import { act, screen } from '@testing-library/react-native'
import { draw } from '../../testing/draw'
import { setAppActive } from '../../testing/fakeActivity'
import { QrCamera } from './camera'
import { VideoCamera } from './videoCamera'

jest.mock('expo-camera', () => ({ CameraView: 'CameraView' }))

const onFailure = jest.fn()

test.each([
  [
    'that films',
    <VideoCamera key="" ref={null} lens="back" silent bitRate={1} onReady={() => {}} onFailure={onFailure} />,
  ],
  ['that reads codes', <QrCamera key="" onText={() => {}} onFailure={onFailure} />],
])('a camera %s which does not start in time is told of', (_, camera) => {
  jest.useFakeTimers()
  onFailure.mockClear()
  // The mock is cleared only before the loop, so the case expecting 0 calls must run before the
  // one expecting 1.
  for (const starts of [true, false]) {
    draw(camera)
    setAppActive(false)
    // Twelve waits of 5000 ms run out here and each starts another, the last at 60,000, so it ends
    // exactly within the 5000 below.
    jest.advanceTimersByTime(60_000)
    setAppActive(true)
    if (starts) act(() => screen.UNSAFE_getByType('CameraView' as never).props.onCameraReady())
    jest.advanceTimersByTime(5000)
    expect(onFailure).toHaveBeenCalledTimes(starts ? 0 : 1)
    screen.unmount()
  }
  jest.useRealTimers()
})
