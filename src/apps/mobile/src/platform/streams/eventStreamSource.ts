import { openEventStream } from './eventStream'

type Listener = (event: { data?: unknown }) => void

/**
 * An event source in the manner of the web's, for clients that are given one. It never connects again: the end
 * of the stream, however it came, is an "error" event.
 */
export class EventStreamSource {
  private readonly listeners = new Map<string, Listener[]>()
  readonly close: () => void

  constructor(address: string) {
    const tell = (type: string, event: { data?: unknown } = {}) => {
      for (const listener of this.listeners.get(type) ?? []) listener(event)
    }
    this.close = openEventStream(
      address,
      { headers: { accept: 'text/event-stream' } },
      {
        onOpen: () => tell('open'),
        onEvent: ({ name, data }) => tell(name, { data }),
        onEnd: () => tell('error'),
      },
    )
  }

  addEventListener(type: string, listener: Listener): void {
    this.listeners.set(type, [...(this.listeners.get(type) ?? []), listener])
  }
}
