import { router } from 'expo-router'
import { storeRef } from 'expo-router/build/global-state/store'
import { drawHook } from '../testing/draw'
import { fakeSecureStore } from '../testing/fakeStores'
import { firstScreenMounted } from './firstFrame'
import { useStartWork } from './useStartWork'

let mockTap: (path: string) => void
jest.mock('../notify/pushGate', () => ({
  onNotificationTap(open: typeof mockTap) {
    mockTap = open
    open('/todo')
  },
}))

test('the tap that started the app waits for the first screen, however slow the fonts are', async () => {
  jest.useFakeTimers()
  drawHook(useStartWork)
  await jest.advanceTimersByTimeAsync(2900)
  expect(router.push).not.toHaveBeenCalled()
  firstScreenMounted()
  await jest.advanceTimersByTimeAsync(100)
  expect(router.push).toHaveBeenCalledWith('/todo')
})

test('a tap that opens the app after Android has closed its window waits for the first screen of the next', async () => {
  jest.useFakeTimers()
  // The second call runs the function that the first returned, which takes the screen away again;
  // the tap must then wait for a new one.
  firstScreenMounted()()
  drawHook(useStartWork)
  await jest.advanceTimersByTimeAsync(2900)
  expect(router.push).not.toHaveBeenCalled()
  firstScreenMounted()
  await jest.advanceTimersByTimeAsync(100)
  expect(router.push).toHaveBeenCalledWith('/todo')
})

test('a tap that leads to the screen in view lays no second one over it', async () => {
  jest.useFakeTimers()
  drawHook(useStartWork)
  firstScreenMounted()
  storeRef.current = { routeInfo: { pathnameWithParams: '/talk/mira k?at=1+2' } } as typeof storeRef.current
  // Both spellings of the first path come down to "/talk/mira k?at=1 2", so it is not pushed; the
  // second path differs and is.
  for (const path of ['/talk/mira%20k?at=1%202', '/talk/mira?at=2']) mockTap(path)
  await jest.advanceTimersByTimeAsync(100)
  expect(jest.mocked(router.push).mock.calls).toEqual([['/todo'], ['/talk/mira?at=2']])
})

test('talk, which connects as soon as it is loaded, finds the stored id of the phone read', async () => {
  jest.useFakeTimers()
  fakeSecureStore.kept.set('corvane.talk.device', 'm-before')
  drawHook(useStartWork)
  await jest.advanceTimersByTimeAsync(0)
  expect(require('../talk/deviceId').deviceIdNow()).toBe('m-before')
})
