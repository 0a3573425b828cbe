import type { Transport } from '../bridge'
import { baseOf } from '../http'
import { type Answer, peer, type RequestOptions } from '../peer'
import { filled, type Reader, text } from '../read'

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

/** Where the doors of a machine are. Without a base there is no machine, and nothing is sent. */
export interface Machine {
  base: string
  token: string
  transport?: Transport
  credentials?: RequestCredentials
}

/** What an answer means to a family of doors; null leaves it to the door's reader. */
export type DoorRules<Refused extends DoorRefusal> = (answer: Answer) => Refused | null

/**
 * Asks doors that never throw:
 *
 *     runnerDoors(base, token, transport, localRules).ask('GET', '/machine/profile', { read: privacy })
 *
 * Whatever the rules do not name and is no readable success is "unreachable".
 */
export function doors<Refused extends DoorRefusal>(machine: Machine, rules: DoorRules<Refused>) {
  const runner = peer(machine)
  return {
    async ask<T>(
      method: string,
      path: string,
      { read, ...request }: RequestOptions & { read: Reader<T> },
    ): Promise<Refused | DoorAnswer<T, 'unreachable'>> {
      const answer = machine.base.trim() ? await runner.answer(method, path, request).catch(() => null) : null
      const refused = answer && rules(answer)
      if (refused) return refused
      const value =
        answer?.ok && answer.json !== undefined && answer.json !== null ? read(answer.json) : undefined
      return value === undefined ? { kind: 'unreachable' } : { kind: 'ok', value }
    },
  }
}

/** A runner's doors at its base address. A base of slashes alone is none. */
export function runnerDoors<Refused extends DoorRefusal>(
  base: string,
  token: string,
  transport: Transport | undefined,
  rules: DoorRules<Refused>,
) {
  return doors({ base: baseOf(base), token, transport }, rules)
}

/**
 * Any other refusal, in the machine's words or else the fallback and the status. A 5xx without a message comes from the
 * relay and not from the machine, so it gives null.
 */
export function failed(
  { ok, status, body }: Answer,
  fallback: string,
): { kind: 'failed'; message: string } | null {
  if (ok || (status >= 500 && !filled(body.message))) return null
  return { kind: 'failed', message: text(body.message) ?? `${fallback} ${status}` }
}

/** The rules of a door that older runners lack. */
export function runnerRules(answer: Answer): Extract<DoorRefusal, { kind: 'too_old' | 'failed' }> | null {
  return answer.status === 404 ? { kind: 'too_old' } : failed(answer, 'runner answered')
}

/** The rules of the doors that some machines open only to themselves. */
export function localRules(
  answer: Answer,
): Extract<DoorRefusal, { kind: 'too_old' | 'local_only' | 'failed' }> | null {
  const isLocalOnly = answer.status === 403 && answer.code === 'machine_setting_local_only'
  return isLocalOnly ? { kind: 'local_only' } : runnerRules(answer)
}

/** The rules of the doors that the relay opens only to whoever paired the machine. */
export function ownerRules(
  answer: Answer,
): Extract<DoorRefusal, { kind: 'too_old' | 'not_mine' | 'failed' }> | null {
  const { status, code } = answer
  if (status === 404 || (status === 403 && code === 'proxy_path_not_allowed')) return { kind: 'too_old' }
  return status === 403 && code === 'not_your_machine'
    ? { kind: 'not_mine' }
    : failed(answer, 'the machine answered')
}
