/*
 * Starts the same work under the same name for two owners and counts how often it really runs.
 */
import { changeOwner } from '../session/ownerScope'
import { joined } from './joined'

test('what is still under way is not done again, but anew once it has ended, and for the next person', async () => {
  const ends: (() => void)[] = []
  const act = jest.fn(() => new Promise<number>((resolve) => ends.push(() => resolve(ends.length))))
  const both = [joined('a', act), joined('a', act)]
  changeOwner({ email: 'next@corvane.example', orgId: null })
  const theirs = joined('a', act)
  expect(act).toHaveBeenCalledTimes(2)
  // `ends.length` is read when an end is called, not when the work begins, so all three get 2.
  for (const end of ends) end()
  expect(await Promise.all([...both, theirs])).toEqual([2, 2, 2])
  void joined('a', act)
  expect(act).toHaveBeenCalledTimes(3)
})
