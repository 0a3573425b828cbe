/*
 * Covers the launch cube from its stored flag through its size and flight to the way it ends. The
 * geometry is checked as plain numbers, the component by drawing it within a given frame and by
 * moving fake timers.
 */
import { act, fireEvent, screen, within } from '@testing-library/react-native'
import { StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { SafeAreaFrameContext } from 'react-native-safe-area-context'
import { draw } from '../../testing/draw'
import { fakeDocuments } from '../../testing/fakeStores'
import { CubeSplash, cubeSize, dockTarget } from './CubeSplash'
import { launchCubeSeen, markLaunchCubeSeen } from './launchFlag'

afterEach(() => jest.useRealTimers())

test('the cube is for the first launch only, and for none when the files cannot be looked at', async () => {
  // An unreadable flag counts as seen, so a failing read skips the greeting instead of repeating
  // it.
  fakeDocuments.failing.add('read')
  expect(launchCubeSeen()).toBe(true)
  fakeDocuments.failing.clear()
  expect(launchCubeSeen()).toBe(false)
  markLaunchCubeSeen()
  expect(launchCubeSeen()).toBe(true)
})

test.each([
  [360, 0, 108, 420],
  [300, 14, 96, 420],
  [500, 48, 132, 386],
])('in a window %i wide with an inset of %i, a cube of %i flies %i down', (width, insetBottom, size, y) => {
  // In a window 800 high the cube rests at 336, so a flight of 420 ends 44 above the bottom edge.
  // An inset of 14 changes nothing; one of 48 shortens the flight by 34.
  expect(dockTarget({ height: 800, insetBottom, size: cubeSize(width) })).toEqual({
    x: 0,
    y,
    scale: 48 / size,
  })
})

test('the cube rests by the height of the whole window, with the bars of the device', () => {
  const frame = { x: 0, y: 0, width: 400, height: 1000 }
  draw(
    <SafeAreaFrameContext value={frame}>
      <CubeSplash onDone={() => {}} />
    </SafeAreaFrameContext>,
  )
  // Picked by position: the first animated view is the cover, the second the stage. Another one
  // placed before them would break this.
  const [, stage] = within(
    screen.getByTestId('launch-cube', { includeHiddenElements: true }),
  ).UNSAFE_getAllByType(Animated.View)
  expect(StyleSheet.flatten(stage?.props.style)).toMatchObject({ top: 420 - cubeSize(400) / 2 })
})

test('without motion the cube stands for a moment; a touch ends it at once', () => {
  jest.useFakeTimers()
  const onDone = jest.fn()
  draw(<CubeSplash onDone={onDone} />)
  act(() => jest.advanceTimersByTime(299))
  expect(onDone).not.toHaveBeenCalled()
  fireEvent(screen.getByTestId('launch-cube', { includeHiddenElements: true }), 'responderRelease')
  expect(onDone).toHaveBeenCalledTimes(1)
  act(() => jest.advanceTimersByTime(1))
  // The touch does not cancel the timer, so `onDone` comes twice and its caller has to bear that.
  expect(onDone).toHaveBeenCalledTimes(2)
})
