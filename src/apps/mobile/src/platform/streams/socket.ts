import { type OpenSocket, socketOver } from '@corvane/core/socket'

export type { OpenSocket, Socket, SocketHandlers } from '@corvane/core/socket'

/** On the phone headers go along on the upgrade. */
type SocketConstructor = new (
  url: string,
  protocols?: string[],
  options?: { headers: Record<string, string> },
) => WebSocket

const inBrowser = typeof document !== 'undefined'

/**
 * Opens a socket, with the cookies of its origin. A browser sends no headers with it: there a socket that needs
 * a token in one is refused, because it would speak for whoever the cookie belongs to.
 */
export const openSocket: OpenSocket = (url, handlers, headers) =>
  socketOver(() => {
    if (!inBrowser)
      return new (WebSocket as unknown as SocketConstructor)(url, [], { headers: headers ?? {} })
    if (new Headers(headers).has('authorization')) throw new Error('a browser socket carries no token')
    return new WebSocket(url)
  }, handlers)
