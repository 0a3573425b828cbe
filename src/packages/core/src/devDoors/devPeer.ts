import type { Transport } from '../bridge'
import { encoded } from '../http'
import { peer } from '../peer'
import { asSent, maybe } from '../read'
import { Refusal } from '../refusal'

/** A runner as it is asked about script runs and debug sessions. Its answers come as sent. */
export function devPeer(base: string, token: string, transport?: Transport) {
  const runner = peer({
    base,
    token,
    transport,
    headers: { 'content-type': 'application/json' },
    refused: (answer) => new Refusal(answer.said || `runner returned ${answer.status}`, answer),
  })
  return {
    ask: (method: string, path: string, body?: object) =>
      runner.json(method, path, { body, read: maybe(asSent<unknown>) }),
    /** The token goes into the address, since an event source can send no header. */
    streamUrl: (path: string) => `${runner.base}${path}/stream${token && encoded`?token=${token}`}`,
  }
}
