import type { RawData, WebSocket } from 'ws'

/** Hears a socket's messages. One that cannot be handled ends its own connection, and not the hub with all others. */
export function hearMessages(socket: WebSocket, hear: (data: RawData, isBinary: boolean) => void): void {
  socket.on('message', (data, isBinary) => {
    try {
      hear(data, isBinary)
    } catch (failure) {
      console.error('[hub] a message could not be handled', failure)
      socket.close(1011, 'hub_failed')
    }
  })
}
