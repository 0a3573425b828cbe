import { oneOf, readJson, record } from '../read'
import type { Socket, SocketHandlers } from '../streams/socket'
import { TALK_PING, TALK_PONG } from './frames'

type Dial = (handlers: SocketHandlers) => Socket

const badMessage = record({ type: oneOf('error'), reason: oneOf('bad_message') })

/**
 * Dials sockets that ask every `pingMs` whether the other end is there. One that hears nothing for `pongMs`
 * after that is given up and counts as closed.
 */
export function withKeepalive(dial: Dial, pingMs: number, pongMs: number): Dial {
  return (handlers) => {
    let pings: ReturnType<typeof setInterval> | undefined
    let late: ReturnType<typeof setTimeout> | null = null
    const hear = () => {
      if (late) clearTimeout(late)
      late = null
    }
    const stop = () => {
      clearInterval(pings)
      hear()
    }
    const ask = () => {
      if (late) return
      socket.send(TALK_PING)
      late = setTimeout(() => {
        stop()
        socket.close()
        handlers.onClose?.(1006, 'no answer')
      }, pongMs)
    }
    const socket = dial({
      ...handlers,
      onOpen() {
        pings = setInterval(ask, pingMs)
        handlers.onOpen?.()
      },
      onText(text) {
        const wasAsked = late !== null
        hear()
        // A hub that does not know the ping says so; that is an answer too.
        const isAnswer = text === TALK_PONG || (wasAsked && readJson(text, badMessage) !== null)
        if (!isAnswer) handlers.onText?.(text)
      },
      onClose(code, reason) {
        stop()
        handlers.onClose?.(code, reason)
      },
    })
    return {
      send: socket.send,
      close(code, reason) {
        stop()
        socket.close(code, reason)
      },
    }
  }
}
