import { bridgedFetch, type Transport } from '../bridge'
import { fieldsOf, textOf, withoutGaps } from '../json'
import { askDoor, type Door, type DoorAnswer, doorAddress } from './doors'

/** The mode that a runner installs for the machine's Claude Code command-line tool. */
export interface ClaudeModeState {
  claudeVersion?: string
  /** The installed Claude Code is older than the mode needs. */
  isOldClaude: boolean
  isInstalled: boolean
  isEnabled: boolean
  modVersion?: string
  /** The version that the runner carries. */
  sourceVersion?: string
  minVersion?: string
  where: string
  next: string
  reason?: string
}

export type ClaudeModeAnswer<T> = DoorAnswer<T, 'too_old' | 'unreachable' | 'failed'>

const modeDoor = <T>(read: (body: unknown) => T | null): Door<T, { kind: 'too_old' }> => ({
  refusal: (status) => (status === 404 ? { kind: 'too_old' } : null),
  fallback: 'runner answered',
  read,
})

function readState(body: unknown): ClaudeModeState | null {
  const state = fieldsOf(body)
  if (typeof state.isInstalled !== 'boolean') return null
  return withoutGaps({
    claudeVersion: textOf(state.claudeVersion),
    isOldClaude: state.isOldClaude === true,
    isInstalled: state.isInstalled,
    isEnabled: state.isEnabled === true,
    modVersion: textOf(state.modVersion),
    sourceVersion: textOf(state.sourceVersion),
    minVersion: textOf(state.minVersion),
    where: textOf(state.where) ?? '',
    next: textOf(state.next) ?? '',
    reason: textOf(state.reason),
  })
}

function readSaid(body: unknown): string[] | null {
  const { said } = fieldsOf(body)
  return Array.isArray(said) ? said.filter((line) => typeof line === 'string') : null
}

export function readClaudeMode(
  base: string,
  token: string,
  transport: Transport = bridgedFetch,
): Promise<ClaudeModeAnswer<ClaudeModeState>> {
  return askDoor(doorAddress(base, '/claude/mode'), token, {}, modeDoor(readState), transport)
}

/** Installs the mode and gives the lines that the installation said. */
export function installClaudeMode(
  base: string,
  token: string,
  transport: Transport = bridgedFetch,
): Promise<ClaudeModeAnswer<string[]>> {
  const address = doorAddress(base, '/claude/mode')
  return askDoor(address, token, { method: 'POST' }, modeDoor(readSaid), transport)
}

export function removeClaudeMode(
  base: string,
  token: string,
  transport: Transport = bridgedFetch,
): Promise<ClaudeModeAnswer<string[]>> {
  const address = doorAddress(base, '/claude/mode')
  return askDoor(address, token, { method: 'DELETE' }, modeDoor(readSaid), transport)
}
