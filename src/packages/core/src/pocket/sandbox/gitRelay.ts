import { base64ToBytes as fromBase64, bytesToBase64 as toBase64 } from '../../text/base64'
import type { RelayRequest, RelayResponse } from './protocol'

export { fromBase64, toBase64 }

export type GitFetch = (req: RelayRequest) => Promise<RelayResponse>

export interface GitRelayOptions {
  fetch(url: string, init: RequestInit): Promise<Response>
  token(): Promise<string | null | undefined>
  /** The one host that gets the token. */
  githubHost: string
}

/** Whether this is one of the two requests of a git fetch over HTTPS. */
export function isGitFetch({ url, method }: Pick<RelayRequest, 'url' | 'method'>): boolean {
  if (!URL.canParse(url)) return false
  const { protocol, pathname, searchParams } = new URL(url)
  if (protocol !== 'https:') return false
  if (method === 'POST') return pathname.endsWith('/git-upload-pack')
  return (
    method === 'GET' && pathname.endsWith('/info/refs') && searchParams.get('service') === 'git-upload-pack'
  )
}

/** Makes the requests of a clone for the sandbox page, which has no network. Any status is an answer. */
export function gitRelay({ fetch, token, githubHost }: GitRelayOptions): GitFetch {
  return async (req) => {
    const { url, method, body } = req
    if (!isGitFetch(req)) throw new Error(`refused: ${method} ${url} is not a git fetch`)
    const headers = Object.entries(req.headers).filter(
      ([name]) => !/^(authorization|cookie|user-agent)$/i.test(name),
    )
    // GitHub answers an address without ".git" only to clients that call themselves git.
    headers.push(['User-Agent', 'git/corvane'])
    const secret = new URL(url).hostname === githubHost ? await token().catch(() => null) : null
    if (secret)
      headers.push([
        'Authorization',
        `Basic ${toBase64(new TextEncoder().encode(`x-access-token:${secret}`))}`,
      ])
    const response = await fetch(url, {
      method,
      headers: Object.fromEntries(headers),
      // The phone's client sends its cookies unless it is told not to.
      credentials: 'omit',
      ...(body && { body: fromBase64(body) }),
    })
    return {
      url: response.url || url,
      status: response.status,
      statusText: response.statusText,
      headers: Object.fromEntries(response.headers.entries()),
      body: toBase64(new Uint8Array(await response.arrayBuffer())),
    }
  }
}
