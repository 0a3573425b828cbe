import { number, or, readJson, record, text, where } from '@corvane/core/read'
import { Platform } from 'react-native'
import { secureStore, writeSecureNow } from '../platform/storage/secureStore'
import { type CrashRecord, crashRecord, sameCrash } from './crashRecord'

const KEY = 'corvane.crash.last.v1'

const storedCrash = record({
  message: text,
  name: or(text, 'Error'),
  stack: or(text, ''),
  route: or(text, ''),
  platform: or(text, ''),
  version: or(text, ''),
  build: or(text, ''),
  at: or(
    where(number, (at) => !Number.isNaN(new Date(at).getTime())),
    0,
  ),
})

let writes = 0

/** Replaces the stored crash of before. */
export async function rememberCrash(crash: CrashRecord): Promise<void> {
  writes += 1
  await secureStore.write(KEY, JSON.stringify(crash)).catch(() => undefined)
}

/** The process ends right after a fatal error, before an ordinary write would have reached the device. */
function rememberFatalCrash(crash: CrashRecord): void {
  writes += 1
  writeSecureNow(KEY, JSON.stringify(crash))
}

export async function lastCrash(): Promise<CrashRecord | null> {
  return readJson((await secureStore.read(KEY).catch(() => null)) ?? '', storedCrash)
}

/** Deletes the stored crash; with an argument only if it is that one, and not a newer one. Gives false where it did not. */
export async function forgetCrash(only?: CrashRecord): Promise<boolean> {
  if (only) {
    const before = writes
    const stored = await lastCrash()
    if (writes !== before || stored?.at !== only.at || !sameCrash(stored, only)) return false
  }
  return secureStore.remove(KEY).then(
    () => true,
    () => false,
  )
}

export interface CrashBuild {
  version: string
  id: string
}

let isInstalled = false

/** Records the errors that end the app, and hands every error on to whoever handled them before. */
export function installCrashReporter(where: () => string, { version, id }: CrashBuild): void {
  if (isInstalled) return
  isInstalled = true
  // In a browser only the module loader uses the hook: it reports each part that it has yet to fetch as fatal.
  if (Platform.OS === 'web' || typeof ErrorUtils === 'undefined' || !ErrorUtils.setGlobalHandler) return
  const previous = ErrorUtils.getGlobalHandler?.()
  ErrorUtils.setGlobalHandler((error, isFatal) => {
    try {
      if (isFatal)
        rememberFatalCrash(crashRecord(error, { route: where(), platform: 'android', version, build: id }))
    } catch {
      // A crash that cannot be recorded must still reach the platform.
    }
    previous?.(error, isFatal)
  })
}
