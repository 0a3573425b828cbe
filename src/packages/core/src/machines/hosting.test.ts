/*
 * Runs the hosting calls against a fake peer that gives set answers and records what is sent. The
 * tests prove the request lines, how bad answers become errors, and that an abort comes back
 * untouched. The last test depends on its order, since the remembered availability is shared by
 * the module until it is reset.
 */
import { installPlatformFetch } from '../bridge'
import { type FakeAnswer, fakePeer } from '../fakePeer'
import { __resetHostingAvailable, hostingAvailable, hostService, listHosted, unhostService } from './hosting'

test('a service is hosted and taken down', async () => {
  const peer = fakePeer({ body: { id: 's' } })
  // The two slashes at the end of the base must collapse, while the slash in the id `s/` must
  // survive as `%2F`.
  const options = { base: 'https://h//', fetchImpl: peer.transport }
  expect(await hostService({ name: 'n' }, options)).toEqual({ id: 's' })
  await unhostService('s/', options)
  expect(peer.sent).toMatchObject([
    { line: 'POST https://h/api/hosted', body: { name: 'n' }, credentials: 'include' },
    { line: 'DELETE https://h/api/hosted/s%2F', headers: { 'content-type': 'application/json' } },
  ])
})

const UNAVAILABLE = { name: 'HostingUnavailableError' }

test.each<[FakeAnswer, object]>([
  ['offline', UNAVAILABLE],
  [{ body: '<html>' }, UNAVAILABLE],
  [{ status: 503, body: { message: 'x' } }, UNAVAILABLE],
  [{ status: 400, body: { error: 'not_configured' } }, UNAVAILABLE],
  [{ status: 400, body: { error: 'bad', message: 'No name.' } }, { message: 'No name.' }],
  [{ status: 400, body: { error: 'bad' } }, { message: 'bad' }],
])('%j fails as %j', async (answer, failure) => {
  await expect(listHosted({ fetchImpl: fakePeer(answer).transport })).rejects.toMatchObject(failure)
})

test('the abort of the caller is passed on as it is', async () => {
  const signal = AbortSignal.abort()
  await expect(listHosted({ fetchImpl: () => Promise.reject(signal.reason) }, signal)).rejects.toBe(
    signal.reason,
  )
})

test('availability is asked once, unless the caller brings its own transport', async () => {
  expect(await hostingAvailable({ fetchImpl: fakePeer({ body: { configured: true } }).transport })).toBe(true)
  // The first answer is a failure and the second a yes, so `[false, false]` shows that the failure
  // was kept and the earlier yes, from the caller's own transport, was not.
  installPlatformFetch(fakePeer('offline', { body: { configured: true } }).transport)
  expect([await hostingAvailable(), await hostingAvailable()]).toEqual([false, false])
  __resetHostingAvailable()
  expect(await hostingAvailable()).toBe(true)
})
