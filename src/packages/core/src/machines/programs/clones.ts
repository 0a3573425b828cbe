/*
 * Lists, creates, switches, removes and ticks the companion's clones, and passes on verdicts about
 * their proposals. The calls that list or change clones share `bookRule`, so each gives a whole
 * `CloneBook` and a caller can replace the one it holds. A 503 counts there as a book that is
 * switched off, not as a failure. Ticks and verdicts go without that rule and read plain fields.
 */
import type { Transport } from '../../bridge'
import { encoded } from '../../http'
import type { Answer } from '../../peer'
import {
  asSent,
  fields,
  filled,
  flag,
  mapped,
  maybe,
  number,
  or,
  type Read,
  record,
  rows,
  text,
} from '../../read'
import { programPeer } from './programPeer'
import { readPulse } from './pulse'

export const CLONES_OFF_REASON = 'clones are off on this machine'
export const CLONE_PARENT_BOKO = 'boko'

/** A further pulse of the companion, which looks after one repository. */
const companionClone = mapped(
  record({
    id: text,
    name: or(text, ''),
    parent: or(filled, CLONE_PARENT_BOKO),
    bornBy: or(text, 'person'),
    bornAt: or(text, ''),
    repo: or(text, ''),
    kinds: rows(asSent),
    enabled: or(flag, true),
    retiredAt: or(asSent<string | number>, null),
    pulse: maybe(fields),
  }),
  (clone) => ({ ...clone, pulse: readPulse({ ...clone.pulse, focus: clone.pulse?.focus ?? clone.repo }) }),
)
/**
 * A pulse that names no focus takes the clone's `repo` as its focus, even when no pulse was sent
 * at all.
 */
export type CompanionClone = Read<typeof companionClone>

/**
 * `reason` is empty while `enabled` is true; a book that is off has no clones and a `maxLive` of
 * 0.
 */
export interface CloneBook {
  enabled: boolean
  reason: string
  clones: CompanionClone[]
  /** The most clones that may run at once. */
  maxLive: number
}

export const clonesOff = (reason: string): CloneBook => ({ enabled: false, reason, clones: [], maxLive: 0 })

/**
 * `sent` holds just `clones` and `maxLive`, so spreading it last cannot undo `enabled`. An answer
 * without `maxLive` gives 8, and a 503 without a code gives the standard reason.
 */
const bookRule = {
  read: mapped(
    record({ clones: rows(companionClone), maxLive: or(number, 8) }),
    (sent): CloneBook => ({ enabled: true, reason: '', ...sent }),
  ),
  on: { 503: ({ code }: Answer) => clonesOff(code || CLONES_OFF_REASON) },
}

const clones = (base: string, token: string, transport?: Transport) =>
  programPeer('Clones', base, token, transport)

export const fetchClones = (base: string, token: string, transport?: Transport) =>
  clones(base, token, transport).json('GET', '/companion/clones', bookRule)

export const postClone = (base: string, token: string, clone: object, transport?: Transport) =>
  clones(base, token, transport).json('POST', '/companion/clones', { ...bookRule, body: clone })

export const deleteClone = (base: string, token: string, id: string, transport?: Transport) =>
  clones(base, token, transport).json('DELETE', encoded`/companion/clones/${id}`, bookRule)

/**
 * Sends the wanted state instead of a toggle, so repeating a call asks for the same state again.
 */
export const postCloneEnabled = (
  base: string,
  token: string,
  id: string,
  on: boolean,
  transport?: Transport,
) =>
  clones(base, token, transport).json('POST', encoded`/companion/clones/${id}/enabled`, {
    ...bookRule,
    body: { on },
  })

/**
 * Gives the answer's fields, not a book, so a caller that shows the list has to fetch it
 * separately.
 */
export const postCloneTick = (base: string, token: string, id: string, transport?: Transport) =>
  clones(base, token, transport).json('POST', encoded`/companion/clones/${id}/tick`, { read: fields })

/** Gives the clone's status after the verdict, as sent. */
export async function postCloneVerdict(
  base: string,
  token: string,
  id: string,
  proposalId: string,
  verdict: string,
  transport?: Transport,
): Promise<unknown> {
  const path = encoded`/companion/clones/${id}/proposals/${proposalId}`
  // The status is handed on unchecked as `unknown`, so the caller must test its form before using
  // it.
  return (await clones(base, token, transport).json('POST', path, { body: { verdict }, read: fields })).status
}
