import { once } from 'node:events'
import { createServer, type IncomingHttpHeaders } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { pipeline, Readable } from 'node:stream'
import { WebSocket, WebSocketServer } from 'ws'
import { asCookie, startTestHub, type TestHub } from './testHub'

/** More than the buffers of any system between two connections. */
function* endless() {
  for (;;) yield 'x'.repeat(100_000)
}

let hub: TestHub
const seen: IncomingHttpHeaders[] = []
const bundler = createServer((request, answer) => {
  seen.push(request.headers)
  if (request.url === '/page') answer.setHeader('content-type', 'text/html; charset=utf-8')
  // The stream never ends by itself; the empty callback takes the error that comes when the
  // connection breaks off.
  if (request.url === '/endless') pipeline(Readable.from(endless()), answer, () => {})
  else answer.end(`${request.method} ${request.url}`)
})
const edits = new WebSocketServer({ server: bundler, path: '/hot' })

beforeAll(async () => {
  // Port 0 lets the system choose a free one, which can be read only after "listening".
  await once(bundler.listen(0, '127.0.0.1'), 'listening')
  hub = await startTestHub({ bundler: `http://127.0.0.1:${(bundler.address() as AddressInfo).port}` })
})
afterAll(async () => {
  await hub.close()
  edits.close()
  bundler.close()
  // `close` just stops new connections; this ends those still open, which would otherwise keep the
  // server alive.
  bundler.closeAllConnections()
})

test('the app comes from the bundler, which learns nothing of the session; the rest stays with the hub', async () => {
  const headers = { ...asCookie(await hub.control('dev@corvane.example').signIn()), origin: hub.url }
  expect((await hub.ask('/index.bundle?dev=true', { headers })).text).toBe('GET /index.bundle?dev=true')
  expect((await hub.ask('/symbolicate', { headers, body: {} })).text).toBe('POST /symbolicate')
  expect((await fetch(hub.url, { method: 'HEAD' })).status).toBe(200)
  // Undefined means that neither cookie nor origin arrived. The list must hold exactly these three
  // requests, so this test has to come before others that reach the bundler.
  expect(seen.map(({ cookie, origin }) => cookie ?? origin)).toEqual([undefined, undefined, undefined])
  expect(JSON.parse((await hub.ask('/api/nodes', { headers })).text)).toHaveProperty('devices')
})

test('no other site frames the page or learns its address', async () => {
  expect((await hub.ask('/page')).headers).toMatchObject({
    'content-security-policy': "frame-ancestors 'self'",
    'referrer-policy': 'same-origin',
  })
})

test('a client that reads no answer gets no second one', async () => {
  // `seen` is shared, so this test counts from where it stands.
  const before = seen.length
  const client = connect(Number(new URL(hub.url).port), '127.0.0.1')
  client.pause()
  // Sends twenty requests at once on one connection whose answers are not read.
  client.write(`GET /endless HTTP/1.1\r\nHost: ${new URL(hub.url).host}\r\n\r\n`.repeat(20))
  await once(client, 'readable')
  await hub.ask('/short')
  // One is the first endless request and one is "/short"; the other nineteen were not forwarded.
  expect(seen.length - before).toBe(2)
  client.destroy()
})

test('edits reach the page over its own origin, and no other', async () => {
  const address = `${hub.url.replace('http', 'ws')}/hot`
  // Waits from before the page connects, so the connection event cannot slip by.
  const atBundler = once(edits, 'connection')
  const page = new WebSocket(address, { origin: hub.url })
  page.on('open', () => page.send('register'))
  const [socket] = await atBundler
  expect(String((await once(socket, 'message'))[0])).toBe('register')
  socket.send('update')
  expect(String((await once(page, 'message'))[0])).toBe('update')
  page.close()
  // Closing the page's socket must also end the one to the bundler.
  await once(socket, 'close')

  const foreign = new WebSocket(address, { origin: 'https://evil.example' })
  expect(String((await once(foreign, 'error'))[0])).toContain('403')
})
