/*
 * Lists the TVs that a machine knows, pairs a new one by its host, and sends an action to one of
 * them. Each call builds its path with `tvPath` and asks through `tvDoors`, which binds the shared
 * refusal rules of `tvRules` to the connection. What comes back is either the value that the given
 * reader accepted or a refusal kind, and `tvText` turns such a kind into a sentence for people. An
 * empty node id speaks to the runner at `base` itself, while a filled one takes the same path
 * behind that machine's proxy.
 */
import type { Transport } from '../bridge'
import { baseOf, encoded, parseAddress } from '../http'
import type { Answer } from '../peer'
import {
  field,
  filled,
  isTrue,
  list,
  mapped,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  record,
  rows,
  text,
} from '../read'
import { type DoorAnswer, doors, failed, ownerRules } from './doors'
import { nodeProxyURL } from './nodes'

// A machine is the bridge to the TVs on its own network, and keeps their keys.

const tvInput = mapped(record({ id: text, label: or(text, ''), connected: isTrue }), (input) => ({
  ...input,
  label: input.label || input.id,
}))

/**
 * `id` has no fallback, so nothing can stand in for a missing one; the other fields settle for a
 * default. An unknown or absent `power` word becomes 'error', so a state added on the machine
 * later must be added here too before it can be told apart.
 */
const tvRecord = record({
  id: filled,
  name: or(filled, 'TV'),
  host: or(text, ''),
  model: or(text, ''),
  power: or(oneOf('on', 'asleep', 'unpaired', 'error'), 'error'),
  volume: or(number, 0),
  muted: isTrue,
  /** The app in front. */
  app: or(text, ''),
  apps: rows(record({ id: text, title: text }, { keepRest: true })),
  inputs: rows(tvInput),
  note: maybe(filled),
})
export type TvRecord = Read<typeof tvRecord>

/**
 * The 404 comes first because it has two meanings: with the code 'tv_unknown' the machine did
 * answer and just lacks that TV, and other 404s are left to the owner rules. Below it the two TV
 * codes decide whatever the status is, before the general rules can claim the answer.
 */
function tvRules(answer: Answer) {
  const { status, code, message } = answer
  if (status === 404)
    return code === 'tv_unknown' ? failed(answer, 'the machine answered') : ownerRules(answer)
  if (code === 'tv_asleep') return { kind: 'asleep' as const }
  if (code === 'tv_unpaired')
    return { kind: 'unpaired' as const, message: message || 'the tv does not accept the saved key' }
  return ownerRules(answer)
}

/**
 * An empty node id makes the `&&` yield an empty string, so the path is plain `/tv` plus the
 * suffix. The proxy part is built on an empty origin because the base is added later, by the door
 * or by `tvURL`.
 */
const tvPath = (nodeId: string, suffix = '') => `${nodeId && nodeProxyURL('', nodeId)}/tv${suffix}`

const tvDoors = (base: string, token: string, transport?: Transport) =>
  doors({ base, token, transport, credentials: 'include' }, tvRules)

/** The TV door of a runner, or of a machine behind the service when its id is given. */
export const tvURL = (base: string, nodeId = '', suffix = ''): string => baseOf(base) + tvPath(nodeId, suffix)

export const listTvs = (base: string, token: string, nodeId = '', transport?: Transport) =>
  tvDoors(base, token, transport).ask('GET', tvPath(nodeId), { read: field('tvs', list(tvRecord)) })

export const pairTv = (base: string, token: string, host: string, nodeId = '', transport?: Transport) =>
  tvDoors(base, token, transport).ask('POST', tvPath(nodeId, '/pair'), {
    body: { host: host.trim() },
    read: tvRecord,
  })

/**
 * The id is encoded as one path segment, so a slash in it cannot change the route. Success needs a
 * body whose `ok` is exactly `true`.
 */
export const actOnTv = (
  base: string,
  token: string,
  id: string,
  action: object,
  nodeId = '',
  transport?: Transport,
) =>
  tvDoors(base, token, transport).ask('POST', tvPath(nodeId, encoded`/${id}/act`), {
    body: action,
    read: field('ok', oneOf(true)),
  })

export function tvCanShow(address: string): boolean {
  const url = parseAddress(address.trim())
  return url !== null && /^https?:$/.test(url.protocol) && url.host !== ''
}

/** The sentence for a refusal of the TV door; empty when there is nothing to say. */
export function tvText(
  answer: { kind: DoorAnswer<unknown>['kind']; message?: string },
  name = 'this machine',
): string {
  switch (answer.kind) {
    case 'too_old':
      return `${name} runs a build without the TV door. Update it, then try again.`
    case 'not_mine':
      return `${name} belongs to whoever paired it: only they can use its TV.`
    case 'unreachable':
      return `${name} is not answering right now.`
    case 'asleep':
      return 'The TV is asleep or not in that network. Turn it on first.'
    case 'unpaired':
      return `The TV no longer accepts this machine: pair it again. (${answer.message || 'key refused'})`
    case 'failed':
      return answer.message || 'The TV refused.'
    default:
      return ''
  }
}
