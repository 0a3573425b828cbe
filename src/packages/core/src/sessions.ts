import { bridgedFetch, type Transport } from './bridge'
import { baseOf, bearer, readAnswer, readBody, refusalText } from './http'
import { fieldsOf, listOf, textOf } from './json'

export type DeviceKind = 'desktop' | 'mobile' | 'web' | 'unknown'

/** What a User-Agent text tells of the device behind a session; names are empty when it does not tell. */
export interface UserAgentDescription {
  kind: DeviceKind
  platform: string
  client: string
  label: string
}

// The first pattern that fits wins in both tables: browsers and phones also name the ones they descend from.
const CLIENTS: readonly [RegExp, string][] = [
  [/corvane[ /-]?mobile/i, 'Corvane Mobile'],
  [/corvane[ /-]?desktop|tauri/i, 'Corvane Desktop'],
  [/corvane/i, 'Corvane'],
  [/electron/i, 'Electron'],
  [/\bedga?\//i, 'Edge'],
  [/\b(opr|opera)\//i, 'Opera'],
  [/\byabrowser\//i, 'Yandex'],
  [/\bbrave\//i, 'Brave'],
  [/\b(firefox|fxios)\//i, 'Firefox'],
  [/\b(crios|chrome)\//i, 'Chrome'],
  [/\bsafari\//i, 'Safari'],
  [/\bokhttp\//i, 'Android app'],
  [/\bcfnetwork\//i, 'Apple app'],
  [/\b(curl|wget)\//i, 'command line'],
]

const PLATFORMS: readonly [RegExp, string, DeviceKind][] = [
  [/\bipad\b/i, 'iPadOS', 'mobile'],
  [/\b(iphone|ipod)\b/i, 'iOS', 'mobile'],
  [/\bandroid\b/i, 'Android', 'mobile'],
  [/\bwatch(os)?\b/i, 'watchOS', 'mobile'],
  [/\b(windows nt|win64)\b/i, 'Windows', 'web'],
  [/\b(mac os x|macintosh)\b/i, 'macOS', 'web'],
  [/\bcros\b/i, 'ChromeOS', 'web'],
  [/\b(linux|x11)\b/i, 'Linux', 'web'],
]

const CLIENT_KINDS: ReadonlyMap<string, DeviceKind> = new Map([
  ['Corvane Desktop', 'desktop'],
  ['Electron', 'desktop'],
  ['Corvane Mobile', 'mobile'],
  ['Android app', 'mobile'],
])

/** Reads the platform and the client out of a User-Agent text. */
export function describeUserAgent(userAgent: string | null | undefined): UserAgentDescription {
  const text = userAgent ?? ''
  const client = CLIENTS.find(([pattern]) => pattern.test(text))?.[1] ?? ''
  const [, platform, usualKind] = PLATFORMS.find(([pattern]) => pattern.test(text)) ?? [null, '', 'unknown']
  return {
    kind: /\belectron\//i.test(text) ? 'desktop' : (CLIENT_KINDS.get(client) ?? usualKind),
    platform,
    client,
    label: [platform, client].filter(Boolean).join(' · ') || 'unrecognised device',
  }
}

/** This deployment keeps no list of sessions. */
export class SessionsUnavailable extends Error {
  override name = 'SessionsUnavailable'
  constructor(message = 'this deployment cannot list your signed-in devices') {
    super(message)
  }
}

async function askService(
  base: string,
  token: string,
  [method, path]: [method: string, path: string],
  unavailable: readonly number[],
  transport: Transport,
): Promise<Response> {
  const headers = bearer(token)
  const response = await transport(baseOf(base) + path, { method, credentials: 'include', headers })
  if (response.ok) return response
  const body = await readBody(response)
  if (unavailable.includes(response.status)) throw new SessionsUnavailable(textOf(fieldsOf(body).message))
  throw new Error(refusalText(body) ?? `Session service returned ${response.status}`)
}

/** The signed-in sessions of the account, as the service sends them. */
export async function listSessions(
  base: string,
  token: string,
  transport: Transport = bridgedFetch,
): Promise<unknown[]> {
  const response = await askService(base, token, ['GET', '/api/sessions'], [404, 503], transport)
  return listOf(fieldsOf(await readAnswer(response)).sessions)
}

export async function revokeSession(
  base: string,
  token: string,
  id: string,
  transport: Transport = bridgedFetch,
): Promise<void> {
  await askService(base, token, ['DELETE', `/api/sessions/${encodeURIComponent(id)}`], [503], transport)
}

/** Signs out every session of the account but the caller's. */
export async function signOutEverywhere(
  base: string,
  token: string,
  transport: Transport = bridgedFetch,
): Promise<void> {
  await askService(base, token, ['POST', '/api/sessions/everywhere'], [503], transport)
}

/** The device tokens of the account, as the service sends them. */
export async function listDeviceTokens(
  base: string,
  token: string,
  transport: Transport = bridgedFetch,
): Promise<unknown[]> {
  const response = await askService(base, token, ['GET', '/api/device-tokens'], [404, 503], transport)
  return listOf(fieldsOf(await readAnswer(response)).tokens)
}

export async function revokeDeviceToken(
  base: string,
  token: string,
  id: string,
  transport: Transport = bridgedFetch,
): Promise<void> {
  await askService(base, token, ['DELETE', `/api/device-tokens/${encodeURIComponent(id)}`], [503], transport)
}
