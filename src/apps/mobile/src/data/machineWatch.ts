import { keepSocket } from '@corvane/core/keptSocket'
import { oneOf, readJson, record, text } from '@corvane/core/read'
import type { Socket, SocketHandlers } from '../platform/streams/socket'
import type { NodeEvent } from './port/dataPort'

const REDIAL_BASE_MS = 1000
const REDIAL_MAX_MS = 30_000

const nodeEvent = record({ type: oneOf('event'), kind: text, deviceId: text }, { keepRest: true })

/** The pause before dialling again, after so many closes in a row. */
export function redialPause(closes: number): number {
  return Math.min(REDIAL_MAX_MS, REDIAL_BASE_MS * 2 ** Math.min(closes, 5))
}

/** Follows the machine events of the service until the returned function is called. */
export function watchMachines(
  dial: (handlers: SocketHandlers) => Socket,
  onEvent: (event: NodeEvent) => void,
): () => void {
  return keepSocket(dial, redialPause, {
    onText(frame) {
      const event = readJson(frame, nodeEvent)
      if (event) onEvent(event)
    },
  })
}
