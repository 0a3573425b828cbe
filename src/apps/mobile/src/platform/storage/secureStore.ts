import { requireNativeModule } from 'expo'
import * as SecureStore from 'expo-secure-store'
import { randomId } from '../random'
import { withLongValues } from './longValues'
import type { TextStore } from './store'

interface NativeStore {
  setValueWithKeyAsync(value: string | null, key: string, options: object): Promise<void>
}

/**
 * The package does not tell when the disk did not take a value, which is then there until the app ends. Taking away an
 * entry that never was does tell: it writes whatever the disk still lacks, which after a good write is nothing.
 */
const demandKept = () =>
  requireNativeModule<NativeStore>('ExpoSecureStore').setValueWithKeyAsync(null, 'corvane.nothing', {})

/** The device's secure store: entries are readable while the device is unlocked. */
export const secureStore: TextStore = withLongValues(
  {
    read: (key) => SecureStore.getItemAsync(key),
    write: async (key, value) => {
      await SecureStore.setItemAsync(key, value)
      await demandKept()
    },
    remove: (key) => SecureStore.deleteItemAsync(key),
  },
  () => randomId().replaceAll('-', '').slice(0, 12),
)

/** Stores a short text before it returns, without waiting its turn: for a process that is about to end. */
export const writeSecureNow = (key: string, value: string): void => SecureStore.setItem(key, value)
