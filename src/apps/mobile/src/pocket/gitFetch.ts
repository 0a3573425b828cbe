import { type GitFetch, type GitRelayOptions, gitRelay } from '@corvane/core/pocket/sandbox/gitRelay'
import { http } from '../platform/http'
import { settings } from '../platform/settings'
import { secureStore } from '../platform/storage/secureStore'

/** The person's GitHub token, if they have one there. The app never writes it. */
export const GITHUB_TOKEN_KEY = 'corvane.pocket.github-token'

const keystoreToken = () => secureStore.read(GITHUB_TOKEN_KEY).catch(() => null)

export const createGitFetch = ({
  fetch = http,
  token = keystoreToken,
}: Partial<Omit<GitRelayOptions, 'githubHost'>> = {}): GitFetch =>
  gitRelay({ fetch, token, githubHost: settings.pocket.githubHost })
