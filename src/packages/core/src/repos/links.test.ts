/*
 * Checks the requests and failures of the cloud GitHub calls and of the tracker doors, then the
 * comparison of git remote addresses. The first two groups are tables: `testCalls` rows pair a
 * request line with the call that must send it and, where it matters, the body and result, while
 * `testOutcomes` rows pair an answer with the failure it must cause. Each call receives its
 * transport from the table, so it is built anew around `via`.
 */
import type { Transport } from '../bridge'
import { testCalls, testOutcomes } from '../callTable'
import {
  cloudGithubCloneToken,
  disconnectCloudGithub,
  importCloudGithubRepo,
  listCloudGithubAccounts,
  listCloudGithubRepos,
  refreshCloudRepo,
  startCloudGithubConnect,
  startGithubScopeLink,
} from './cloudGithub'
import { trackerSource } from './trackerSource'
import { normaliseUpstream, sameUpstream } from './upstream'

describe("the service's GitHub link", () => {
  // The base ends in a slash on purpose: the expected addresses have no doubled one.
  const at = (fetchImpl: Transport) => ({ base: 'https://hub.example/', token: 't', fetchImpl })
  const linked = { answer: { body: { url: 'u' } }, gives: 'u' }
  // The expected base already holds `/api`, so the request lines below leave it out. The rows also
  // pin that a missing `expiresAt` reads as 0 and that a slash in an account id is sent as `%2F`.
  testCalls({ base: 'https://hub.example/api', token: 't', cookies: true }, [
    [
      'POST /auth/link-social',
      (via) => startCloudGithubConnect('a', 'b', at(via)),
      {
        ...linked,
        sends: {
          provider: 'github',
          scopes: ['repo', 'read:org'],
          callbackURL: 'a',
          errorCallbackURL: 'b',
          disableRedirect: true,
        },
      },
    ],
    [
      'POST /auth/link-social',
      (via) => startGithubScopeLink(['gist'], 'a', at(via)),
      { ...linked, sends: { provider: 'github', scopes: ['gist'], callbackURL: 'a' } },
    ],
    ['GET /repos/github/accounts', (via) => listCloudGithubAccounts(at(via))],
    ['GET /repos/github/repos?account=a&q=b+c', (via) => listCloudGithubRepos('a', ' b c ', at(via))],
    ['GET /repos/github/repos?account=a', (via) => listCloudGithubRepos('a', ' ', at(via))],
    [
      'DELETE /repos/github/accounts/a%2Fb',
      (via) => disconnectCloudGithub('a/b', at(via)),
      { gives: undefined },
    ],
    [
      'POST /repos/github/clone-token',
      (via) => cloudGithubCloneToken('a', 'r', at(via)),
      {
        sends: { accountId: 'a', repo: 'r', purpose: 'clone' },
        answer: { body: { token: 'k' } },
        gives: { token: 'k', expiresAt: 0 },
      },
    ],
    [
      'POST /repos/import',
      (via) => importCloudGithubRepo('u', 'a', at(via)),
      { sends: { url: 'u', accountId: 'a' } },
    ],
    ['POST /repos/r/refresh', (via) => refreshCloudRepo('r', at(via)), { gives: undefined }],
  ])
  // The rows pin the order of the checks: an account code beats the 503 around it, and a numeric
  // `error` hides the valid `code` next to it, which leaves plain `failed`. An empty token in a
  // successful answer is a failure too.
  testOutcomes('a clone token', (via) => cloudGithubCloneToken('a', 'r', at(via)), [
    ['offline', { fails: 'unavailable' }],
    [
      { status: 503, body: { code: 'needs_sign_in', accountId: 'a' } },
      { fails: { code: 'needs_sign_in', accountId: 'a' } },
    ],
    [
      { status: 500, body: { error: 'db', message: 'm' } },
      { fails: { message: 'unavailable', serverCode: 'db', serverMessage: 'm' } },
    ],
    [
      { status: 400, body: { error: 7, code: 'not_connected' } },
      { fails: { code: 'failed', status: 400, serverCode: undefined } },
    ],
    [{ body: { token: '' } }, { fails: 'failed' }],
  ])
})

describe('trackers', () => {
  const trackers = (via: Transport) => trackerSource('http://runner/', 't', via)
  const restart = 'this runner does not know tracker doors yet, restart Corvane to update it'
  // Unlike the service's calls above, these must go out without cookies.
  testCalls({ base: 'http://runner/workspaces/w', token: 't', cookies: false }, [
    ['GET /trackers', (via) => trackers(via).state('w')],
    ['POST /trackers/a%2Fb/pull', (via) => trackers(via).pull('w', 'a/b'), { sends: {} }],
    ['PUT /trackers/a/key', (via) => trackers(via).connect('w', 'a', 'k'), { sends: { value: 'k' } }],
    ['DELETE /trackers/a/key', (via) => trackers(via).forget('w', 'a')],
  ])
  // Both 404 rows get the restart message, but the code differs: a silent answer becomes
  // `runner_old`, while a `not_found` sent by the runner stays. The offline message shows the base
  // without its final slash.
  testOutcomes('state', (via) => trackers(via).state('w'), [
    [
      'offline',
      { fails: { name: 'TrackerError', code: 'offline', message: 'runner unreachable at http://runner' } },
    ],
    [{ status: 404 }, { fails: { code: 'runner_old', message: restart } }],
    [{ status: 404, body: { error: 'not_found' } }, { fails: { code: 'not_found', message: restart } }],
    [{ status: 500 }, { fails: { code: 'tracker_failed', message: 'runner 500' } }],
  ])
})

// The rows cover both the `user@host:path` form and addresses with a scheme. The second one loses
// scheme, user, port, doubled slash, final slash and `.GIT`. Only one `.git` is cut, so
// `repo.git.git` keeps the other, and `:2fa` is no port because a letter follows the digit.
test.each([
  ['git@Host.example:Org/Repo.git', 'host.example/org/repo'],
  [' HTTPS://me@host.example:8443/Org//Repo.GIT/ ', 'host.example/org/repo'],
  ['ssh://git@host.example/org/repo.git.git', 'host.example/org/repo.git'],
  ['host.example:2fa/repo', 'host.example:2fa/repo'],
])('the upstream %s', (address, key) => expect(normaliseUpstream(address)).toBe(key))

// A blank and a null both normalise to an empty key, which never counts as a match.
test('two missing upstreams are not the same', () => {
  expect([sameUpstream(' ', null), sameUpstream('git@h:a/b', 'https://h/a/b')]).toEqual([false, true])
})
