import { router } from 'expo-router'
import { drawHook } from '../testing/draw'
import { fakeSecureStore } from '../testing/fakeStores'
import { firstScreenMounted } from './firstFrame'
import { useStartWork } from './useStartWork'

jest.mock('../notify/pushGate', () => ({
  onNotificationTap: (open: (path: string) => void) => open('/todo'),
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

test('talk, which connects as soon as it is loaded, finds the stored id of the phone read', async () => {
  jest.useFakeTimers()
  fakeSecureStore.kept.set('corvane.talk.device', 'm-before')
  drawHook(useStartWork)
  await jest.advanceTimersByTimeAsync(0)
  expect(require('../talk/deviceId').deviceIdNow()).toBe('m-before')
})
