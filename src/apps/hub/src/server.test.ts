import { mkdir, mkdtemp, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { WebSocket } from 'ws'
import { asCookie, startTestHub, type TestHub } from './testHub'

let hub: TestHub
let signedIn: Record<string, string>

beforeAll(async () => {
  const outside = await mkdtemp(join(tmpdir(), 'hub-'))
  const webRoot = join(outside, 'web')
  await mkdir(webRoot)
  await writeFile(join(outside, 'secret.txt'), 'secret')
  await writeFile(join(webRoot, 'index.html'), '<title>the app</title>')
  await writeFile(join(webRoot, 'entry-0123456789abcdef0123.js'), 'start()')
  hub = await startTestHub({ webRoot })
  signedIn = asCookie(await hub.control('door@corvane.example').signIn())
})
afterAll(() => hub.close())

const ownOrigin = () => ({ origin: hub.url })

describe('who the hub answers', () => {
  test.each([
    ['another host name, as after DNS rebinding', { host: 'evil.example' }, 421],
    ['this host on another port', { host: '127.0.0.1:1' }, 421],
    ['a foreign origin', { origin: 'https://evil.example' }, 403],
    ['another local port', { origin: 'http://127.0.0.1:1' }, 403],
    ['a page without an origin', { origin: 'null' }, 403],
    ['a read from a foreign page', { 'sec-fetch-site': 'same-site', 'sec-fetch-mode': 'no-cors' }, 403],
    ['a foreign link to a door', { 'sec-fetch-site': 'cross-site', 'sec-fetch-mode': 'navigate' }, 403],
    ['its own page', { 'sec-fetch-site': 'same-origin' }, 200],
    ['a program', {}, 200],
  ])('%s', async (_name, headers, status) => {
    const answer = await hub.ask('/api/nodes', { headers: { ...signedIn, ...headers } })
    expect(answer.status).toBe(status)
  })

  test('its own origin, also under the name localhost', async () => {
    const host = hub.url.replace('http://127.0.0.1', 'localhost')
    const headers = { ...signedIn, host, origin: `http://${host}` }
    expect((await hub.ask('/api/nodes', { headers })).status).toBe(200)
    expect((await hub.ask('/api/nodes', { headers: { ...signedIn, ...ownOrigin() } })).status).toBe(200)
  })

  test('nobody who is not signed in, behind the sign-in', async () => {
    for (const path of ['/api/nodes', '/api/me', '/api/nodes/x/proxy/healthz', '/api/unheard-of']) {
      expect((await hub.ask(path)).status).toBe(401)
    }
    expect((await hub.ask('/api/unheard-of', { headers: signedIn })).status).toBe(404)
  })

  test.each([
    ['a foreign origin', () => ({ ...signedIn, origin: 'https://evil.example' }), 403],
    ['nobody', () => ({}), 401],
  ])('no socket for %s', async (_name, headers, status) => {
    const socket = new WebSocket(`${hub.url.replace('http', 'ws')}/api/nodes/watch`, { headers: headers() })
    const refused = await new Promise((resolve) => {
      socket.on('unexpected-response', (_request, answer) => resolve(answer.statusCode))
      socket.on('open', () => resolve('open'))
    })
    expect(refused).toBe(status)
  })
})

describe('the web build', () => {
  test('starts every screen from index.html, which is never kept', async () => {
    const answer = await hub.ask('/talk/42', {
      headers: { 'sec-fetch-site': 'cross-site', 'sec-fetch-mode': 'navigate' },
    })
    expect(answer).toMatchObject({
      status: 200,
      text: '<title>the app</title>',
      headers: { 'cache-control': 'no-store' },
    })
  })

  test('lets files whose name holds their hash be kept, and packs them', async () => {
    const path = '/entry-0123456789abcdef0123.js'
    const plain = await hub.ask(path)
    expect(plain.text).toBe('start()')
    expect(plain.headers['cache-control']).toContain('immutable')
    const packed = await hub.ask(path, { headers: { 'accept-encoding': 'gzip, br' } })
    expect(packed.headers['content-encoding']).toBe('br')
  })

  test.each([
    '/../secret.txt',
    '/..%2fsecret.txt',
    '/%2e%2e%2fsecret.txt',
    '/x/..%2f..%2fsecret.txt',
    '/%00.txt',
    '/%zz.txt',
  ])('serves nothing outside its folder: %s', async (path) => {
    const answer = await hub.ask(path)
    expect(answer.status).toBe(404)
    expect(answer.text).not.toContain('secret')
  })
})

test('a taken port is reported', async () => {
  await expect(startTestHub({ port: Number(new URL(hub.url).port) })).rejects.toMatchObject({
    code: 'EADDRINUSE',
  })
})
