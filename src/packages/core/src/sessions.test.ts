/*
 * Checks how a User-Agent text becomes a label and a device kind, and how the session calls turn
 * answers of the service into values or errors. The peer is given its answers up front and they
 * are used up in order, so the order of calls within a test matters. What was sent is read back
 * from `peer.sent`.
 */
import { fakePeer } from './fakePeer'
import { describeUserAgent, listSessions, revokeSession, SessionsUnavailable } from './sessions'

/**
 * Names both Chrome and Safari, so the rows built on it depend on the order of the client table.
 */
const CHROME = 'AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0 Safari/537.36'

// With Electron in the text the kind is desktop, although macOS alone would give web. Without a
// known platform the label is the client alone.
test.each([
  ['okhttp/4.12.0', 'Android app', 'mobile'],
  [`Mozilla/5.0 (Windows NT 10.0; Win64; x64) ${CHROME} Edg/140.0`, 'Windows · Edge', 'web'],
  [`Mozilla/5.0 (Linux; Android 15; Pixel 9) ${CHROME}`, 'Android · Chrome', 'mobile'],
  [`Mozilla/5.0 (X11; Linux x86_64) ${CHROME}`, 'Linux · Chrome', 'web'],
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) CriOS/140 Safari/604.1', 'iOS · Chrome', 'mobile'],
  [`Mozilla/5.0 (Macintosh; Intel Mac OS X) Corvane/1.2 ${CHROME} Electron/38`, 'macOS · Corvane', 'desktop'],
  ['Corvane Mobile/0.1', 'Corvane Mobile', 'mobile'],
  ['corvane-desktop (Macintosh)', 'macOS · Corvane Desktop', 'desktop'],
  ['curl/8.5.0', 'command line', 'unknown'],
  ['  ', 'unrecognised device', 'unknown'],
  [null, 'unrecognised device', 'unknown'],
])('%p is %p', (userAgent, label, kind) => {
  expect(describeUserAgent(userAgent)).toMatchObject({ label, kind })
})

test('a list comes with cookies and the token, and a deployment without one says so', async () => {
  const peer = fakePeer({ body: { sessions: [{ id: 's1' }] } }, { status: 404, body: 'no' }, { status: 500 })
  const ask = () => listSessions('https://hub.example//', 't', peer.transport)
  await expect(ask()).resolves.toEqual([{ id: 's1' }])
  // Both trailing slashes of the base are gone before the path is joined.
  expect(peer.sent[0]).toEqual({
    line: 'GET https://hub.example/api/sessions',
    headers: { authorization: 'Bearer t' },
    credentials: 'include',
  })
  await expect(ask()).rejects.toThrow(SessionsUnavailable)
  // The 500 carries no text of its own, so the message is built from the status.
  await expect(ask()).rejects.toThrow('Session service returned 500')
})

test('a revoked session needs no answer text; a missing one is a refusal, not a missing service', async () => {
  const peer = fakePeer({ body: '' }, { status: 404, body: { error: 'not_found' } })
  await expect(revokeSession('', '', 'a/b', peer.transport)).resolves.toBeUndefined()
  expect(peer.sent[0]?.line).toBe('DELETE /api/sessions/a%2Fb')
  // The same status 404 that means a missing service for a list keeps the service's own words
  // here.
  await expect(revokeSession('', '', 'a/b', peer.transport)).rejects.toThrow('not_found')
})
