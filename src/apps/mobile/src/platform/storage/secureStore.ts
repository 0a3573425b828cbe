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

/** Stores a short text before it returns, without waiting its turn: for a process that is about to end. */
export const writeSecureNow = (key: string, value: string): void => SecureStore.setItem(key, value)
