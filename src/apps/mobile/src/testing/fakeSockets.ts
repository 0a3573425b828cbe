import type { OpenSocket, SocketHandlers } from '../platform/streams/socket'

/** The far end of a socket that the app opened. Wrap its calls in `act` where a screen follows them. */
export class FakeSocket {
  /** What the app sent, bytes as their text. */
  readonly sent: string[] = []
  /** Whether the app closed it. */
  isClosed = false

  constructor(
    readonly url: URL,
    readonly handlers: SocketHandlers,
    readonly headers: Record<string, string>,
  ) {}

  /** What the app sent, as JSON. */
  get frames(): unknown[] {
    return this.sent.map((text) => JSON.parse(text))
  }

  open(): void {
    this.handlers.onOpen?.()
  }

  /** Texts and bytes go as they are, anything else as JSON. */
  say(data: unknown): void {
    if (ArrayBuffer.isView(data)) this.handlers.onBytes?.(data as Uint8Array)
    else this.handlers.onText?.(typeof data === 'string' ? data : JSON.stringify(data))
  }

  drop(code = 1006, reason = ''): void {
    this.handlers.onClose?.(code, reason)
  }
}

/** Every socket that the app opened in this test, oldest first. */
export const fakeSockets: FakeSocket[] = []

export const openFakeSocket: OpenSocket = (url, handlers, headers = {}) => {
  const far = new FakeSocket(new URL(url), handlers, headers)
  fakeSockets.push(far)
  return {
    send: (data) => void far.sent.push(typeof data === 'string' ? data : Buffer.from(data).toString()),
    close: () => {
      far.isClosed = true
    },
  }
}
