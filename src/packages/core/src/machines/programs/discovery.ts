import type { Transport } from '../../bridge'
import { block, field, isTrue, maybe, oneOf, or, type Read, record, rows, text } from '../../read'
import { companion } from '../companion'

// With the person's consent, the companion looks for AI provider keys that are on the machine already.

const discoveredKey = record({
  provider: text,
  source: or(oneOf('file', 'env'), 'env'),
  machine: or(text, ''),
  /** Never more than four characters of a key, whatever the machine sends. */
  maskedTail: (value) => text(value)?.slice(-4) ?? '',
  /** Where it was found; names the key in a request to lend it. */
  origin: text,
  /** It is lent to the machine's tools. */
  used: isTrue,
  mayBeWork: maybe((value) => (value ? true : undefined)),
})
export type DiscoveredKey = Read<typeof discoveredKey>

const consent = or(oneOf('look', 'not_now', 'unasked'), 'unasked')

export const readDiscover = block({
  machine: or(text, ''),
  consent: block({ keys: consent, shell: consent }),
  found: rows(discoveredKey),
  envEmpty: isTrue,
})
export type DiscoverState = Read<typeof readDiscover>

export const NO_DISCOVERY: DiscoverState = readDiscover({})

const discover =
  (base: string, token: string, transport?: Transport) =>
  async (method: string, path: string, body?: object) =>
    readDiscover(await companion(base, token, transport).ask(method, path, { body }))

export const listDiscovered = (base: string, token: string, transport?: Transport) =>
  discover(base, token, transport)('GET', '/companion/discover')

export const answerDiscoverConsent = (
  base: string,
  token: string,
  scope: 'keys' | 'shell',
  answer: 'look' | 'not_now',
  transport?: Transport,
) => discover(base, token, transport)('POST', '/companion/discover/consent', { scope, answer })

/** Lends a found key to the machine's tools, or with `off` takes it back. */
export const lendDiscoveredKey = (
  base: string,
  token: string,
  { provider, origin }: Pick<DiscoveredKey, 'provider' | 'origin'>,
  off = false,
  transport?: Transport,
) =>
  discover(base, token, transport)('POST', '/companion/discover/use', {
    provider,
    origin,
    ...(off && { off }),
  })

const keysFound = field('keysFound', rows(discoveredKey))

/** The keys that machines have announced, in the order of the announcements. */
export const announcedKeys = (announcements?: Record<string, unknown> | null): DiscoveredKey[] =>
  Object.values(announcements ?? {}).flatMap((announcement) => keysFound(announcement))
