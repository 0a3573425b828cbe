export interface SocketHandlers {
  onOpen?: () => void
  onText?: (text: string) => void
  onBytes?: (bytes: Uint8Array) => void
  /** Told once, also when the socket never opened (code 1006) or its address was refused. */
  onClose?: (code: number, reason: string) => void
}

export interface Socket {
  /** Drops what is sent while the socket is not open. */
  send(data: string | Uint8Array): void
  close(code?: number, reason?: string): void
}

/** On the phone headers go along on the upgrade. */
type SocketConstructor = new (
  url: string,
  protocols?: string[],
  options?: { headers: Record<string, string> },
) => WebSocket

export type OpenSocket = (url: string, handlers: SocketHandlers, headers?: Record<string, string>) => Socket

const inBrowser = typeof document !== 'undefined'

/**
 * Opens a socket, with the cookies of its origin. A browser sends no headers with it: there a socket that needs
 * a token in one is refused, because it would speak for whoever the cookie belongs to.
 */
export const openSocket: OpenSocket = (url, handlers, headers) => {
  let socket: WebSocket
  try {
    if (!inBrowser)
      socket = new (WebSocket as unknown as SocketConstructor)(url, [], { headers: headers ?? {} })
    else if (new Headers(headers).has('authorization')) throw new Error('a browser socket carries no token')
    else socket = new WebSocket(url)
  } catch (error) {
    const late = setTimeout(() => handlers.onClose?.(1006, String(error)), 0)
    return { send: () => undefined, close: () => clearTimeout(late) }
  }
  let closeAgain: (() => void) | null = null
  socket.binaryType = 'arraybuffer'
  socket.onopen = () => {
    // The phone takes no notice of a close before the socket is open.
    if (closeAgain) closeAgain()
    else handlers.onOpen?.()
  }
  socket.onmessage = ({ data }) => {
    if (typeof data === 'string') handlers.onText?.(data)
    else handlers.onBytes?.(new Uint8Array(data as ArrayBuffer))
  }
  socket.onclose = ({ code, reason }) => handlers.onClose?.(code ?? 1006, reason ?? '')
  return {
    send: (data) => {
      if (socket.readyState === 1) socket.send(data as Uint8Array<ArrayBuffer>)
    },
    close: (code, reason) => {
      closeAgain = () => socket.close(code, reason)
      closeAgain()
    },
  }
}
