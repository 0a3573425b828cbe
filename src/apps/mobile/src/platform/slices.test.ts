import { setAppActive } from '../testing/fakeActivity'
import { inSlices, type Steps } from './slices'

// Timers stand still, as they do on Android while the app is off the screen.
beforeEach(() => jest.useFakeTimers({ doNotFake: ['setImmediate', 'requestIdleCallback'] }))
afterEach(() => jest.useRealTimers())

test('long work gives way to the screen, and is finished when the app leaves it half-way', async () => {
  let done = 0
  function* work(): Steps<string> {
    for (; done < 3; done++) yield true
    return 'whole'
  }
  const result = inSlices(work())
  await new Promise(setImmediate)
  expect(done).toBe(0)
  setAppActive(false)
  expect(await result).toBe('whole')
})
