import type { Socket, SocketHandlers } from './socket'

export interface KeptSocketHandlers extends Omit<SocketHandlers, 'onOpen'> {
  onOpen?: (socket: Socket) => void
}

/**
 * Keeps a socket open until the returned function is called: whenever it closes, another one is dialled.
 * `pauseMs` gives the wait before that, after so many closes in a row (from 1).
 */
export function keepSocket(
  dial: (handlers: SocketHandlers) => Socket,
  pauseMs: (closes: number) => number,
  { onOpen, onText, onBytes, onClose }: KeptSocketHandlers,
): () => void {
  let closes = 0
  let hangUp = () => {}

  const open = () => {
    // A socket that was given up may still speak or report its close.
    let isCurrent = true
    const ifCurrent =
      <Args extends unknown[]>(tell: ((...args: Args) => void) | undefined) =>
      (...args: Args) => {
        if (isCurrent) tell?.(...args)
      }
    const socket = dial({
      onOpen: ifCurrent(() => {
        closes = 0
        onOpen?.(socket)
      }),
      onText: ifCurrent(onText),
      onBytes: ifCurrent(onBytes),
      onClose: ifCurrent((code: number, reason: string) => {
        isCurrent = false
        closes += 1
        const timer = setTimeout(open, pauseMs(closes))
        hangUp = () => clearTimeout(timer)
        onClose?.(code, reason)
      }),
    })
    hangUp = () => {
      isCurrent = false
      socket.close(1000, 'bye')
    }
  }

  open()
  return () => hangUp()
}
