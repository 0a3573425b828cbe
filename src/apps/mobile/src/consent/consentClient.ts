/*
 * Reads and saves the acceptance of the terms at one path of the service, authenticated by cookie.
 * Checking and saving run under a deadline and turn each unusable answer into an error with a
 * fixed code, while the diagnostics reader gives null instead. Callers can pass another base and
 * transport.
 */
import type { Transport } from '@corvane/core/bridge'
import { type Peer, peer } from '@corvane/core/peer'
import { field, flag, isTrue } from '@corvane/core/read'
import { Platform } from 'react-native'
import { http } from '../platform/http'
import { withDeadline } from '../service/deadline'
import { APP_BASE_URL } from '../service/origins'

const CONSENT_PATH = '/api/consent'

export interface ConsentChoices {
  /** The terms box, which also confirms the age. */
  accepted: boolean
  diagnostics: boolean
  analytics: boolean
}

/** The terms belong to the cookie's account: no token and no workspace go along. */
export const byCookie = (base = APP_BASE_URL, transport: Transport = http) =>
  peer({ base, transport, credentials: 'include' })

/** Whether the person shares diagnostics; null when the service does not tell. */
export const readDiagnosticsChoice = (service: Peer): Promise<boolean | null> =>
  service
    .json('GET', CONSENT_PATH, { read: field('current', field('diagnostics', isTrue)) })
    .catch(() => null)

/**
 * 'web' gives 'pwa'; any other platform, such as 'ios' or 'android', gives 'mobile'.
 */
export const consentSurface = (platform: string) => (platform === 'web' ? 'pwa' : 'mobile')

export const readConsent = (base?: string, transport?: Transport): Promise<{ needed: boolean }> =>
  withDeadline(async (signal) => {
    const { ok, json } = await byCookie(base, transport).answer('GET', CONSENT_PATH, { signal })
    // Must come before the body is read: a 503 is reported as unavailable, not as a malformed
    // answer.
    if (!ok) throw new Error('consent_unavailable')
    const needed = field('needed', flag)(json)
    // Compared with undefined because false is a valid answer, meaning that nothing is needed.
    if (needed === undefined) throw new Error('consent_invalid')
    return { needed }
  })

export async function saveConsent(
  { accepted, diagnostics, analytics }: ConsentChoices,
  base?: string,
  transport?: Transport,
): Promise<void> {
  // Refused before any request goes out, since the body below states acceptance as a fixed true.
  if (!accepted) throw new Error('consent_not_accepted')
  const surface = consentSurface(Platform.OS)
  const body = { termsAccepted: true, ageConfirmed: true, diagnostics, analytics, surface }
  const { ok } = await withDeadline((signal) =>
    byCookie(base, transport).send('POST', CONSENT_PATH, { body, signal, accept: 'any' }),
  )
  // Any failed status ends here, so a caller may take a normal return as saved.
  if (!ok) throw new Error('consent_not_saved')
}
