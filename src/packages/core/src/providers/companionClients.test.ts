/*
 * Tests the companion's account, savers and tokens clients, partly through a fake peer and partly
 * by handing raw values to their readers. Much of it is about poor input: replies that are not
 * JSON, rows with members missing, series of the wrong length. The expected values therefore show
 * which defaults the readers fill in.
 */
import type { Transport } from '../bridge'
import { type FakeAnswer, fakePeer } from '../fakePeer'
import * as accounts from './computerAccounts'
import { cachePercent, companionSavers, mapSavers } from './savers'
import { companionTokens, humanTokens, humanUsd, mapTokens } from './tokens'

const BASE = 'http://127.0.0.1:7681'

// Each row holds the request line, the call, its result and the body sent. A missing result means
// that the call resolves to undefined. Some arguments are chosen to be changed on the way: an
// egress of null becomes `inherit`, `confirmed: false` becomes true, the spaces and slash around
// the base go, and `top: 0` is left out of the query.
test.each<[string, (transport: Transport) => Promise<unknown>, unknown?, unknown?]>([
  ['GET /accounts', (t) => accounts.listAccounts(BASE, 't', t), { accounts: [], suggestions: [] }],
  [
    'POST /accounts',
    (t) => accounts.addAccount(BASE, 't', { name: 'n' }, t),
    { id: '', status: 'login_started' },
    { name: 'n' },
  ],
  ['POST /accounts/a%2Fb/login', (t) => accounts.retryAccountLogin(BASE, 't', 'a/b', t)],
  ['DELETE /accounts/a', (t) => accounts.removeAccount(BASE, 't', 'a', t)],
  ['POST /accounts/a/activate', (t) => accounts.activateAccount(BASE, 't', 'a', t)],
  [
    'PUT /accounts/a/egress',
    (t) => accounts.setAccountEgress(BASE, 't', 'a', null, t),
    undefined,
    { inherit: true },
  ],
  [
    'POST /accounts/bought',
    (t) => accounts.chooseBoughtOnMachine(BASE, 't', {}, {}, t),
    { host: '' },
    { rpm: 0, auth: '' },
  ],
  ['DELETE /accounts/bought/active', (t) => accounts.releaseBoughtOnMachine(BASE, 't', t)],
  [
    'POST /quota/codex/reset',
    (t) => accounts.consumeCodexReset(BASE, 't', { confirmed: false }, t),
    'unknown',
    { confirmed: true },
  ],
  [
    'GET /savers?project=p&window=7d',
    (t) => companionSavers(` ${BASE}/`, 't', { window: '7d', project: 'p' }, t),
    mapSavers({}),
  ],
  ['GET /tokens?window=7d', (t) => companionTokens(BASE, 't', { window: '7d', top: 0 }, t), mapTokens({})],
])('%s, answered without JSON', async (...[line, call, result, body]) => {
  const peer = fakePeer({ body: 'ok' })
  expect(await call(peer.transport)).toEqual(result)
  expect(peer.sent.map((sent) => [sent.line.replace(`${BASE}/companion`, ''), sent.body])).toEqual([
    [line, body],
  ])
})

test('only a confirmed push says so', async () => {
  // One peer takes both requests, so the headers can be compared in order; without confirmation
  // the header is absent, not 'false'.
  const peer = fakePeer({ body: { host: 'h' } })
  for (const confirmed of [false, true])
    await accounts.chooseBoughtOnMachine(BASE, '', {}, { confirmed }, peer.transport)
  expect(peer.sent.map(({ headers }) => headers['x-qv-confirm'])).toEqual([
    undefined,
    accounts.PUSH_BOUGHT_CONFIRM,
  ])
})

test('accounts need an id and a known provider, suggestions only the provider', () => {
  // In turn: an unknown provider, a missing id, no object at all, and a complete account whose
  // extra `plan` must survive.
  const sent = [
    { id: 'a', provider: 'cursor' },
    { provider: 'grok' },
    null,
    { id: 'b', provider: 'codex', plan: 'pro' },
  ]
  expect(accounts.readAccounts({ accounts: sent, suggestions: sent })).toEqual({
    accounts: [sent[3]],
    suggestions: [sent[1], sent[3]],
  })
})

// The first row fails before anything is sent. A bare 404 means that the runner lacks the report,
// while a 404 with an error of its own is passed on in its words.
test.each<[string, FakeAnswer, string]>([
  ['https://elsewhere.example', {}, 'Tokens must be read from a loopback runner or a Corvane node proxy'],
  [BASE, { status: 404 }, 'this runner does not have companion tokens yet'],
  [BASE, { status: 404, body: { error: 'no_project' } }, 'no_project'],
  [BASE, { status: 500 }, 'Companion returned 500'],
  [BASE, 'offline', 'Network request failed'],
])('a report from %s fails at %j', async (base, answer, message) => {
  await expect(companionTokens(base, 't', {}, fakePeer(answer).transport)).rejects.toThrow(message)
})

test('savers are completed, and the cache has a share only while it is on', () => {
  // The saver without an id is dropped; the other takes its id as title.
  expect(mapSavers({ savers: [{}, { id: 'repo_map', state: 'odd' }] }).savers).toMatchObject([
    { title: 'repo_map', state: 'unknown' },
  ])
  // 100 saved beside 300 spent is 25 percent of 400. A cache that is on without figures gives 0,
  // one that is off gives null.
  const caches = [{ state: 'on', spent: 300, saved: 100 }, { state: 'on' }, { state: 'off', saved: 1 }]
  expect(
    caches.map((cache) => cachePercent(mapSavers({ savers: [{ id: 'prompt_cache', ...cache }] }))),
  ).toEqual([25, 0, null])
})

test('every series has one number a day', () => {
  const models = [{ tokens: [1, 'x', 3, 4, 5] }, { tokens: [1] }]
  // Three days are sent, so each series must have three numbers: five are cut, one is padded with
  // zeros, and 'x' counts as 0. The null day keeps its place.
  const report = mapTokens({
    days: [{}, null, { priced: false }],
    daysBy: { models },
    sources: [{ last: '' }],
  })
  expect(report.daysBy?.models.map(({ tokens }) => tokens)).toEqual([
    [1, 0, 3],
    [1, 0, 0],
  ])
  expect(report.days.map(({ priced }) => priced)).toEqual([true, true, false])
  // The strict comparison also fails on a `last` that is there but undefined, so an empty one has
  // to be left out altogether.
  expect(report.sources).toStrictEqual([{ name: '', root: '', files: 0, state: 'empty' }])
  expect(mapTokens({ daysBy: 'x' }).daysBy).toBeNull()
})

test('counts and amounts are written short', () => {
  // A half is rounded away from zero: -1250 gives -1.3k.
  expect([999, 1000, 1_234_567, 2.5e9, 3e12, -1250].map(humanTokens).join(' ')).toBe(
    '999 1.0k 1.2M 2.5G 3.0T -1.3k',
  )
  // Cents are gone by the thousands: 1234.5 gives $1,235.
  expect([0, -3, 12.5, 999.994, 1234.5].map(humanUsd).join(' ')).toBe('$0 <$0.01 $12.50 $999.99 $1,235')
})
