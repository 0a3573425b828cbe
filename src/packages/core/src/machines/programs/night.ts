import type { NightSeed } from '@corvane/mascot/night/seeds'
import type { Transport } from '../../bridge'
import { asSent, field, fields, flag, maybe, or, type Read, record, rows, text } from '../../read'
import { byCodeUnits } from '../../text/codeUnits'
import { programPeer } from './programPeer'

export { drivesFrom } from '@corvane/mascot/night/drives'
export { SEED_THRESHOLD, seedsForNight } from '@corvane/mascot/night/seeds'

const NIGHT_OFF_REASON = 'night shift is off on this machine'

const nightStatus = record({
  enabled: or(flag, true),
  state: or(text, 'awake'),
  reason: or(text, ''),
  paused: (value) => Boolean(value),
  /** The companion's record of the current night. */
  today: maybe(asSent<unknown>),
  workers: or(fields, {}),
})
export type NightStatus = Read<typeof nightStatus>

/** What one past night left. */
const nightShift = record({
  date: or(text, ''),
  status: or(text, ''),
  brief: or(text, ''),
  claims: rows(asSent),
  branches: rows(asSent),
  ledger: rows(asSent),
})
export type NightShift = Read<typeof nightShift>

export const nightOff = (reason: string): NightStatus => ({
  enabled: false,
  state: 'awake',
  reason,
  paused: false,
  workers: {},
})

const night = (base: string, token: string, transport?: Transport) =>
  programPeer('Night', base, token, transport)

export const fetchNightStatus = (base: string, token: string, transport?: Transport) =>
  night(base, token, transport).json('GET', '/companion/night/status', {
    read: nightStatus,
    on: { 503: ({ code, message }) => nightOff(code || message || NIGHT_OFF_REASON) },
  })

/** Newest first; shifts without a date come last. */
export async function fetchNightShifts(
  base: string,
  token: string,
  transport?: Transport,
): Promise<NightShift[]> {
  const shifts = await night(base, token, transport).json('GET', '/companion/night/shifts', {
    read: field('shifts', rows(nightShift)),
  })
  return shifts.sort((a, b) => byCodeUnits(b.date, a.date))
}

const post = (base: string, token: string, transport: Transport | undefined, path: string, body?: object) =>
  night(base, token, transport).json('POST', path, { body, read: or(asSent<unknown>, null) })

export const postNightSeed = (base: string, token: string, line: string, transport?: Transport) =>
  post(base, token, transport, '/companion/night/seeds', { text: line })

export const postNightSeeds = (
  base: string,
  token: string,
  seeds: readonly NightSeed[],
  transport?: Transport,
) => post(base, token, transport, '/companion/night/seeds', { seeds })

export const postNightPause = (base: string, token: string, on: boolean, transport?: Transport) =>
  post(base, token, transport, '/companion/night/pause', { on })

export const postNightSleep = (base: string, token: string, transport?: Transport) =>
  post(base, token, transport, '/companion/night/sleep')

/** Tells the companion that the person is there. */
export const postNightTouch = (base: string, token: string, transport?: Transport) =>
  post(base, token, transport, '/companion/night/touch')
