/*
 * Starts one hub over a small web folder in the temporary directory and checks its answers over
 * real HTTP and WebSocket connections. The first group covers who is let in: host, origin, sign-in
 * and body size. The second covers the static files: caching, compression, conditional requests
 * and paths that try to climb out. The tests share the hub and the cookie headers that the setup
 * makes, so a test that changed either would affect those after it. The last test starts hubs of
 * its own to see them fail on a taken port.
 */
import { once } from 'node:events'
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { type AddressInfo, createServer } from 'node:net'
import { networkInterfaces, tmpdir } from 'node:os'
import { join } from 'node:path'
import { WebSocket } from 'ws'
import { asCookie, startTestHub, type TestHub } from './testHub'

let hub: TestHub
let outside: string
let signedIn: Record<string, string>

/**
 * The names carry different extensions on purpose: each must come out compressed, whatever its
 * type.
 */
const PACKED = ['sans.0123456789abcdef0123.ttf', 'page.html', 'data.json', 'logo.svg']

beforeAll(async () => {
  outside = await mkdtemp(join(tmpdir(), 'hub-'))
  const webRoot = join(outside, 'web')
  await mkdir(webRoot)
  // This lies beside the web folder, one step above what the hub may serve. Like the dot file
  // inside that folder, it holds the word that the path tests look for in answers.
  await writeFile(join(outside, 'secret.txt'), 'secret')
  await writeFile(join(webRoot, '.stamp.txt'), 'secret')
  await writeFile(join(webRoot, 'index.html'), '<title>the app</title>')
  await writeFile(join(webRoot, 'entry-0123456789abcdef0123.js'), 'start()')
  // Each file is 18 × 100 = 1800 bytes of repetition, so a compressed answer is far smaller than a
  // plain one.
  for (const name of PACKED) await writeFile(join(webRoot, name), 'much of the same, '.repeat(100))
  hub = await startTestHub({ webRoot, privateName: 'c0ffee.localhost' })
  signedIn = asCookie(await hub.control('caller@corvane.example').signIn())
})
afterAll(async () => {
  await hub.close()
  await rm(outside, { recursive: true })
})

const ownOrigin = () => ({ origin: hub.url })

describe('who the hub answers', () => {
  test.each([
    ['another host name, as after DNS rebinding', { host: 'evil.example' }, 421],
    ['this host on another port', { host: '127.0.0.1:1' }, 421],
    ['a foreign origin', { origin: 'https://evil.example' }, 403],
    ['another local port', { origin: 'http://127.0.0.1:1' }, 403],
    ['a page without an origin', { origin: 'null' }, 403],
    ['a read from a foreign page', { 'sec-fetch-site': 'same-site', 'sec-fetch-mode': 'no-cors' }, 403],
    ['a foreign link to an endpoint', { 'sec-fetch-site': 'cross-site', 'sec-fetch-mode': 'navigate' }, 403],
    ['its own page', { 'sec-fetch-site': 'same-origin' }, 200],
    ['a program', {}, 200],
  ])('%s', async (_name, headers, status) => {
    // The cookie goes along in every row, so a refusal comes from the check of the caller and not
    // from a missing sign-in. The origin 'null' is a text that browsers send, unlike a header that
    // is absent, which lets programs through.
    const answer = await hub.ask('/api/nodes', { headers: { ...signedIn, ...headers } })
    expect(answer.status).toBe(status)
  })

  test.each(['localhost', 'c0ffee.localhost'])('its own origin, also under the name %s', async (name) => {
    const host = hub.url.replace('http://127.0.0.1', name)
    const headers = { ...signedIn, host, origin: `http://${host}` }
    expect((await hub.ask('/api/nodes', { headers })).status).toBe(200)
    expect((await hub.ask('/api/nodes', { headers: { ...signedIn, ...ownOrigin() } })).status).toBe(200)
  })

  test('under no other local name, and never tells its private one', async () => {
    const host = hub.url.replace('http://127.0.0.1', 'other.localhost')
    const answers = [
      await hub.ask('/', { headers: { host } }),
      await hub.ask('/link/phone', { headers: signedIn }),
    ]
    expect(answers.map(({ status }) => status)).toEqual([421, 200])
    // The whole answers are searched, headers included, since the private name could slip out in
    // either.
    expect(JSON.stringify(answers)).not.toContain('c0ffee')
  })

  test('a link for a guest has the plain origin, whichever name the person uses', async () => {
    const headers = { ...signedIn, host: hub.url.replace('http://127.0.0.1', 'c0ffee.localhost') }
    const { devices } = JSON.parse((await hub.ask('/api/nodes', { headers })).text)
    const body = { deviceId: devices[0].id, sid: 'a shell', role: 'watch', ttlHours: 1 }
    const { url } = JSON.parse((await hub.ask('/api/session-shares', { headers, body })).text)
    // The request came in under the private name, yet the link must be built from the hub's own
    // origin, or it would hand that name to the guest.
    expect(new URL(url).origin).toBe(hub.url)
    // Asked without the cookie, as a guest would.
    expect((await hub.ask(new URL(url).pathname)).text).toContain('Play the guest')
  })

  // The body of just over 70,000 bytes lies above the 65,536 allowed to strangers and far below
  // the limit for people who are signed in. An open route keeps the small limit even with a valid
  // cookie.
  test.each([
    ['an open route', '/api/auth/handoff/start', false, 413],
    ['an open route, even signed in', '/api/auth/handoff/start', true, 413],
    ['a stranger', '/api/push/unsubscribe', false, 413],
    ['who is signed in', '/api/push/unsubscribe', true, 204],
  ])('a large body: %s', async (_name, path, isSignedIn, status) => {
    const answer = await hub.ask(path, {
      headers: isSignedIn ? signedIn : {},
      body: { text: 'x'.repeat(70_000) },
    })
    expect(answer.status).toBe(status)
  })

  // The unknown endpoint answers 401 to a stranger and 404 only after sign-in, so nobody outside
  // can probe which endpoints there are.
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
    // A refused upgrade arrives as a plain HTTP answer, which `ws` reports as
    // 'unexpected-response'. Resolving on 'open' too makes a wrongly accepted socket fail the
    // comparison instead of hanging.
    const refused = await new Promise((resolve) => {
      socket.on('unexpected-response', (_request, answer) => resolve(answer.statusCode))
      socket.on('open', () => resolve('open'))
    })
    expect(refused).toBe(status)
  })
})

