/*
 * Checks under fake timers that `withDeadline` aborts and rejects at its limit, and clears its
 * timer when the operation fails first.
 */
import { withDeadline } from './deadline'

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

test('a slow operation is told to stop, and its late result is dropped', async () => {
  let told: AbortSignal | undefined
  const outcome = withDeadline((signal) => {
    told = signal
    return new Promise((resolve) => setTimeout(resolve, 5001, 'late'))
  }, 5000)
  // The handler is attached before the clock moves; otherwise the promise would reject with nobody
  // listening.
  const rejected = expect(outcome).rejects.toThrow('connection_timeout')
  await jest.advanceTimersByTimeAsync(5001)
  await rejected
  expect(told?.aborted).toBe(true)
})

test('an operation that throws at once rejects, and leaves no timer behind', async () => {
  // This throw is synchronous, and becomes a rejection only because the operation is started
  // inside a promise chain.
  const outcome = withDeadline(() => {
    throw new Error('broken')
  })
  await expect(outcome).rejects.toThrow('broken')
  expect(jest.getTimerCount()).toBe(0)
})
