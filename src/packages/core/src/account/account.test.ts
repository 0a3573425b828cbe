/*
 * Checks the account's profile and public page calls against a fake peer: the exact requests they
 * send, how a refusal is worded, and how gaps in an answer are filled. The last test compares two
 * mutes directly, without a peer.
 */
import { fakePeer } from '../fakePeer'
import { loadProfile, newerMute, saveProfile } from './profile'
import { loadPublicPage, publicHandleFree, setPublicPageLive } from './publicPage'

const HUB = 'https://hub.example'

test('requests go as the person, with the cookies, and with a token when there is one', async () => {
  const peer = fakePeer({ body: { profile: { handle: 'anna' } } })
  // Trailing slashes of the origin are dropped, and an empty token sends no authorization header
  // at all.
  await expect(loadProfile(`${HUB}//`, '', peer.transport)).resolves.toEqual({ handle: 'anna' })
  await saveProfile(HUB, 't', { handle: 'ann' }, peer.transport)
  await setPublicPageLive(HUB, 't', false, undefined, peer.transport)
  const asPerson = {
    headers: { authorization: 'Bearer t', 'content-type': 'application/json' },
    credentials: 'include',
  }
  expect(peer.sent).toEqual([
    { line: `GET ${HUB}/api/profile`, headers: {}, credentials: 'include' },
    { line: `PUT ${HUB}/api/profile`, ...asPerson, body: { handle: 'ann' } },
    {
      line: `POST ${HUB}/api/network/profile/unpublish`,
      ...asPerson,
      body: { subject: 'user', listed: true },
    },
  ])
})

// The service's message wins over its error code, and the code over the general sentence with the
// status.
test.each([
  [
    { error: 'handle_taken', retryAt: 5 },
    { message: 'handle_taken', code: 'handle_taken', retryAt: 5 },
  ],
  [
    { error: 'handle_taken', message: 'Taken.' },
    { message: 'Taken.', code: 'handle_taken' },
  ],
  ['', { message: 'profile service returned 500' }],
])('a refusal with %j says %j', async (body, failure) => {
  const { transport } = fakePeer({ status: 500, body })
  await expect(saveProfile(HUB, '', {}, transport)).rejects.toMatchObject(failure)
})

test('a page is shown only when the service says so, and listed unless it says otherwise', async () => {
  // Values of the wrong type count as missing: "none" is no list of links, and "yes" is not true,
  // so the handle is not reported as free.
  const peer = fakePeer({ body: { handle: 'anna', links: 'none' } }, { body: { free: 'yes' } })
  await expect(loadPublicPage(HUB, '', peer.transport)).resolves.toEqual({
    handle: 'anna',
    tagline: '',
    about: '',
    links: [],
    published: false,
    listed: true,
  })
  await expect(publicHandleFree(HUB, '', 'a&b', peer.transport)).resolves.toBe(false)
  expect(peer.sent[1]?.line).toBe(`GET ${HUB}/api/network/handle?subject=user&value=a%26b`)
})

test('of two mutes from the same moment the first counts', () => {
  const first = { muted: true, at: 2 }
  // On a tie the first argument itself comes back, so swapping the arguments would change the
  // result.
  expect(newerMute(first, { muted: false, at: 2 })).toBe(first)
  expect(newerMute(first, { muted: false, at: 3 }).muted).toBe(false)
})
