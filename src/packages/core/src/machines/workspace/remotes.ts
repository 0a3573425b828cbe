/*
 * Shows and changes how a workspace reaches its remote, and manages the code-host accounts stored
 * on the machine. Workspace calls and basic account calls run through freshDoor, while device
 * sign-in, access checks and repository lists go through githubCall. Answers that describe a
 * remote share one reader, so callers see the same shape after reading it, changing its protocol
 * or signing in. Tokens are only passed along in request bodies.
 */
import { encoded } from '../../http'
import { asSent, block, fields, filled, isTrue, mapped, maybe, or, type Read, text } from '../../read'
import { freshDoor, type RunnerRequests } from '../runnerPeers'
import { doorOf } from '../workspaces'
import { given, sentRows, textOrEmpty } from './shapes'

/**
 * Lets a value through as it was sent, without checking its shape, so users of these fields must
 * check it themselves.
 */
const kept = maybe(asSent<unknown>)

const remoteInfo = block({
  name: textOrEmpty,
  url: textOrEmpty,
  protocol: or(filled, 'none'),
  host: textOrEmpty,
  path: textOrEmpty,
  user: maybe(text),
  branch: textOrEmpty,
  upstream: textOrEmpty,
  helpers: sentRows,
  sshKeys: sentRows,
  sshAgent: isTrue,
  ambientLogin: kept,
  account: kept,
  accountSource: kept,
})
/**
 * Derived from the reader, so a field added there appears in the type as well.
 */
export type GitRemoteInfo = Read<typeof remoteInfo>

/**
 * The remote is optional here; when present it is read by the same reader as in gitRemote.
 */
const signInAnswer = block({ remote: maybe(mapped(fields, remoteInfo)) }, { keepRest: true })

const ACCOUNTS = '/github/accounts'
/**
 * Encodes the account id but not `rest`, which must be ready for use in an address.
 */
const account = (id: string, rest = '') => ACCOUNTS + encoded`/${id}` + rest
/**
 * Trims the text and leaves the query out when nothing remains: " api " gives "?q=api", and "  "
 * gives an empty string.
 */
const search = (q = '') => (q.trim() ? encoded`?q=${q.trim()}` : '')

/** How a workspace talks to its remote, and the code-host accounts of the machine. No token is kept here. */
export function remoteDoors({ call, tell, githubCall }: RunnerRequests) {
  const get = (path: string) => freshDoor(call('GET', path))
  // Sends an empty object when the caller has no body, as for gitSSHKey.
  const post = (path: string, body: object = {}) => freshDoor(call('POST', path, { body }))
  return {
    gitRemote: (id: string) => get(doorOf(id, '/git/remote')).then(remoteInfo),
    gitRemoteCheck: (id: string) => post(doorOf(id, '/git/remote/check')),
    // Returns the remote as it stands in the answer to the change, so no second read is needed.
    gitRemoteProtocol: (id: string, protocol: string, user?: string) =>
      post(doorOf(id, '/git/remote'), { protocol, user: given(user) }).then(remoteInfo),
    gitSignIn: (id: string, token: string) => post(doorOf(id, '/git/auth'), { token }).then(signInAnswer),
    gitIdentity: (id: string) => get(doorOf(id, '/git/identity')),
    gitBindAccount: (id: string, accountId: string) =>
      freshDoor(tell('POST', doorOf(id, '/git/account'), { body: { accountId } })),
    gitExportAccount: (id: string, accountId: string) =>
      post(doorOf(id, '/git/account/export'), { accountId }),
    gitSSHKey: (id: string) => post(doorOf(id, '/git/ssh-key')),
    githubAccounts: () => get(ACCOUNTS),
    githubAccountAdd: (token: string, host?: string) => post(ACCOUNTS, { token, host: given(host) }),
    githubAccountRemove: (accountId: string) => freshDoor(tell('DELETE', account(accountId))),
    githubAccountDefault: (accountId: string) =>
      freshDoor(tell('POST', account(accountId, '/default'), { body: {} })),
    // Starts the device sign-in; githubDevicePoll then asks about it with a code, one request per
    // call, so repeating and waiting are up to the caller.
    githubDeviceStart: (host?: string) =>
      githubCall('POST', `${ACCOUNTS}/device`, { body: { host: given(host) } }),
    githubDevicePoll: (code: string) => githubCall('GET', ACCOUNTS + encoded`/device/${code}`),
    /** Whether the machine may clone from this address. */
    gitAccess: (gitUrl: string, token?: string, generateKey?: boolean) =>
      githubCall('POST', '/git/access', {
        body: { gitUrl, token: given(token), generateKey: given(generateKey) },
      }),
    githubAccountRepos: (accountId: string, q?: string) =>
      githubCall('GET', account(accountId, `/repos${search(q)}`)),
    // Takes no account id, unlike githubAccountRepos, but treats the search text in the same way.
    githubMachineRepos: (q?: string) => githubCall('GET', `/github/repos${search(q)}`),
  }
}
