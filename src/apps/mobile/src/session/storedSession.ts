import { fieldsOf, parseJson } from '@corvane/core/json'
import { serialQueue } from '../platform/serialQueue'
import { secureStore } from '../platform/storage/secureStore'

/** How requests carry the identity: the service's own cookie, or a device or API token. */
export type SessionMode = 'cookie' | 'token'

/** What every way of signing in gives, and what outlives the app. */
export interface StoredSession {
  mode: SessionMode
  token?: string | null
  orgId?: string | null
  email?: string | null
}

const MODE = 'corvane.session.mode'
const TOKEN = 'corvane.session.token'
const ORG = 'corvane.session.org'
const EMAIL = 'corvane.session.email'
const CONSENT = 'corvane.auth.consent-receipt'
/** Not among the session's keys: a browser forgets those with the tab, and must remember this. */
const LEFT = 'corvane.auth.left'
const LEFT_TOKEN = 'corvane.auth.left-token'

/** A session is stored under several keys, so its operations must not overlap. */
const enqueue = serialQueue()

async function put(key: string, value: string | null | undefined): Promise<void> {
  if (value) await secureStore.write(key, value)
  else await secureStore.remove(key)
}

async function removeAll(signal?: AbortSignal): Promise<void> {
  for (const key of [CONSENT, MODE, TOKEN, ORG, EMAIL]) {
    if (!signal?.aborted) await secureStore.remove(key)
  }
}

/**
 * The stored session, or null; one that cannot be used is deleted. After an abort the next operation no longer waits
 * for the read.
 */
export function loadSession(signal?: AbortSignal): Promise<StoredSession | null> {
  return enqueue(async () => {
    const mode = await secureStore.read(MODE)
    const token = await secureStore.read(TOKEN)
    if ((mode !== 'cookie' && mode !== 'token') || (mode === 'token' && !token)) {
      // The signal stops the removal: after a timeout, a newer session may have been stored.
      await removeAll(signal)
      return null
    }
    return { mode, token, orgId: await secureStore.read(ORG), email: await secureStore.read(EMAIL) }
  }, signal)
}

export function saveSession({ mode, token, orgId, email }: StoredSession): Promise<void> {
  return enqueue(async () => {
    const changed: [string, string | null | undefined][] = []
    for (const [key, value] of [
      [TOKEN, token],
      [ORG, orgId],
      [EMAIL, email],
    ] as const) {
      const stored = await secureStore.read(key).catch(() => undefined)
      if (stored !== (value || null)) changed.push([key, value])
    }
    // The app may be ended in between. Without a mode the next start finds nobody, and no mixture of two people.
    if (changed.some(([key]) => key !== ORG)) await secureStore.remove(MODE)
    for (const [key, value] of changed) await put(key, value)
    await put(MODE, mode)
  })
}

/** Deletes the session, and the consent receipt with it: the next account is asked afresh. */
export const clearSession = (): Promise<void> => enqueue(() => removeAll())

/**
 * Remembers that the person signed out while the service did not confirm it: its cookie may still be there,
 * and must not sign them in again.
 */
export const rememberLeaving = (left: boolean): Promise<void> => put(LEFT, left ? 'yes' : null)

export const hasLeft = async (): Promise<boolean> => (await secureStore.read(LEFT)) !== null

/** The device token of somebody who signed out while the service could not be told: it still counts there. */
export const leftToken = (): Promise<string | null> => secureStore.read(LEFT_TOKEN)
export const rememberLeftToken = (token: string | null): Promise<void> => put(LEFT_TOKEN, token)

/** Whether this identity is known, on this device, to have accepted the account terms. */
export async function hasConsentReceipt(identity: string): Promise<boolean> {
  const receipt = await secureStore.read(CONSENT).catch(() => null)
  return fieldsOf(parseJson(receipt ?? '')).email === identity
}

export async function rememberConsentReceipt(identity: string, accepted: boolean): Promise<void> {
  await put(CONSENT, accepted ? JSON.stringify({ email: identity }) : null).catch(() => undefined)
}
