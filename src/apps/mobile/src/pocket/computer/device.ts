import { deviceName } from '../../platform/device'
import { randomId } from '../../platform/random'
import { secureStore } from '../../platform/storage/secureStore'

export const DEVICE_KEY = 'corvane.pocket.device-id'

/** The phone as a computer's pocket door knows it. */
export interface PocketDevice {
  id: string
  name: string
}

const newId = () => `${randomId()}${randomId()}`.replaceAll('-', '')

async function keptId(): Promise<string> {
  const stored = await secureStore.read(DEVICE_KEY)
  if (stored) return stored
  const id = newId()
  await secureStore.write(DEVICE_KEY, id)
  return id
}

let device: Promise<PocketDevice> | undefined

/** When the store fails, the id holds for this process only. */
export function keystoreDevice(): Promise<PocketDevice> {
  device ??= keptId()
    .catch(newId)
    .then((id) => ({ id, name: deviceName() || 'Phone' }))
  return device
}
