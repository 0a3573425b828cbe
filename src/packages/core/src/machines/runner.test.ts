/*
 * Checks how the socket address, the service and the runner are chosen, and how a runner's health
 * answer is read. Most cases pass a hand-made host or a fake transport, so neither a browser nor a
 * network is needed. The one test that calls `apiConfig` without a host sets globals first and
 * removes them afterwards.
 */
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { toWsBase } from '../streams/socketAddress'
import { apiConfig, detectRunner, runnerConfig, type WebHost } from './runner'

test.each([
  ['https://hub.example/api/nodes/n/proxy//', 'wss://hub.example/api/nodes/n/proxy'],
  ['http://127.0.0.1:7681', 'ws://127.0.0.1:7681'],
  ['wss://a.example/', 'wss://a.example'],
  ['ws://a.example', 'ws://a.example'],
  [' machine:7681 ', 'ws://machine:7681'],
])('the socket base of %p is %p', (base, socket) => {
  expect(toWsBase(base)).toBe(socket)
})

/**
 * Equals what the catch in `detectRunner` gives, so a refusal, unreadable text and a dead
 * connection all look the same to callers.
 */
const OFF = { ok: false, workspaces: false }

// In the second case each optional field has the wrong form (busy is the string '1', build is
// empty), so it is left out while the health stays ok. The 401 case shows that the status
// outweighs a body saying ok.
test.each<[FakeAnswer, object]>([
  [{ body: { ok: true } }, { ok: true, workspaces: false }],
  [
    { body: { ok: true, workspaces: true, companion: 'yes', busy: '1', build: '', agents: null } },
    { ok: true, workspaces: true },
  ],
  [
    {
      body: {
        ok: true,
        workspaces: true,
        companion: true,
        busy: 0,
        build: 'b7',
        agents: { claude: { installed: true } },
      },
    },
    {
      ok: true,
      workspaces: true,
      companion: true,
      busy: 0,
      build: 'b7',
      agents: { claude: { installed: true } },
    },
  ],
  [{ status: 401, body: { ok: true } }, OFF],
  [{ body: 'hello' }, OFF],
  ['offline', OFF],
])('a runner that answers %p', async (answer, health) => {
  const found = await detectRunner('http://a.example/', 't', 100, fakePeer(answer).transport)
  expect(found).toEqual(health)
})

test('a runner that does not answer in time is not there', async () => {
  // Settles only when the signal aborts, so the test can finish only if the 5 ms limit reaches the
  // transport as an abort signal.
  const silent = (_: string, init?: RequestInit) =>
    new Promise<Response>((_, reject) =>
      init?.signal?.addEventListener('abort', () => reject(new Error('abort'))),
    )
  await expect(detectRunner('http://a.example', '', 5, silent)).resolves.toEqual(OFF)
})

const host = (stored: Record<string, string>, page = 'https://web.example'): WebHost => ({
  storage: { getItem: (key) => new Map(Object.entries(stored)).get(key) ?? null, setItem: () => {} },
  page: { protocol: page.replace(/\/\/.*/, ''), origin: page },
  serviceBase: '',
  appOrigin: 'https://app.example',
})

// A stored base wins even when empty, because only null falls through to the build's service. In
// the last case the protocol is plain 'http:', so the origin pattern alone recognises the shell.
test.each<[string, WebHost, string]>([
  ['a web page', host({}), 'https://web.example'],
  ['a build for one service', { ...host({}), serviceBase: 'https://s.example/' }, 'https://s.example'],
  ['a stored base', host({ 'crv.api.base': ' https://mine.example/ ' }), 'https://mine.example'],
  ['a stored empty base', host({ 'crv.api.base': '' }), ''],
  ['the desktop shell', host({}, 'tauri://localhost'), 'https://app.example'],
  ['the desktop shell on loopback', host({}, 'http://tauri.localhost:1420'), 'https://app.example'],
])('the service of %s', (_, where, base) => {
  expect(apiConfig(where).base).toBe(base)
})

declare const process: { env: Record<string, string> }

test("the desktop shell's usual service is the one that the build names", () => {
  process.env.CORVANE_PROD_ORIGIN = 'https://own.example'
  Object.assign(globalThis, { location: { protocol: 'tauri:', origin: 'tauri://localhost' } })
  try {
    // The import at the top has already loaded the module, so a fresh copy is needed for the
    // origin set above to count.
    jest.isolateModules(() => {
      const fresh = jest.requireActual<typeof import('./runner')>('./runner')
      expect(fresh.apiConfig().base).toBe('https://own.example')
    })
  } finally {
    delete process.env.CORVANE_PROD_ORIGIN
    Reflect.deleteProperty(globalThis, 'location')
  }
})

const direct = { 'crv.runner.url': 'http://127.0.0.1:7681/', 'crv.runner.token': 'rt' }
const selected = { 'crv.node.id': 'n1', 'crv.api.token': 'at' }
const cloud = { 'crv.compute.preference.v1': 'cloud' }
const relay = { url: 'https://web.example/api/nodes/n1/proxy', token: 'at' }
// The cloud preference skips the direct runner even when no machine is selected, which leaves an
// empty url.
test.each([
  ['a direct runner wins over a selected machine', { ...direct, ...selected }, 'http://127.0.0.1:7681'],
  ['the cloud preference wins over a direct runner', { ...direct, ...selected, ...cloud }, relay.url],
  ['the cloud preference without a machine', { ...direct, ...cloud }, ''],
  ['a blank runner address counts as none', { ...selected, 'crv.runner.url': '  ' }, relay.url],
  ['nothing is set', {}, ''],
])('%s', (_, stored, url) => {
  expect(runnerConfig(host(stored)).url).toBe(url)
})

// The relay takes the service's token 'at', since the request goes to the service first.
test('a runner address comes with its own token', () => {
  expect(runnerConfig(host({ ...direct, ...selected })).token).toBe('rt')
  expect(runnerConfig(host(selected))).toEqual(relay)
})
