import { MAX_GUEST_NAME_CHARS } from './limits'

// People without an account, who come into a room through its web page.

export const GUEST_COOKIE = 'crv.guest'
const ACTOR_PREFIX = 'guest:'

export interface Guest {
  id: string
  name: string
}

/** Cuts a name to its limit, but not through an emoji: half of one cannot be written into an address. */
export const cutGuestName = (name: string): string =>
  name.slice(0, MAX_GUEST_NAME_CHARS).replace(/[\ud800-\udbff]$/, '')

export const cleanGuestName = (value: unknown): string =>
  typeof value === 'string' ? cutGuestName(value.replace(/\s+/g, ' ').trim()) : ''

export const guestFallbackName = (n: number): string => `Guest ${Math.max(1, Math.floor(n) || 1)}`

export function guestDisplayName(name: unknown, word = 'guest'): string {
  const clean = cleanGuestName(name)
  return clean ? `${clean} (${word})` : guestFallbackName(1)
}

export const guestActor = (id: string): string => ACTOR_PREFIX + id
export const isGuestActor = (actor: string): boolean => actor.startsWith(ACTOR_PREFIX)

export const formatGuestCookie = ({ id, name }: Guest): string => `${id}.${encodeURIComponent(name)}`

/** The guest that a cookie header names; only its first guest cookie counts. */
export function parseGuestCookie(header: string | null | undefined): Guest | null {
  const cookie = header
    ?.split(';')
    .map((part) => part.trim())
    .find((part) => part.startsWith(`${GUEST_COOKIE}=`))
  const [id = '', ...name] = cookie?.slice(GUEST_COOKIE.length + 1).split('.') ?? []
  if (!/^[0-9a-f]{8,64}$/.test(id)) return null
  try {
    return { id, name: cleanGuestName(decodeURIComponent(name.join('.'))) }
  } catch {
    return { id, name: '' }
  }
}

/** What a web page has and the phone lacks. */
const page = globalThis as unknown as {
  crypto: { getRandomValues(bytes: Uint8Array): Uint8Array }
  document?: { cookie: string }
}

export function newGuestId(): string {
  const bytes = page.crypto.getRandomValues(new Uint8Array(16))
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

export const readGuestSession = (header = page.document?.cookie): Guest | null => parseGuestCookie(header)