describe('the web build', () => {
  test('starts every screen from index.html, which is never kept', async () => {
    // No such file exists, so the app's page comes back. A link from a foreign site may open it
    // because the path is outside `/api/`.
    const answer = await hub.ask('/talk/42', {
      headers: { 'sec-fetch-site': 'cross-site', 'sec-fetch-mode': 'navigate' },
    })
    expect(answer).toMatchObject({
      status: 200,
      text: '<title>the app</title>',
      headers: { 'cache-control': 'no-store' },
    })
  })

  test('lets files whose name holds their hash be kept', async () => {
    const { text, headers } = await hub.ask('/entry-0123456789abcdef0123.js')
    expect(text).toBe('start()')
    expect(headers['cache-control']).toContain('immutable')
  })

  test.each(PACKED)('packs %s as the client likes it', async (name) => {
    // Gives the encoding and whether the body is below 200 bytes, so a label without real
    // compression would fail as well.
    const as = async (accepted: string) => {
      const answer = await hub.ask(`/${name}`, { headers: { 'accept-encoding': accepted } })
      return [answer.headers['content-encoding'], Number(answer.headers['content-length']) < 200]
    }
    expect(await as('gzip, deflate, br')).toEqual(['br', true])
    // A weight of zero forbids an encoding, so the otherwise preferred br must give way to gzip.
    expect(await as('gzip;q=1.0, br;q=0')).toEqual(['gzip', true])
    expect(await as('')).toEqual([undefined, false])
  })

  test('tells of a file without sending it, and sends none that the client has', async () => {
    const path = '/data.json'
    const { headers, text } = await hub.ask(path)
    const head = await hub.ask(path, { method: 'HEAD' })
    // The text is plain ASCII, so its length in characters equals its length in bytes.
    expect(head).toMatchObject({ status: 200, text: '', headers: { 'content-length': String(text.length) } })
    expect(head.headers.etag).toBe(headers.etag)
    const again = (known: string) => hub.ask(path, { headers: { 'if-none-match': known } })
    // The header may list several tags, and one match among them is enough for a 304.
    expect(await again(`"other", ${headers.etag}`)).toMatchObject({ status: 304, text: '' })
    expect(await again('"other"')).toMatchObject({ status: 200, text })
  })

  // Encoded slashes and dots, a null byte and a malformed escape all have to end in 404, not in a
  // server error.
  test.each([
    '/../secret.txt',
    '/..%2fsecret.txt',
    '/%2e%2e%2fsecret.txt',
    '/x/..%2f..%2fsecret.txt',
    '/.stamp.txt',
    '/%2estamp.txt',
    '/%00.txt',
    '/%zz.txt',
  ])('serves no dot file and nothing outside its folder: %s', async (path) => {
    const answer = await hub.ask(path)
    expect(answer.status).toBe(404)
    expect(answer.text).not.toContain('secret')
  })
})

/**
 * Without `::1` on some interface the test below could not connect or listen there, so it is
 * skipped.
 */
const hasBoth = Object.values(networkInterfaces()).some((all) =>
  all?.some(({ address }) => address === '::1'),
)
const testBoth = hasBoth ? test : test.skip

testBoth(
  'the hub answers at both addresses of this computer, and starts where neither is taken',
  async () => {
    const { port } = new URL(hub.url)
    // A 421 proves that the hub itself is listening there: it took the connection and refused the
    // host name `[::1]`.
    expect((await fetch(`http://[::1]:${port}/`)).status).toBe(421)

    await expect(startTestHub({ port: Number(port) })).rejects.toMatchObject({ code: 'EADDRINUSE' })
    const neighbour = createServer()
    // Only the IPv6 address is occupied this time. The hub must still refuse to start, since a
    // port that was asked for by number is not exchanged for another.
    await once(neighbour.listen(0, '::1'), 'listening')
    const taken = (neighbour.address() as AddressInfo).port
    await expect(startTestHub({ port: taken })).rejects.toMatchObject({ code: 'EADDRINUSE' })
    neighbour.close()
  },
)
