import type { Transport } from '@corvane/core/bridge'
import { http } from '../http'
import { createEventReader, type ServerEvent } from './eventStreamReader'

/** Why an event stream is over. */
export type StreamEnd =
  /** The peer answered with a failure; status 0 when nothing answered. */
  | { kind: 'refused'; status: number }
  | { kind: 'broken'; error: Error }
  /** The peer ended the stream, after all its events were handed over. */
  | { kind: 'closed' }

export interface EventStreamHandlers {
  onOpen?: () => void
  /** Called for any data, also for the comments that a server sends to keep the connection open. */
  onAlive?: () => void
  onEvent: (event: ServerEvent) => void
  onEnd: (end: StreamEnd) => void
}

/**
 * Opens an event stream, once: a lost one is not opened again. Nothing is reported after `onEnd`, after the
 * request's signal has aborted, or after the returned function was called, which closes the connection.
 */
export function openEventStream(
  url: string,
  request: RequestInit,
  { onOpen, onAlive, onEvent, onEnd }: EventStreamHandlers,
  transport: Transport = http,
): () => void {
  // Only an abort closes the connection at once: on the phone, a cancelled body stays open until more data comes.
  const connection = new AbortController()
  const { signal } = request
  const close = () => {
    signal?.removeEventListener('abort', close)
    connection.abort()
  }
  const end = (how: StreamEnd) => {
    if (connection.signal.aborted) return
    close()
    onEnd(how)
  }

  const read = async () => {
    let response: Response
    try {
      response = await transport(url, { ...request, signal: connection.signal })
    } catch {
      return end({ kind: 'refused', status: 0 })
    }
    if (connection.signal.aborted) return
    if (!response.ok) return end({ kind: 'refused', status: response.status })
    onOpen?.()
    const events = createEventReader((event) => {
      if (!connection.signal.aborted) onEvent(event)
    })
    const decoder = new TextDecoder()
    const body = response.body?.getReader()
    for (let piece = await body?.read(); piece?.value; piece = await body?.read()) {
      if (connection.signal.aborted) return
      onAlive?.()
      events.push(decoder.decode(piece.value, { stream: true }))
    }
    events.end()
    end({ kind: 'closed' })
  }

  if (signal?.aborted) close()
  else {
    signal?.addEventListener('abort', close)
    read().catch((error) =>
      end({ kind: 'broken', error: error instanceof Error ? error : new Error(String(error)) }),
    )
  }
  return close
}
