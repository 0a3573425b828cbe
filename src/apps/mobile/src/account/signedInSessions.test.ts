/*
 * Tests the session list, the two ways of signing devices out, and the rows built for display.
 * Fake peers supply a status and body and record what was sent, so both the request line and the
 * mapped error can be checked. The row tests pass a fixed time, which keeps the age wording exact.
 */
import { type FakeAnswer, fakePeer } from '@corvane/core/fakePeer'
import {
  fetchSessions,
  PERSON_ONLY,
  parseSessions,
  revokeSession,
  sessionRows,
  signOutEverywhere,
} from './signedInSessions'

const MINUTE = 60_000
const HOUR = 60 * MINUTE

test.each([401, 404, 503])('a list answered %i is not there', async (status) => {
  expect(await fetchSessions(fakePeer({ status }).transport)).toBeNull()
})

test('a refused list is a failure, never an empty list', async () => {
  await expect(fetchSessions(fakePeer({ status: 500 }).transport)).rejects.toThrow('sessions_500')
})

test('only entries that name a session are kept', () => {
  // Values of the wrong type fall back instead of dropping the entry: the text '1' is no number
  // and becomes 0, and current: 1 is not true and becomes false.
  const [only, ...others] = parseSessions({
    sessions: [null, { id: '' }, { id: 's', current: 1, createdAt: '1' }],
  })
  expect(others).toEqual([])
  expect(only).toEqual({
    id: 's',
    createdAt: 0,
    updatedAt: 0,
    expiresAt: 0,
    ipAddress: null,
    userAgent: null,
    current: false,
  })
})

// The second case pairs 409 with person_only to pin the order: the code is looked at before the
// status.
test.each<[number, unknown, string]>([
  [403, { error: 'person_only' }, 'person_only'],
  [409, { error: 'person_only' }, 'person_only'],
  [409, {}, 'current_session'],
  [404, {}, 'not_found'],
  [500, { error: 'down' }, 'down'],
  [500, 'down', 'http_500'],
])('a device that cannot be signed out: %i %j is "%s"', async (status, body, code) => {
  const { transport, sent } = fakePeer({ status, body })
  await expect(revokeSession('a/b', transport)).rejects.toMatchObject({ name: 'SessionRevokeError', code })
  // The slash in the id must be encoded, or it would split into two path segments.
  expect(sent[0]?.line).toMatch(/^DELETE .*\/api\/sessions\/a%2Fb$/)
})

test('signing out everywhere says when only a person may', async () => {
  const refuse = (answer: FakeAnswer) => signOutEverywhere(fakePeer(answer).transport)
  await expect(refuse({ status: 403, body: { error: 'person_only' } })).rejects.toThrow(PERSON_ONLY)
  // Unlike revoking one device, this ignores the body's code, so "down" still comes out as
  // http_500.
  await expect(refuse({ status: 500, body: { error: 'down' } })).rejects.toMatchObject({ code: 'http_500' })
  await expect(refuse({ status: 204 })).resolves.toBeUndefined()
})

// The ages sit on both sides of each limit; the negative one is a last use that lies ahead of this
// clock.
test.each([
  [-MINUTE, 'active now', true],
  [15 * MINUTE - 1, 'active now', true],
  [15 * MINUTE, 'active 15 minutes ago', false],
  [HOUR - 1, 'active 59 minutes ago', false],
  [HOUR, 'active 1 hour ago', false],
  [24 * HOUR - 1, 'active 23 hours ago', false],
  [25 * HOUR, 'active yesterday', false],
  [48 * HOUR, 'active 2 days ago', false],
])('a session used %i ms ago is "%s"', (age, words, active) => {
  const now = Date.UTC(2026, 11, 26)
  const [session] = parseSessions({ sessions: [{ id: 's', updatedAt: now - age, ipAddress: '192.0.2.1' }] })
  expect(sessionRows([session!], now)).toMatchObject([{ detail: `192.0.2.1 · ${words}`, active }])
})

test('this phone comes first and cannot be revoked; the others keep their order', () => {
  const sessions = parseSessions({
    sessions: [{ id: 'a' }, { id: 'b', current: true }, { id: 'c', userAgent: 'okhttp/4.12' }],
  })
  expect(sessionRows(sessions, 0)).toMatchObject([
    { id: 'b', canRevoke: false, active: true, detail: 'no address recorded · last use unknown' },
    { id: 'a', canRevoke: true, active: false, title: 'unrecognised device' },
    { id: 'c', title: 'Android app' },
  ])
})
