import { fieldsOf, parseJson } from '@corvane/core/json'
import { keepSocket } from '../platform/streams/keptSocket'
import type { Socket, SocketHandlers } from '../platform/streams/socket'
import type { NodeEvent } from './dataPort'

const REDIAL_BASE_MS = 1000
const REDIAL_MAX_MS = 30_000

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
    onText(text) {
      const event = parseJson(text)
      if (isNodeEvent(event)) onEvent(event)
    },
  })
}

function isNodeEvent(value: unknown): value is NodeEvent {
  const { type, kind, deviceId } = fieldsOf(value)
  return type === 'event' && typeof kind === 'string' && typeof deviceId === 'string'
}
