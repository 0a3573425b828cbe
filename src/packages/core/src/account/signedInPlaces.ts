/*
 * Turns two kinds of sign-in, sessions and tokens, into one list of places, and words the effect
 * of signing out everywhere else. signedInPlaces maps both kinds to the same shape, leaves out
 * revoked tokens and sorts the result; everywhereWords then counts such a list by platform,
 * without the current place. Nothing is stored between calls, and the arrays passed in are not
 * changed.
 */
import { describeUserAgent } from '../sessions'

/** Milliseconds since the epoch, or an ISO text. */
type Time = number | string

export interface SignedInSession {
  id: string
  userAgent?: string | null
  createdAt: Time
  updatedAt?: Time | null
  current?: boolean
}

export interface SignedInToken {
  id: string
  name: string
  createdAt: Time
  lastUsedAt?: Time | null
  revokedAt?: Time | null
  current?: boolean
}

/**
 * The prefix in the key, "s:" or "t:", keeps a session and a token with the same id apart in one
 * list.
 */
export interface SignedInPlace {
  key: string
  source: 'session' | 'token'
  id: string
  platform: 'desktop' | 'mobile' | 'web' | 'cli'
  name: string
  lastActive: Time
  current: boolean
}

/**
 * Case and word end matter: "Phone 2" is mobile, while "phone" and "Phones" are cli.
 */
export const tokenPlatform = (name: string): 'mobile' | 'cli' =>
  /^Phone\b/.test(name.trim()) ? 'mobile' : 'cli'

function sessionPlace({
  id,
  userAgent,
  createdAt,
  updatedAt,
  current = false,
}: SignedInSession): SignedInPlace {
  const { kind, label } = describeUserAgent(userAgent)
  const platform = kind === 'unknown' ? 'web' : kind
  return {
    key: `s:${id}`,
    source: 'session',
    id,
    platform,
    name: label,
    lastActive: updatedAt ?? createdAt,
    current,
  }
}

const tokenPlace = ({ id, name, createdAt, lastUsedAt, current = false }: SignedInToken): SignedInPlace => ({
  key: `t:${id}`,
  source: 'token',
  id,
  platform: tokenPlatform(name),
  name: name.trim() || 'a computer',
  lastActive: lastUsedAt ?? createdAt,
  current,
})

/**
 * A time that cannot be parsed gives NaN, which would upset the sort, so it counts as the epoch
 * instead.
 */
const activeMs = ({ lastActive }: SignedInPlace) => new Date(lastActive).getTime() || 0

/** Everywhere the person is signed in: this place first, then the most recently used. */
export const signedInPlaces = (
  sessions: readonly SignedInSession[],
  tokens: readonly SignedInToken[],
): SignedInPlace[] =>
  [...sessions.map(sessionPlace), ...tokens.filter(({ revokedAt }) => !revokedAt).map(tokenPlace)].sort(
    (a, b) => Number(b.current) - Number(a.current) || activeMs(b) - activeMs(a),
  )

const PLACE_WORDS = [
  ['web', 'browser', 'browsers'],
  ['desktop', 'desktop app', 'desktop apps'],
  ['mobile', 'phone', 'phones'],
  ['cli', 'crv on a computer', 'crv on computers'],
] as const

/** What signing out everywhere else will do. */
export function everywhereWords(places: readonly SignedInPlace[]): string {
  // Two other web places and one cli place give "2 browsers" and "1 crv on a computer"; a platform
  // without other places adds nothing.
  const counts = PLACE_WORDS.flatMap(([platform, one, many]) => {
    const count = places.filter((place) => !place.current && place.platform === platform).length
    return count === 0 ? [] : `${count} ${count === 1 ? one : many}`
  })
  if (counts.length === 0) return 'You are signed in only here.'
  return `Signs out ${counts.join(', ')}. This device stays signed in; your computers keep running and their crv asks to sign in again.`
}
