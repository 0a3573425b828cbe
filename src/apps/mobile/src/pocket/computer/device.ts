import { deviceName } from '../../platform/device'
import { randomId } from '../../platform/random'
import { secureStore } from '../../platform/storage/secureStore'
import { storedRecord } from '../../platform/storage/storedRecord'

export const DEVICE_KEY = 'corvane.pocket.device-id'

/** The phone as a computer's pocket door knows it. */
export interface PocketDevice {
  id: string
  name: string
}

const newId = () => `${randomId()}${randomId()}`.replaceAll('-', '')

const stored = storedRecord({ store: secureStore, key: DEVICE_KEY, format: 'text', read: String, empty: '' })

let device: Promise<PocketDevice> | undefined

/** When the store fails, the id holds for this process only. */
export function keystoreDevice(): Promise<PocketDevice> {
  device ??= stored
    .update((id) => id || newId())
    .catch(newId)
    .then((id) => ({ id, name: deviceName() || 'Phone' }))
  return device
}
