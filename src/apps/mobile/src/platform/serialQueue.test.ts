/*
 * Checks that a hanging or aborted step does not block a queue longer than intended, and that a
 * write never overtakes an unfinished remove.
 */
import { FakeStore } from '../testing/fakeStores'
import { serialQueue, withKeyQueues } from './serialQueue'

afterEach(() => jest.useRealTimers())

test('a step that is given up lets the next one run, and is not started if it still waits', async () => {
  const enqueue = serialQueue()
  const abort = new AbortController()
  const waiting = jest.fn(async () => undefined)
  const givenUp = Promise.allSettled([
    enqueue(() => new Promise(() => {}), abort.signal),
    enqueue(waiting, abort.signal),
  ])
  const next = enqueue(async () => 'next')
  // Lets the first step start, so that the abort meets one running step and one waiting step.
  await new Promise(setImmediate)
  abort.abort()
  expect(await next).toBe('next')
  expect((await givenUp).map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  expect(waiting).not.toHaveBeenCalled()
})

test.each([
  ['read', 'holds up a later write for a while only', 1],
  ['remove', 'is never overtaken by a later write', 0],
] as const)('a %s that hangs %s', async (operation, _, written) => {
  jest.useFakeTimers()
  const device = new FakeStore()
  const store = withKeyQueues(device)
  device.hold(operation)
  void store[operation]('key')
  void store.write('key', 'new')
  await jest.advanceTimersByTimeAsync(1000)
  expect(device.kept.size).toBe(0)
  // Eleven seconds have now passed: the read's hold of 4000 ms is over and the write has run,
  // while a remove has no limit and still holds it back.
  await jest.advanceTimersByTimeAsync(10_000)
  expect(device.kept.size).toBe(written)
})
