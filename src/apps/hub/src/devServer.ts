import { WebSocket } from 'ws'
import type { Call } from './http'
import { keepToItself } from './webBuild'

/** The page learns of edits over these. */
const SOCKETS = ['/hot', '/message']
/** The answer is handed on unpacked, and these speak of the connection between the two servers. */
const OF_THE_CONNECTION = [
  'connection',
  'content-encoding',
  'content-length',
  'keep-alive',
  'transfer-encoding',
]

/**
 * Stands in for the web build while somebody works on the app: its files come from the bundler's own server, but
 * under the hub's address. So the page has one origin, and the hub need trust no other.
 */
export function devServer(origin: string) {
  return {
    async serve({ method, url, headers, signal, bytes }: Call): Promise<Response> {
      const sent = new Headers(headers)
      for (const name of ['connection', 'content-length', 'cookie', 'host', 'origin']) sent.delete(name)
      const body = method === 'GET' || method === 'HEAD' ? undefined : await bytes()
      const address = origin + url.pathname + url.search
      const answer = await fetch(address, { method, headers: sent, body, signal, redirect: 'manual' })
      const received = new Headers(answer.headers)
      for (const name of OF_THE_CONNECTION) received.delete(name)
      if (received.get('content-type')?.startsWith('text/html')) keepToItself(received)
      return new Response(answer.body, { status: answer.status, headers: received })
    },

    hasSocket: (path: string) => SOCKETS.includes(path),

    /** Joins the page's socket with one to the bundler; either ends the other. */
    join(page: WebSocket, { url }: Call): void {
      const bundler = new WebSocket(origin.replace('http', 'ws') + url.pathname + url.search)
      const waiting: string[] = []
      page.on('message', (data) => {
        if (bundler.readyState === WebSocket.OPEN) bundler.send(String(data))
        else waiting.push(String(data))
      })
      bundler.on('open', () => {
        for (const text of waiting) bundler.send(text)
      })
      bundler.on('message', (data) => page.send(String(data)))
      page.on('close', () => bundler.terminate())
      bundler.on('close', () => page.close())
      bundler.on('error', () => page.close())
    },
  }
}
