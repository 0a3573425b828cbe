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

/** On the phone headers go along on the upgrade; a browser cannot send any, and leaves them out. */
type SocketConstructor = new (
  url: string,
  protocols?: string[],
  options?: { headers: Record<string, string> },
) => WebSocket

export type OpenSocket = (url: string, handlers: SocketHandlers, headers?: Record<string, string>) => Socket

const inBrowser = typeof document !== 'undefined'

export const openSocket: OpenSocket = (url, handlers, headers) => {
  const Native = WebSocket as unknown as SocketConstructor
  let socket: WebSocket
  try {
    socket = headers && !inBrowser ? new Native(url, [], { headers }) : new Native(url)
  } catch (error) {
    const late = setTimeout(() => handlers.onClose?.(1006, String(error)), 0)
    return { send: () => undefined, close: () => clearTimeout(late) }
  }
  socket.binaryType = 'arraybuffer'
  socket.onopen = () => handlers.onOpen?.()
  socket.onmessage = ({ data }) => {
    if (typeof data === 'string') handlers.onText?.(data)
    else handlers.onBytes?.(new Uint8Array(data as ArrayBuffer))
  }
  socket.onclose = ({ code, reason }) => handlers.onClose?.(code ?? 1006, reason ?? '')
  return {
    send: (data) => {
      if (socket.readyState === 1) socket.send(data as Uint8Array<ArrayBuffer>)
    },
    close: (code, reason) => socket.close(code, reason),
  }
}
