/*
 * Checks that the scanner falls back to a pasted link without a working camera, and that it mounts
 * the camera again after filming. The camera module is replaced by a stub: `mockAccess` sets the
 * permission before drawing, `mockCamera` keeps the latest props so that a test can report a
 * failure, and `mockOpened` counts mounts.
 */
import { act, fireEvent, screen } from '@testing-library/react-native'
import { useEffect as mockUseEffect } from 'react'
import { useFilming } from '../filming/filming'
import { setLang } from '../languages/language'
import type { CameraAccess, QrCameraProps } from '../platform/media/camera'
import { draw } from '../testing/draw'
import { Scanner } from './Scanner'

/**
 * Jest lifts `jest.mock` above the imports and lets its factory use only outer variables whose
 * names begin with `mock`, hence also the renamed `useEffect`.
 */
let mockAccess: CameraAccess
let mockCamera: QrCameraProps
const mockOpened = jest.fn()
jest.mock('../platform/media/camera', () => ({
  useCameraAccess: () => [mockAccess, async () => {}],
  QrCamera: (props: QrCameraProps) => {
    mockCamera = props
    mockUseEffect(() => {
      mockOpened()
    }, [])
    return null
  },
}))

test.each([
  ['is missing', 'absent'],
  ['does not start', 'granted'],
] as const)('a camera that %s is named, and the link can be pasted', (_name, access) => {
  setLang('en')
  mockAccess = access
  const onResult = jest.fn(() => true)
  draw(<Scanner onResult={onResult} />)
  if (access === 'granted') act(() => mockCamera.onFailure())
  expect(screen.getByText(/^No camera/)).toBeTruthy()

  const code = 'a'.repeat(24)
  fireEvent.changeText(
    screen.getByLabelText('Or paste the link from the QR'),
    `corvane://link/pair?c=${code}`,
  )
  fireEvent.press(screen.getByRole('button', { name: 'Connect' }))
  expect(onResult).toHaveBeenCalledWith({ kind: 'pair', code }, true)
})

test('the camera is opened anew once another picture of it has closed', () => {
  mockAccess = 'granted'
  // An earlier case has mounted the camera too. From zero, the two calls are the first mount and
  // the one after filming.
  mockOpened.mockClear()
  draw(<Scanner onResult={() => true} />)
  act(() => useFilming.setState({ lens: 'back', maxBytes: 1, hasSound: true, end: () => {} }, true))
  act(() => useFilming.setState(null, true))
  expect(mockOpened).toHaveBeenCalledTimes(2)
})
