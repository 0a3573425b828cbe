/*
 * Talks to the service's GitHub doors: linking an account, listing accounts and repositories,
 * getting clone tokens, importing and refreshing. Each exported function builds its own peer
 * through `service`, so calls share no state. Failures of the peer come out as `CloudGithubError`,
 * made in one of three places: no answer, a refusal, or a success whose body does not fit the
 * reader.
 */
import { encoded } from '../http'
import { type Answer, peer } from '../peer'
import { field, filled, number, or, record, text } from '../read'
import { type ServiceOptions, serviceOf } from '../serviceOptions'

export const CLOUD_GITHUB_SCOPES: readonly string[] = ['repo', 'read:org']

/**
 * These codes pass from the answer to the caller unchanged; `refused` folds other server codes
 * into `unavailable` or `failed`.
 */
const ACCOUNT_CODES = ['needs_sign_in', 'not_connected'] as const

/** No `Refusal`: its callers tell a network failure by the missing status. */
export class CloudGithubError extends Error {
  override name = 'CloudGithubError'
  /** The GitHub account that must sign in again or is not linked. */
  readonly accountId?: string
  readonly status?: number
  readonly serverCode?: string
  readonly serverMessage?: string

  constructor(
    readonly code: 'unavailable' | 'failed' | (typeof ACCOUNT_CODES)[number],
    facts: Pick<CloudGithubError, 'accountId' | 'status' | 'serverCode' | 'serverMessage'> = {},
  ) {
    super(code)
    Object.assign(this, facts)
  }
}

/**
 * Account codes are looked up before the status counts, so a 503 with `needs_sign_in` stays
 * `needs_sign_in`, while a 500 with `db` becomes `unavailable` and keeps `db` in `serverCode`.
 */
function refused({ status, body }: Answer): CloudGithubError {
  // The first truthy value is picked before its type is checked: `error: 7` hides a `code` beside
  // it and leaves `serverCode` undefined.
  const serverCode = filled(body.error || body.code)
  const facts = { status, serverCode, serverMessage: text(body.message) }
  const code = ACCOUNT_CODES.find((known) => known === serverCode)
  if (code) return new CloudGithubError(code, { ...facts, accountId: text(body.accountId) })
  return new CloudGithubError(status >= 500 ? 'unavailable' : 'failed', facts)
}

const service = (options?: ServiceOptions) =>
  peer({
    ...serviceOf(options),
    unreachable: () => new CloudGithubError('unavailable'),
    refused,
    // Keeps the status, so that an unreadable success is not taken for a network failure.
    unreadable: ({ status }) => new CloudGithubError('failed', { status }),
  })

const startLink = (link: object, options?: ServiceOptions) =>
  service(options).json('POST', '/api/auth/link-social', {
    body: { provider: 'github', ...link },
    read: field('url', filled),
  })

/** Gives the address where the person grants access to their repositories. */
export const startCloudGithubConnect = (
  callbackURL: string,
  errorCallbackURL: string,
  options?: ServiceOptions,
) => startLink({ scopes: CLOUD_GITHUB_SCOPES, callbackURL, errorCallbackURL, disableRedirect: true }, options)

/** Gives the address where the person grants these scopes. */
export const startGithubScopeLink = (
  scopes: readonly string[],
  callbackURL: string,
  options?: ServiceOptions,
) => startLink({ scopes, callbackURL }, options)

export const listCloudGithubAccounts = (options?: ServiceOptions) =>
  service(options).json('GET', '/api/repos/github/accounts')

/**
 * A query of blanks only trims to an empty string, and `q` then stays out of the address.
 */
export const listCloudGithubRepos = (account: string, query = '', options?: ServiceOptions) =>
  service(options).json('GET', '/api/repos/github/repos', { query: { account, q: query.trim() } })

export const disconnectCloudGithub = (accountId: string, options?: ServiceOptions) =>
  service(options).tell('DELETE', encoded`/api/repos/github/accounts/${accountId}`)

/** A short-lived token for cloning one repository. */
export const cloudGithubCloneToken = (accountId: string, repo: string, options?: ServiceOptions) =>
  service(options).json('POST', '/api/repos/github/clone-token', {
    body: { accountId, repo, purpose: 'clone' },
    read: record({ token: filled, expiresAt: or(number, 0) }),
  })

export const importCloudGithubRepo = (url: string, accountId: string, options?: ServiceOptions) =>
  service(options).json('POST', '/api/repos/import', { body: { url, accountId } })

export const refreshCloudRepo = (repoId: string, options?: ServiceOptions) =>
  service(options).tell('POST', encoded`/api/repos/${repoId}/refresh`)
