/*
 * Checks what each kind of sender carries of the session, and which side wins when a header or an
 * option is given twice. Every test starts from the session set in `beforeEach`, makes a request
 * or its options, and compares the result with what a fake recorded or the function returned.
 */
import { fakePeer } from '@corvane/core/fakePeer'
import { fakeService } from '../testing/fakeService'
import { appJson } from './appJson'
import { asPerson } from './asPerson'
import { type Sender, service, servicePeer } from './service'
import { readSessionContextFrom } from './sessionContext'

const accept = 'application/json'

// The reader is module state in `sessionContext`, so without this the null session that one test
// sets would carry over into the next.
beforeEach(() => readSessionContextFrom(() => ({ token: 'secret', orgId: 'studio' })))

// "account" lacks only the workspace header, because `headersOf` passes on the token with a null
// `orgId`.
test.each<[Sender, RequestCredentials, object]>([
  ['person', 'include', { authorization: 'Bearer secret', 'x-qv-org': 'studio' }],
  ['account', 'include', { authorization: 'Bearer secret' }],
  ['cookie', 'include', {}],
  ['nobody', 'omit', {}],
])('a request as "%s" carries its share of the session and no more', async (as, credentials, headers) => {
  const { transport, sent } = fakePeer({})
  await servicePeer({ as, base: 'https://app.example', transport }).tell('GET', '/api/me')
  expect(sent).toEqual([
    { line: 'GET https://app.example/api/me', credentials, headers: { accept, ...headers } },
  ])
})

test('a kept client speaks for whoever is signed in at each request', async () => {
  fakeService.on('/api/me', {})
  // `service` is built once at import, but its transport calls `session()` for each request, so
  // the second call already finds the null token.
  await service.tell('GET', '/api/me')
  readSessionContextFrom(() => ({ token: null, orgId: null }))
  await service.tell('GET', '/api/me')
  expect(fakeService.sent().map(({ headers }) => headers.authorization)).toEqual(['Bearer secret', undefined])
})

test("the caller's options of fetch win, and a refusal tells its status and code", async () => {
  fakeService.on('/api/shells', { status: 401, body: { error: 'expired' } })
  const asked = appJson('/api/shells', { method: 'PUT', body: '{}', headers: { 'X-QV-Org': 'other' } })
  await expect(asked).rejects.toMatchObject({ message: 'http_401', status: 401, code: 'expired' })
  expect(fakeService.sent()).toMatchObject([
    { line: 'PUT /api/shells', headers: { 'content-type': 'application/json', 'x-qv-org': 'other' } },
  ])
})

// For headers this is the reverse of `appJson` above, where the caller's workspace replaces the
// session's.
test('options as the person: the session wins over headers of the same name, the caller over the cookies', () => {
  const init = asPerson({ credentials: 'omit', headers: { Authorization: 'Bearer other', 'X-Other': '1' } })
  expect(init).toEqual({
    credentials: 'omit',
    headers: { authorization: 'Bearer secret', 'x-qv-org': 'studio', 'x-other': '1' },
  })
})
