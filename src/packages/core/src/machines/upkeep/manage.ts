/*
 * Reads what a machine's Manage door reports and sends its orders: clean by a plan, change limits,
 * stop a process. The exported calls all go through `manage`, which binds the connection to the
 * machine's proxy and returns a function for one request under `/manage`. Bodies are handed on as
 * sent, without a check of their shape, so the caller must inspect them. The last two functions
 * only word sizes and gains for display.
 */
import type { Transport } from '../../bridge'
import { type Answer, peer } from '../../peer'
import { asSent, or } from '../../read'
import { Refusal } from '../../refusal'
import { nodeProxyURL } from '../nodes'
import { isDoorMissing } from '../runnerErrors'

// What takes room and processes on a machine, and how to get them back.

const NO_MANAGE_DOOR = 'That machine has no Manage door yet. Update it from the card above.'
const MIB = 1024 ** 2
const GIB = 1024 ** 3

/**
 * A 404 alone is not enough to blame an old build: one with the code 'not_found' keeps that word
 * as its message.
 */
function refused(answer: Answer): Refusal {
  return new Refusal(
    isDoorMissing(answer) ? NO_MANAGE_DOOR : answer.said || `The machine answered ${answer.status}`,
    answer,
  )
}

function manage(origin: string, token: string, id: string, transport?: Transport) {
  const base = nodeProxyURL(origin, id)
  const machine = peer({ base, token, transport, credentials: 'include', lenient: true, refused })
  // An answer that cannot be read as data gives null and does not fail, so callers must expect
  // null after a success status.
  return (method: string, path: string, body?: object) =>
    machine.json(method, `/manage${path}`, { body, read: or(asSent<unknown>, null) })
}

export const machineManage = (origin: string, token: string, id: string, transport?: Transport) =>
  manage(origin, token, id, transport)('GET', '')

/**
 * `planId` names the plan to carry out, and the fixed word in `confirm` goes along with it, as
 * 'stop' does when a process is stopped.
 */
export const machineClean = (
  origin: string,
  token: string,
  id: string,
  planId: string,
  transport?: Transport,
) => manage(origin, token, id, transport)('POST', '/clean', { planId, confirm: 'clean' })

export const machineLimits = (
  origin: string,
  token: string,
  id: string,
  limits: object,
  transport?: Transport,
) => manage(origin, token, id, transport)('PATCH', '/limits', limits)

export const machineStopProcess = (
  origin: string,
  token: string,
  id: string,
  pid: number,
  transport?: Transport,
) => manage(origin, token, id, transport)('POST', `/processes/${pid}/stop`, { confirm: 'stop' })

/**
 * Units step by 1024: 1.5 × 1024³ bytes give '1.5 GB', and 1048575, one short of a MIB, stays in
 * bytes.
 */
export function manageSize(bytes: number): string {
  if (bytes >= GIB) return `${(bytes / GIB).toFixed(1)} GB`
  return bytes >= MIB ? `${Math.round(bytes / MIB)} MB` : `${bytes} B`
}

/** What a cleaning plan would give back. */
export function manageFreesLine({ frees, note }: { frees: number; note?: string }): string {
  // The note is used only when nothing would be freed; with a gain above 0 it is ignored.
  return frees > 0 ? `Clean frees ${manageSize(frees)}` : note || 'Nothing here can be given back right now.'
}
