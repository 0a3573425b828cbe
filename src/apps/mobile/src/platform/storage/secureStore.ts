import * as SecureStore from 'expo-secure-store'
import { randomId } from '../random'
import { withLongValues } from './longValues'
import type { TextStore } from './store'

/** The device's secure store: entries are readable while the device is unlocked. */
export const secureStore: TextStore = withLongValues(
  {
    read: (key) => SecureStore.getItemAsync(key),
    write: (key, value) => SecureStore.setItemAsync(key, value),
    remove: (key) => SecureStore.deleteItemAsync(key),
  },
  () => randomId().replaceAll('-', '').slice(0, 12),
)

/** Has stored a short text when it returns, past the queue of its key: for a process that is about to end. */
export const writeSecureNow = (key: string, value: string): void => SecureStore.setItem(key, value)
