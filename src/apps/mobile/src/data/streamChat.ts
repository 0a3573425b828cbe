/*
 * Turns a pushed event stream into an async generator that the caller pulls from. The request is
 * opened when `streamChat` is called, before the first read. Parsed events go into a queue, and
 * the reader takes them out in order, sleeping when it is empty. The stream's end and an abort
 * both set the same flag, and the reader stops only when that flag is set and the queue is empty.
 */
import type { Transport } from '@corvane/core/bridge'
import { createEventParser } from '@corvane/core/eventStream'
import { fieldsOf } from '@corvane/core/json'
import { openEventStream, type StreamEnd } from '../platform/streams/eventStream'

export interface BlockCard {
  id: string
  name: string
  category?: string
  side?: 'pure' | 'effect'
  draft?: boolean
}

export interface QuickReply {
  id: string
  label: string
  prompt: string
}

/** One event of the assistant's answer, as the service sends it. */
export type ChatStreamEvent =
  | { type: 'text'; delta: string }
  | { type: 'suggest'; blocks: BlockCard[] }
  | { type: 'choices'; items: QuickReply[] }
  | { type: 'run'; tasks: { blockId: string; side: string }[] }
  | { type: 'tool'; phase: 'start' | 'end'; name: string; summary: string }
  | { type: 'artifact'; artifact: { title: string; media: string; size?: number; text?: string } }
  | { type: 'validation'; ok: boolean; gaps: { reason: string }[] }
  | { type: 'error'; message: string }
  | { type: 'graph' }
  | { type: 'done' }

export interface ChatStreamOptions {
  url: string
  headers: Record<string, string>
  /** Sent as JSON. */
  request: unknown
  signal?: AbortSignal
}

/**
 * Asks the assistant and gives the events of its answer, up to "done". A failure is one last event of type
 * "error"; an abort just ends the answer.
 */
export function streamChat(
  { url, headers, request, signal }: ChatStreamOptions,
  transport?: Transport,
): AsyncGenerator<ChatStreamEvent, void, void> {
  const waiting: ChatStreamEvent[] = []
  let isOver = false
  let wake = () => {}
  const finish = () => {
    isOver = true
    wake()
  }
  const parser = createEventParser((value) => {
    // A value without a string `type` is dropped here; the other fields are not checked before the
    // cast.
    if (typeof fieldsOf(value).type !== 'string') return
    waiting.push(value as ChatStreamEvent)
    wake()
  })
  const close = openEventStream(
    url,
    { method: 'POST', headers, body: JSON.stringify(request), credentials: 'include', signal },
    {
      onEvent: ({ name, data }) => {
        // The data arrives already unwrapped, so it is framed again as one complete event for the
        // parser.
        if (name === 'message') parser.push(`data: ${data}\n\n`)
      },
      onEnd: (end) => {
        if (end.kind !== 'closed') waiting.push({ type: 'error', message: messageOf(end) })
        finish()
      },
    },
    transport,
  )
  // A signal that has already aborted does not fire "abort" again, so without this line the reader
  // could wait forever.
  if (signal?.aborted) finish()
  signal?.addEventListener('abort', finish)

  async function* read(): AsyncGenerator<ChatStreamEvent, void, void> {
    try {
      while (waiting.length > 0 || !isOver) {
        const event = waiting.shift()
        if (event?.type === 'done') close()
        if (event) yield event
        if (event?.type === 'done') return
        if (!event) {
          // Nothing is awaited between the empty `shift()` and this assignment, so no event can
          // slip in unnoticed.
          await new Promise<void>((resolve) => {
            wake = resolve
          })
        }
      }
    } finally {
      // Also runs when the caller leaves its loop early, which ends the request.
      signal?.removeEventListener('abort', finish)
      close()
    }
  }
  return read()
}

function messageOf(end: Exclude<StreamEnd, { kind: 'closed' }>): string {
  // A status of 502 gives "SSE error (xhr 502)".
  return end.kind === 'broken' ? end.error.message : `SSE error (xhr ${end.status})`
}
