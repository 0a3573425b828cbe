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

export type OpenSocket = (url: string, handlers: SocketHandlers, headers?: Record<string, string>) => Socket

/** Joins the handlers to a new web socket. One that cannot be made reports a close, as if it had been refused. */
export function socketOver(make: () => WebSocket, handlers: SocketHandlers): Socket {
  let socket: WebSocket
  try {
    socket = make()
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
