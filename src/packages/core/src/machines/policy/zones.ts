import type { Transport } from '../../bridge'
import { block, flag, maybe, oneOf, or, type Read, record, rows, text } from '../../read'
import { localRules, runnerDoors } from '../doors'

// A zone says what kind of work a folder holds. The data of work and client folders stays on its machine.

export const PERSONAL = 'personal'
export const WORK = 'work'
export const CLIENT_PREFIX = 'client:'

const zoneEntry = record({ prefix: text, zone: text, addedAt: maybe(text) })
export type ZoneEntry = Read<typeof zoneEntry>

const machineZones = block({
  mode: or(oneOf('strict', 'linked'), 'strict'),
  entries: rows(zoneEntry),
  /** On a machine whose map cannot be trusted, everything is work. */
  trusted: or(flag, true),
})
export type MachineZones = Read<typeof machineZones>

export const validZone = (zone: string): boolean =>
  zone === PERSONAL || zone === WORK || (zone.startsWith(CLIENT_PREFIX) && zone !== CLIENT_PREFIX)

export const zoneStrength = (zone: string): 0 | 1 => (zone === PERSONAL ? 0 : 1)

const stricter = (zone: string, other: string) => (zoneStrength(other) > zoneStrength(zone) ? other : zone)

const trimPath = (path: string) => path.trim().replace(/[/\\]+$/, '')

function separatorOf(prefix: string): string {
  const trimmed = trimPath(prefix)
  // Trimming takes the only separator of a root, and a root covers its whole disk.
  const telling = /^([a-z]:)?$/i.test(trimmed) ? prefix : trimmed
  return telling.includes('\\') && !telling.includes('/') ? '\\' : '/'
}

/** The zone of the longest prefix that holds the folder; of two equally long ones the earlier. */
export function folderZone(entries: readonly ZoneEntry[], path: string): string {
  const folder = trimPath(path)
  let best = { zone: PERSONAL, length: -1 }
  for (const entry of entries) {
    const prefix = trimPath(entry.prefix)
    const holds = folder === prefix || folder.startsWith(prefix + separatorOf(entry.prefix))
    if (holds && prefix.length > best.length) best = { zone: entry.zone, length: prefix.length }
  }
  return best.zone
}

type KnownZones = MachineZones | null | undefined

/** The zone that applies to work in a folder: its own, unless that of the machine is stricter. */
export function zoneFor(zones: KnownZones, machineZone: string | null | undefined, path: string): string {
  if (zones?.trusted === false) return WORK
  return stricter(folderZone(zones?.entries ?? [], path), machineZone || PERSONAL)
}

export function strictestZone(zones: KnownZones, machineZone?: string | null): string {
  if (zones?.trusted === false) return WORK
  return (zones?.entries ?? []).reduce((zone, entry) => stricter(zone, entry.zone), machineZone || PERSONAL)
}

export function zoneLabel(zone: string): string {
  const name = zone.startsWith(CLIENT_PREFIX) ? zone.slice(CLIENT_PREFIX.length) : zone
  return name.charAt(0).toUpperCase() + name.slice(1) || 'Client'
}

const askZones = (base: string, token: string, transport: Transport | undefined, change?: object) =>
  runnerDoors(base, token, transport, localRules).ask(change ? 'PUT' : 'GET', '/machine/zones', {
    body: change,
    read: machineZones,
  })

export const readMachineZones = (base: string, token: string, transport?: Transport) =>
  askZones(base, token, transport)

export const writeMachineZone = (
  base: string,
  token: string,
  prefix: string,
  zone: string,
  transport?: Transport,
) => askZones(base, token, transport, { prefix, zone })

export const writeMachineZoneMode = (
  base: string,
  token: string,
  mode: MachineZones['mode'],
  transport?: Transport,
) => askZones(base, token, transport, { mode })
