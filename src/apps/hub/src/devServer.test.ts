import { once } from 'node:events'
import { createServer, type IncomingHttpHeaders } from 'node:http'
import type { AddressInfo } from 'node:net'
import { WebSocket, WebSocketServer } from 'ws'
import { asCookie, startTestHub, type TestHub } from './testHub'

let hub: TestHub
const seen: IncomingHttpHeaders[] = []
const bundler = createServer((request, answer) => {
  seen.push(request.headers)
  answer.end(`${request.method} ${request.url}`)
})
const edits = new WebSocketServer({ server: bundler, path: '/hot' })

beforeAll(async () => {
  await once(bundler.listen(0, '127.0.0.1'), 'listening')
  hub = await startTestHub({ bundler: `http://127.0.0.1:${(bundler.address() as AddressInfo).port}` })
})
afterAll(async () => {
  await hub.close()
  edits.close()
  bundler.close()
  bundler.closeAllConnections()
})

test('the app comes from the bundler, which learns nothing of the session; the rest stays with the hub', async () => {
  const headers = { ...asCookie(await hub.control('dev@corvane.example').signIn()), origin: hub.url }
  expect((await hub.ask('/index.bundle?dev=true', { headers })).text).toBe('GET /index.bundle?dev=true')
  expect((await hub.ask('/symbolicate', { headers, body: {} })).text).toBe('POST /symbolicate')
  expect((await fetch(hub.url, { method: 'HEAD' })).status).toBe(200)
  expect(seen.map(({ cookie, origin }) => cookie ?? origin)).toEqual([undefined, undefined, undefined])
  expect(JSON.parse((await hub.ask('/api/nodes', { headers })).text)).toHaveProperty('devices')
})

test('edits reach the page over its own origin, and no other', async () => {
  const address = `${hub.url.replace('http', 'ws')}/hot`
  const atBundler = once(edits, 'connection')
  const page = new WebSocket(address, { origin: hub.url })
  page.on('open', () => page.send('register'))
  const [socket] = await atBundler
  expect(String((await once(socket, 'message'))[0])).toBe('register')
  socket.send('update')
  expect(String((await once(page, 'message'))[0])).toBe('update')
  page.close()
  await once(socket, 'close')

  const foreign = new WebSocket(address, { origin: 'https://evil.example' })
  expect(String((await once(foreign, 'error'))[0])).toContain('403')
})
