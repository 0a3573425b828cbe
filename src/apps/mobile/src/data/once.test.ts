/*
 * Drives `once` through a lost answer and through calls that overlap, counting what is really
 * started.
 */
import { changeOwner } from '../session/ownerScope'
import { once } from './once'

afterEach(() => jest.restoreAllMocks())

test('what got no answer is looked for before the next try, and ten minutes later is meant anew', async () => {
  const act = jest.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue('new')
  const look = jest.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue('found')
  const begin = () => once('b', act, look)
  await expect(begin()).rejects.toThrow()
  // A failed try is remembered only while its `until` lies after now, which no longer holds at 600
  // 000 ms. So `act` runs without `look` before it, giving 'new' and not 'found'.
  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 600_000)
  expect(await begin()).toBe('new')
})

test('what is still under way is not done again, but anew once it has ended, and for the next person', async () => {
  const ends: (() => void)[] = []
  const act = jest.fn(() => new Promise<number>((resolve) => ends.push(() => resolve(ends.length))))
  const begin = () => once('a', act, async () => null)
  const both = [begin(), begin()]
  changeOwner({ email: 'next@corvane.example', orgId: null })
  const theirs = begin()
  // `tryOnce` awaits `prepare` even where there is none, so `act` begins only after the calls have
  // returned; without this pause it would have been counted 0 times.
  await new Promise(setImmediate)
  expect(act).toHaveBeenCalledTimes(2)
  for (const end of ends) end()
  expect(await Promise.all([...both, theirs])).toEqual([2, 2, 2])
  void begin()
  await new Promise(setImmediate)
  expect(act).toHaveBeenCalledTimes(3)
})
