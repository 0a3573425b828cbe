import type { Transport } from './bridge'
import { encoded } from './http'
import { type Answer, peer } from './peer'
import { field, fields, filled, rows } from './read'
import { Refusal, type RefusalFacts } from './refusal'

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
  const agent = userAgent ?? ''
  const client = CLIENTS.find(([pattern]) => pattern.test(agent))?.[1] ?? ''
  const [, platform, usualKind] = PLATFORMS.find(([pattern]) => pattern.test(agent)) ?? [null, '', 'unknown']
  return {
    kind: /\belectron\//i.test(agent) ? 'desktop' : (CLIENT_KINDS.get(client) ?? usualKind),
    platform,
    client,
    label: [platform, client].filter(Boolean).join(' · ') || 'unrecognised device',
  }
}

/** This deployment keeps no list of sessions. */
export class SessionsUnavailable extends Refusal {
  override name = 'SessionsUnavailable'
  constructor(message = 'this deployment cannot list your signed-in devices', answer?: RefusalFacts) {
    super(message, answer)
  }
}

const unavailable = (answer: Answer) => new SessionsUnavailable(filled(answer.message), answer)

const refused = (answer: Answer) =>
  answer.status === 503
    ? unavailable(answer)
    : new Refusal(answer.said || `Session service returned ${answer.status}`, answer)

const service = (base: string, token: string, transport?: Transport) =>
  peer({ base, token, transport, credentials: 'include', refused })

/** A missing list means a deployment without one; a missing entry is an ordinary refusal. */
const listed = (name: string) => ({
  read: field(name, rows(fields)),
  refused: (answer: Answer) => (answer.status === 404 ? unavailable(answer) : refused(answer)),
})

/** The signed-in sessions of the account, as the service sends them. */
export const listSessions = (base: string, token: string, transport?: Transport) =>
  service(base, token, transport).json('GET', '/api/sessions', listed('sessions'))

export const revokeSession = (base: string, token: string, id: string, transport?: Transport) =>
  service(base, token, transport).tell('DELETE', encoded`/api/sessions/${id}`)

/** Signs out every session of the account but the caller's. */
export const signOutEverywhere = (base: string, token: string, transport?: Transport) =>
  service(base, token, transport).tell('POST', '/api/sessions/everywhere')

/** The device tokens of the account, as the service sends them. */
export const listDeviceTokens = (base: string, token: string, transport?: Transport) =>
  service(base, token, transport).json('GET', '/api/device-tokens', listed('tokens'))

export const revokeDeviceToken = (base: string, token: string, id: string, transport?: Transport) =>
  service(base, token, transport).tell('DELETE', encoded`/api/device-tokens/${id}`)
