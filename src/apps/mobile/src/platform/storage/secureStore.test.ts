/*
 * Runs the real secure store over a phone whose memory and disk can differ. A plain set hides a
 * refused disk write, and only removing an entry reports it, so the test shows that a write still
 * fails and that both sides return to the old value.
 */
import { secureStore } from './secureStore'

jest.unmock('./secureStore')

/** As Android keeps them: in memory at once, and on the disk only as a whole, if there is room for all. */
const mockPhone = {
  memory: new Map<string, string>(),
  disk: new Map<string, string>(),
  isBehind: false,
  room: Number.POSITIVE_INFINITY,
  diskWrites: 0,
  // Removing a key that is absent touches the disk only if an earlier write is still owed; this is
  // why a good write costs one disk write, not two.
  commit(key: string, value: string | null): boolean {
    if (value !== null || mockPhone.memory.has(key)) mockPhone.isBehind = true
    if (value === null) mockPhone.memory.delete(key)
    else mockPhone.memory.set(key, value)
    if (!mockPhone.isBehind) return true
    mockPhone.diskWrites++
    if ([...mockPhone.memory.values()].join('').length > mockPhone.room) return false
    mockPhone.disk = new Map(mockPhone.memory)
    mockPhone.isBehind = false
    return true
  },
}

jest.mock('expo', () => ({
  requireNativeModule: () => ({
    async setValueWithKeyAsync(value: null, key: string) {
      if (!mockPhone.commit(key, value)) throw new Error('Could not write a null value')
    },
  }),
}))
jest.mock('expo-secure-store', () => ({
  getItemAsync: async (key: string) => mockPhone.memory.get(key) ?? null,
  setItemAsync: async (key: string, value: string) => void mockPhone.commit(key, value),
  async deleteItemAsync(key: string) {
    if (!mockPhone.commit(key, null)) throw new Error('Could not delete the item')
  },
}))

test('a value for which the disk has no room is refused, and the old one stands', async () => {
  await secureStore.write('todo', 'tea')
  expect(mockPhone.diskWrites).toBe(1)
  mockPhone.room = 100
  // 150 characters exceed the room of 100, so memory holds the new text and the disk the old until
  // the failed write puts 'tea' back. Without that, the next read would give the refused value.
  await expect(secureStore.write('todo', 'tea'.repeat(50))).rejects.toThrow()
  await expect(secureStore.write('notes', 'x'.repeat(200_000))).rejects.toThrow()
  expect(await secureStore.read('todo')).toBe('tea')
  expect(await secureStore.read('notes')).toBeNull()
  expect([...mockPhone.disk]).toEqual([['todo', 'tea']])
  await secureStore.write('todo', 'coffee')
  expect([...mockPhone.disk]).toEqual([['todo', 'coffee']])
})
