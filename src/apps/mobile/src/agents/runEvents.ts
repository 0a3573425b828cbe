import { unwrapSseData } from '@corvane/core/agents/runs'
import { field, filled, readJson } from '@corvane/core/read'
import { openEventStream } from '../platform/streams/eventStream'
import { APP_BASE_URL } from '../service/origins'
import { doorMissing, runEventsUrl, streamRequest } from './relayedStreams'

interface RunEventHandlers {
  onLine(line: string): void
  onDone(status: string): void
  /** The text is for logs and fallbacks, in English. */
  onError(text: string): void
  /** The service has no such stream. */
  onMissing(): void
}

/** Follows the output of a run through the service. It ends once: done, with an error or missing. */
export function openRunEvents(node: string, run: string, handlers: RunEventHandlers): () => void {
  const close = openEventStream(runEventsUrl(APP_BASE_URL, node, run), streamRequest(), {
    onEvent({ name, data }) {
      if (name === 'line') handlers.onLine(unwrapSseData(data))
      if (name !== 'done' && name !== 'stream_error') return
      close()
      if (name === 'done') handlers.onDone(unwrapSseData(data))
      else
        handlers.onError(
          readJson(data, field('message', filled)) ?? 'stream lost on the way from the machine',
        )
    },
    onEnd(end) {
      if (end.kind === 'closed') handlers.onError('stream closed before the run finished')
      else if (end.kind === 'broken') {
        // The device's own words lie in the cause.
        const { message, cause } = end.error
        handlers.onError(/time(d )?out/i.test(`${message} ${cause}`) ? 'stream timeout' : message)
      } else if (doorMissing(end.status)) handlers.onMissing()
      else handlers.onError(`stream error (${end.status})`)
    },
  })
  return close
}
