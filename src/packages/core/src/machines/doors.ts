import type { Transport } from '../bridge'
import { baseOf, bearer, joinHeaders, readBody } from '../http'
import { fieldsOf, textOf } from '../json'

/** Why a door of a machine gave no value. */
export type DoorRefusal =
  | { kind: 'unreachable' }
  /** The machine runs a build that lacks this door. */
  | { kind: 'too_old' }
  | { kind: 'failed'; message: string }
  /** Can be read or changed only on the machine itself. */
  | { kind: 'local_only' }
  /** The machine belongs to whoever paired it. */
  | { kind: 'not_mine' }
  | { kind: 'asleep' }
  | { kind: 'unpaired'; message: string }
  | { kind: 'absent' }
  /** The conversation is open in a terminal on the machine. */
  | { kind: 'session_live' }
  | { kind: 'forbidden'; reason: string }
  | { kind: 'refused'; code: string; message: string }
  | { kind: 'already_adopted'; chatId: string }
  | { kind: 'not_found' }

/** What a door of a machine answers; its clients never throw. `Kind` names the refusals that this door knows. */
export type DoorAnswer<T, Kind extends DoorRefusal['kind'] = DoorRefusal['kind']> =
  { kind: 'ok'; value: T } | Extract<DoorRefusal, { kind: Kind }>

export interface Door<T, Refusal extends DoorRefusal> {
  /** The refusals that this door knows besides the common ones, by status and error code. */
  refusal(status: number, error: string): Refusal | null
  /** Opens the sentence of a refusal that brings none of its own. */
  fallback: string
  credentials?: RequestCredentials
  /** The answer's value, or null when the body is not what this door gives. */
  read(body: unknown): T | null
}

/** The address of a door below a machine's base; empty when there is no base. */
export function doorAddress(base: string, path: string): string {
  const root = baseOf(base)
  return root && root + path
}

/** Asks one door of a machine and sorts what comes back; an empty address is not asked. */
export async function askDoor<T, Refusal extends DoorRefusal>(
  address: string,
  token: string,
  init: RequestInit,
  door: Door<T, Refusal>,
  transport: Transport,
): Promise<Refusal | DoorAnswer<T, 'unreachable' | 'failed'>> {
  if (!address) return { kind: 'unreachable' }
  const headers = joinHeaders(bearer(token), init.headers)
  const credentials = door.credentials && { credentials: door.credentials }
  let response: Response
  try {
    response = await transport(address, { ...init, ...credentials, headers })
  } catch {
    return { kind: 'unreachable' }
  }
  const body = await readBody(response)
  const { error, message } = fieldsOf(body)
  const refusal = door.refusal(response.status, textOf(error) ?? '')
  if (refusal) return refusal
  if (!response.ok) {
    if (response.status >= 500 && !textOf(message)) return { kind: 'unreachable' }
    const said = typeof message === 'string' ? message : `${door.fallback} ${response.status}`
    return { kind: 'failed', message: said }
  }
  const value = door.read(body)
  return value === null ? { kind: 'unreachable' } : { kind: 'ok', value }
}

export type LocalDoorRefusal = { kind: 'too_old' } | { kind: 'local_only' }

/** The refusals of the doors that some machines open only to themselves. */
export function localDoorRefusal(status: number, error: string): LocalDoorRefusal | null {
  if (status === 404) return { kind: 'too_old' }
  return status === 403 && error === 'machine_setting_local_only' ? { kind: 'local_only' } : null
}
