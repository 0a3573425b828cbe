import { type OpenSocket, type Socket, socketOver } from '@corvane/core/socket'
import { mayCarryCookies } from '../http'

export type { OpenSocket, Socket, SocketHandlers } from '@corvane/core/socket'

/** The phone can send headers when it opens a socket; a browser cannot. */
type SocketConstructor = new (
  url: string,
  protocols?: string[],
  options?: { headers: Record<string, string> },
) => WebSocket

const inBrowser = typeof document !== 'undefined'

/** A token says whose the socket is, whatever cookie goes along. */
const namesPerson = (url: string, headers?: Record<string, string>) =>
  new Headers(headers).has('authorization') || /[?&]token=/.test(url)

/**
 * Opens a socket, once the cookies are known to be the signed-in person's; until then what is sent is dropped, as
 * before any socket is open.
 */
export const openSocket: OpenSocket = (url, handlers, headers) => {
  const open = (mayCarry: boolean) =>
    mayCarry
      ? openNow(url, handlers, headers)
      : socketOver(() => {
          throw new Error('nobody is signed in')
        }, handlers)
  const allowed = namesPerson(url, headers) || mayCarryCookies(url.replace(/^ws/, 'http'))
  if (typeof allowed === 'boolean') return open(allowed)

  let socket: Socket | null = null
  let isClosed = false
  allowed.then(
    (mayCarry) => {
      if (!isClosed) socket = open(mayCarry)
    },
    (failure) => {
      if (!isClosed) handlers.onClose?.(1006, String(failure))
    },
  )
  return {
    send: (data) => socket?.send(data),
    close(code, reason) {
      isClosed = true
      socket?.close(code, reason)
    },
  }
}

/**
 * Opens a socket, with the cookies of its origin. A browser sends no headers with it: there a socket that needs
 * a token in one is refused, because it would speak for whoever the cookie belongs to.
 */
const openNow: OpenSocket = (url, handlers, headers) =>
  socketOver(() => {
    if (!inBrowser)
      return new (WebSocket as unknown as SocketConstructor)(url, [], { headers: headers ?? {} })
    if (new Headers(headers).has('authorization')) throw new Error('a browser socket carries no token')
    return new WebSocket(url)
  }, handlers)
