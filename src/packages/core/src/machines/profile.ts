import { bridgedFetch, type Transport } from '../bridge'
import { jsonRequest } from '../http'
import { fieldsOf, textOf, withoutGaps } from '../json'
import {
  askDoor,
  type Door,
  type DoorAnswer,
  doorAddress,
  type LocalDoorRefusal,
  localDoorRefusal,
} from './doors'

export type Privacy = 'personal' | 'work'

const CLAUDE_AUTH_MODES = ['account', 'keychain-login', 'api-key', 'none'] as const

/** How the Claude Code command-line tool of a machine is signed in. */
export interface ClaudeAuth {
  mode: (typeof CLAUDE_AUTH_MODES)[number]
  account?: string
  bought?: string
  /** What the machine's managed settings prescribe. */
  managed: { present: boolean; forceLoginMethod?: string; forceLoginOrgUUID?: string }
}

export type ProfileAnswer<T> = DoorAnswer<T, 'too_old' | 'local_only' | 'unreachable' | 'failed'>

const profileDoor = <T>(read: (body: unknown) => T | null): Door<T, LocalDoorRefusal> => ({
  refusal: localDoorRefusal,
  fallback: 'runner answered',
  read,
})

function readPrivacy(body: unknown): Privacy | null {
  const { privacy } = fieldsOf(body)
  return privacy === 'personal' || privacy === 'work' ? privacy : null
}

function readAuth(body: unknown): ClaudeAuth | null {
  const auth = fieldsOf(body)
  const managed = fieldsOf(auth.managed)
  const mode = CLAUDE_AUTH_MODES.find((known) => known === auth.mode)
  if (!mode) return null
  return withoutGaps({
    mode,
    account: textOf(auth.account),
    bought: textOf(auth.bought),
    managed: withoutGaps({
      present: managed.present === true,
      forceLoginMethod: textOf(managed.forceLoginMethod),
      forceLoginOrgUUID: textOf(managed.forceLoginOrgUUID),
    }),
  })
}

export function readMachineProfile(
  base: string,
  token: string,
  transport: Transport = bridgedFetch,
): Promise<ProfileAnswer<Privacy>> {
  return askDoor(doorAddress(base, '/machine/profile'), token, {}, profileDoor(readPrivacy), transport)
}

/** Changes a machine's privacy and gives the one in force afterwards. */
export function writeMachineProfile(
  base: string,
  token: string,
  privacy: Privacy,
  transport: Transport = bridgedFetch,
): Promise<ProfileAnswer<Privacy>> {
  const address = doorAddress(base, '/machine/profile')
  return askDoor(address, token, jsonRequest('PUT', { privacy }), profileDoor(readPrivacy), transport)
}

export function readClaudeAuth(
  base: string,
  token: string,
  transport: Transport = bridgedFetch,
): Promise<ProfileAnswer<ClaudeAuth>> {
  return askDoor(doorAddress(base, '/machine/claude-auth'), token, {}, profileDoor(readAuth), transport)
}
