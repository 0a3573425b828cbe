import { act, fireEvent, screen } from '@testing-library/react-native'
import { draw } from '../../testing/draw'
import { fakeDocuments } from '../../testing/fakeStores'
import { CubeSplash, cubeSize, dockTarget } from './CubeSplash'
import { launchCubeSeen, markLaunchCubeSeen } from './launchFlag'

afterEach(() => jest.useRealTimers())

test('the cube is for the first launch only, and for none when the files cannot be looked at', async () => {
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
  expect(dockTarget({ height: 800, insetBottom, size: cubeSize(width) })).toEqual({
    x: 0,
    y,
    scale: 48 / size,
  })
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
  expect(onDone).toHaveBeenCalledTimes(2)
})
