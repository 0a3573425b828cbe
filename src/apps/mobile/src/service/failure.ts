import type { Fields } from '@corvane/core/json'
import { Refusal } from '@corvane/core/refusal'

/** A failure whose message is written for the person and may be shown unchanged. */
export class Said extends Refusal {
  override name = 'Said'
}

/** Whether a request that failed may have done its work all the same: no answer came, or only a part of one. */
export const mayHaveArrived = (failure: unknown): boolean =>
  !(failure instanceof Refusal) || failure.status < 400 || failure.status === 502 || failure.status === 504

/** A call to a machine that failed: at the machine itself, or at the hub that relays to it. */
export class NodeRelayError extends Refusal {
  /** The hub refuses to relay a path that the machine does not allow. */
  static readonly BLOCKED = 'proxy_path_not_allowed'

  override name = 'NodeRelayError'

  constructor(code: string, status: number, message = '', body?: Fields) {
    super(message || code, { code, status, body })
  }
}

const RELAY_TEXTS = {
  [NodeRelayError.BLOCKED]: 'conn.err.lanesBlocked',
  node_offline: 'conn.err.offline',
  node_timeout: 'conn.err.timeout',
  node_busy: 'conn.err.tooMany',
  lanes_unconfigured: 'conn.err.noLanes',
  tenant_required: 'conn.err.needOrg',
  wake_no_mac: 'conn.err.wakeNoMac',
  wake_no_peer: 'conn.err.wakeNoPeer',
  wake_failed: 'conn.err.wakeFailed',
} as const

type RelayKey = (typeof RELAY_TEXTS)[keyof typeof RELAY_TEXTS]

const keyOfCode = new Map<string, RelayKey>(Object.entries(RELAY_TEXTS))

const logged = new WeakSet<object>()

/** Logs a failure, once however many screens show it. */
export function logFailure(scope: string, failure: unknown): void {
  if (typeof failure === 'object' && failure !== null) {
    if (logged.has(failure)) return
    logged.add(failure)
  }
  console.warn(`[${scope}] failed`, failure)
}

/** The text to show for any failure: its own words, the words for its code, or the caller's fallback. */
export function sayFailure<Key extends string>(
  failure: unknown,
  translate: (key: Key | RelayKey) => string,
  fallback: Key,
  scope: string,
): string {
  if (failure instanceof Said && failure.message) return failure.message
  logFailure(scope, failure)
  const known = failure instanceof NodeRelayError ? keyOfCode.get(failure.code) : undefined
  return translate(known ?? fallback)
}
