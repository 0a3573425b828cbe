import type { Transport } from '@corvane/core/bridge'
import { createEventParser } from '@corvane/core/eventStream'
import { openEventStream, type StreamEnd } from '../../platform/streams/eventStream'
import { type ChatStreamEvent, chatStreamEvent } from './chatEvents'

/** An answer may take any time, but a connection that died on a change of network only ever falls silent. */
const SILENCE_LIMIT_MS = 180_000

interface ChatStreamOptions {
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
  let silence: ReturnType<typeof setTimeout> | undefined
  const finish = () => {
    clearTimeout(silence)
    isOver = true
    wake()
  }
  const watchSilence = () => {
    clearTimeout(silence)
    silence = setTimeout(() => {
      close()
      waiting.push({ type: 'error', message: 'SSE timeout' })
      finish()
    }, SILENCE_LIMIT_MS)
  }
  watchSilence()
  const parser = createEventParser((value) => {
    const event = chatStreamEvent(value)
    if (!event) return
    waiting.push(event)
    wake()
  })
  const close = openEventStream(
    url,
    { method: 'POST', headers, body: JSON.stringify(request), credentials: 'include', signal },
    {
      onAlive: watchSilence,
      onEvent: ({ name, data }) => {
        if (name === 'message') parser.push(`data: ${data}\n\n`)
      },
      onEnd: (end) => {
        if (end.kind !== 'closed') waiting.push({ type: 'error', message: messageOf(end) })
        finish()
      },
    },
    transport,
  )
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
          await new Promise<void>((resolve) => {
            wake = resolve
          })
        }
      }
    } finally {
      signal?.removeEventListener('abort', finish)
      finish()
      close()
    }
  }
  return read()
}

function messageOf(end: Exclude<StreamEnd, { kind: 'closed' }>): string {
  return end.kind === 'broken' ? end.error.message : `SSE error (xhr ${end.status})`
}
