/*
 * Checks how answers about people and calls are read, with `fakeService` giving the answers that
 * each test registers before it asks.
 */
import { fakeService } from '../testing/fakeService'
import { askCallsStatus, askPeople } from './talkRequests'

// An entry without a `userId` is dropped, while a name of the wrong type only becomes empty and
// keeps its person.
test.each([
  [
    { body: { people: [null, { name: 'no id' }, { userId: 'u1', name: 7 }] } },
    { people: [{ userId: 'u1', name: '' }] },
  ],
  [{ body: '<html>' }, { error: null }],
  [{ status: 403, body: { error: 'calls_require_org' } }, { error: 'calls_require_org' }],
])('the answer %j about people is read as %j', async (answer, found) => {
  fakeService.on('/api/talk/people', answer)
  expect(await askPeople()).toEqual(found)
})

test('the status of calls is read under any status, without servers that name no address', async () => {
  const body = { configured: 1, relay: 'yes', iceServers: [{ urls: 7 }, { urls: ['turn:a'] }] }
  // The answers are used in turn: the 503 for the first request, 'offline' for the second, which
  // therefore gives null.
  fakeService.on('/api/talk/calls/status', { status: 503, body }, 'offline')
  expect(await askCallsStatus()).toEqual({
    configured: true,
    relay: null,
    iceServers: [{ urls: ['turn:a'] }],
  })
  expect(await askCallsStatus()).toBeNull()
})
