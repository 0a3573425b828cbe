import { requireOptionalNativeModule } from 'expo'
import { randomId } from './random'

interface KeepAwake {
  activate(tag: string): Promise<void>
  deactivate(tag: string): Promise<void>
}

const keepAwake = requireOptionalNativeModule<KeepAwake>('ExpoKeepAwake')

/** Keeps the screen from turning off, which would end a recording, until the returned function is called. */
export function keepScreenOn(): () => void {
  const tag = randomId()
  const begun = keepAwake?.activate(tag).catch(() => undefined)
  return () => void begun?.then(() => keepAwake?.deactivate(tag)).catch(() => undefined)
}
