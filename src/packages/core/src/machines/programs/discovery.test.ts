/*
 * Checks key discovery and the Cursor calls against prepared answers. The call table covers
 * requests and the defaults filled in while reading, and the outcome table covers which failure
 * texts reach a person. The last two tests cover a base that must not be asked at all and keys
 * that arrive in announcements.
 */
import { testCalls, testOutcomes } from '../../callTable'
import { fakePeer } from '../../fakePeer'
import { cursorStatus, openInCursor } from './cursor'
import {
  announcedKeys,
  answerDiscoverConsent,
  lendDiscoveredKey,
  listDiscovered,
  NO_DISCOVERY,
} from './discovery'

const R = 'http://127.0.0.1:7681'
const named = { provider: 'p', origin: 'ENV' }
/**
 * The form that `named` takes once the reader has filled in its defaults.
 */
const key = { ...named, source: 'env', machine: '', maskedTail: '', used: false }
/**
 * Discovery rows without an answer of their own expect this empty state.
 */
const gives = NO_DISCOVERY

// `yes` is no known consent and becomes `unasked`, the tail `sk-123456` is cut to `3456`, and the
// found entry without an origin is dropped. Lending passes the whole `key`, yet only provider and
// origin may be sent, with `off` added just when it is true.
testCalls({ base: R, token: 't', cookies: true }, [
  [
    'GET /companion/discover',
    (via) => listDiscovered(R, 't', via),
    {
      answer: {
        body: {
          consent: { keys: 'look', shell: 'yes' },
          found: [{ ...named, maskedTail: 'sk-123456', mayBeWork: 1 }, { provider: 'p' }],
        },
      },
      gives: {
        ...gives,
        consent: { keys: 'look', shell: 'unasked' },
        found: [{ ...key, maskedTail: '3456', mayBeWork: true }],
      },
    },
  ],
  [
    'POST /companion/discover/consent',
    (via) => answerDiscoverConsent(R, 't', 'keys', 'look', via),
    { sends: { scope: 'keys', answer: 'look' }, gives },
  ],
  [
    'POST /companion/discover/use',
    (via) => lendDiscoveredKey(R, 't', key, false, via),
    { sends: named, gives },
  ],
  [
    'POST /companion/discover/use',
    (via) => lendDiscoveredKey(R, 't', key, true, via),
    { sends: { ...named, off: true }, gives },
  ],
  [
    'GET /cursor/status',
    (via) => cursorStatus(R, 't', via, 'https://install.example'),
    {
      answer: { body: { installed: true, models: [{ id: 'a', label: 'A', more: 1 }, { id: 'b' }] } },
      gives: {
        installed: true,
        authenticated: false,
        editor: false,
        version: '',
        installUrl: 'https://install.example',
        models: [{ id: 'a', label: 'A' }],
      },
    },
  ],
  [
    'POST /workspaces/w/cursor/open',
    (via) => openInCursor(R, 't', 'w', 'src', via),
    { sends: { cwd: 'src' }, gives: { ok: true } },
  ],
])

const notReached = {
  gives: { ok: false, said: 'Could not reach that computer just now. Try again in a moment.' },
}
// The pattern ignores case, so `That folder is gone` is passed on, while `exit 1` and a lost
// connection give the same general sentence.
testOutcomes('opening Cursor', (via) => openInCursor(R, 't', 'w', '', via), [
  [
    { status: 400, body: { message: 'That folder is gone' } },
    { gives: { ok: false, said: 'That folder is gone' } },
  ],
  [{ status: 500, body: { message: 'exit 1' } }, notReached],
  ['offline', notReached],
])

// The empty `sent` matters as much as the null: the refusal has to come before any request leaves.
test('a relay without HTTPS is not asked about Cursor', async () => {
  const { transport, sent } = fakePeer({ body: {} })
  expect([await cursorStatus('http://hub.example/api/nodes/n/proxy', 't', transport), sent]).toEqual([
    null,
    [],
  ])
})

// A null announcement, one without keys and an unreadable key each add nothing, and neither breaks
// the others.
test('announcements give their readable keys', () => {
  expect([announcedKeys({ a: {}, b: null, c: { keysFound: [named, {}] } }), announcedKeys()]).toEqual([
    [key],
    [],
  ])
})
