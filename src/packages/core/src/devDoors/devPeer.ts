import type { Transport } from '../bridge'
import { encoded } from '../http'
import { toolingPeer } from '../machines/runnerPeers'
import { asSent, maybe } from '../read'

/** A runner as it is asked about script runs and debug sessions. Its answers come as sent. */
export function devPeer(base: string, token: string, transport?: Transport) {
  const runner = toolingPeer(base, token, transport)
  return {
    ask: (method: string, path: string, body?: object) =>
      runner.json(method, path, { body, read: maybe(asSent<unknown>) }),
    /** The token goes into the address, since an event source can send no header. */
    streamUrl: (path: string) => `${runner.base}${path}/stream${token && encoded`?token=${token}`}`,
  }
}
