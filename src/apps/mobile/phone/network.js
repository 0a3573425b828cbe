// The app speaks to a real hub through Node's own network, which the preset has covered up. As on the phone,
// requests and sockets share one cookie jar.
const { join } = require('node:path')
const node = require('node:vm').runInThisContext('({ fetch, AbortController })')
// By its file: the preset resolves the package's name to a stub for browsers.
const NodeSocket = require(join(require.resolve('ws/package.json'), '../index.js'))

process.env.PHONE_PORT ??= '4400'
process.env.CORVANE_APP_ORIGIN = `http://127.0.0.1:${process.env.PHONE_PORT}`

const jar = new Map()
const cookie = () => [...jar.values()].join('; ')

global.fetch = async (url, { headers, signal, ...init } = {}) => {
  const stop = new node.AbortController()
  signal?.addEventListener('abort', () => stop.abort())
  const sent = [...new Headers(headers), ...(init.credentials === 'omit' ? [] : [['cookie', cookie()]])]
  const response = await node.fetch(String(url), { ...init, headers: sent, signal: stop.signal })
  for (const line of response.headers.getSetCookie()) jar.set(line.split('=')[0], line.split(';')[0])
  return response
}
jest.mock('expo/fetch', () => ({ fetch: (...call) => global.fetch(...call) }))

global.WebSocket = class extends NodeSocket {
  constructor(url, protocols, options) {
    super(url, protocols, { headers: { cookie: cookie(), ...options?.headers } })
    this.on('error', () => undefined)
  }
}

module.exports = { jar }
