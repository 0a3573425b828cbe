import { createEventParser } from './eventStream'

/** The text of a body as it arrives. The body is cancelled however the reading ends, and by the signal. */
export async function* bodyText(
  body: ReadableStream<Uint8Array>,
  signal?: AbortSignal,
): AsyncGenerator<string> {
  const reader = body.getReader()
  const decoder = new TextDecoder()
  const cancel = () => void reader.cancel().catch(() => {})
  signal?.addEventListener('abort', cancel)
  try {
    while (!signal?.aborted) {
      const { done, value } = await reader.read()
      yield decoder.decode(value, { stream: !done })
      if (done) return
    }
  } finally {
    signal?.removeEventListener('abort', cancel)
    cancel()
  }
}

/** The JSON value of each event-stream frame of a body, as it arrives. */
export async function* bodyEvents(body: ReadableStream<Uint8Array>): AsyncGenerator<unknown> {
  const parsed: unknown[] = []
  const parser = createEventParser((value) => parsed.push(value))
  for await (const piece of bodyText(body)) {
    parser.push(piece)
    yield* parsed.splice(0)
  }
  parser.end()
  yield* parsed
}
