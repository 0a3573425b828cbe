/*
 * Checks which requests the relay lets through, which headers it passes on and whether bytes
 * survive base64 in both directions. A mocked fetch records the outgoing request and answers with
 * a fixed body and status 404, which must come back as a normal answer.
 */
import { fromBase64, gitRelay } from './gitRelay'

/**
 * The length leaves 2 bytes over after groups of three, so the base64 needs padding.
 */
const PACK = Uint8Array.from({ length: 100_001 }, (_, at) => at % 251)

function relayWith(token: () => Promise<string | null>) {
  const fetch = jest.fn(async (_url: string, _init: RequestInit) => new Response(PACK, { status: 404 }))
  return { fetch, relay: gitRelay({ fetch, token, githubHost: 'hub.example' }) }
}

// In turn: a push's listing, a push, plain HTTP, a lower-case method and an address with no host.
test.each([
  ['GET', 'https://a.example/r/info/refs?service=git-receive-pack'],
  ['POST', 'https://a.example/r/git-receive-pack'],
  ['POST', 'http://a.example/r/git-upload-pack'],
  ['get', 'https://a.example/r/info/refs?service=git-upload-pack'],
  ['POST', '/git-upload-pack'],
])('%s %s is refused', async (method, url) => {
  const { relay } = relayWith(async () => null)
  await expect(relay({ method, url, headers: {} })).rejects.toThrow(
    `refused: ${method} ${url} is not a git fetch`,
  )
})

// The token goes to the exact host alone, not to its subdomain. A token that is empty or cannot be
// read means a request without credentials, not a failure.
test.each([
  ['hub.example', async () => 't', { Authorization: `Basic ${btoa('x-access-token:t')}` }],
  ['hub.example', async () => '', {}],
  ['hub.example', () => Promise.reject(new Error('locked')), {}],
  ['sub.hub.example', async () => 't', {}],
])(
  '%s meets a git client with no credentials but its own (%#), and bytes go whole both ways',
  async (host, token, credentials) => {
    const { relay, fetch } = relayWith(token)
    const url = `https://${host}/r/git-upload-pack`
    const answer = await relay({
      method: 'POST',
      url,
      headers: { AUTHORIZATION: 'x', Cookie: 'y', 'user-agent': 'a browser', accept: 'z' },
      body: 'AQID',
    })
    expect(fetch.mock.calls[0]![1]).toEqual({
      method: 'POST',
      headers: { accept: 'z', 'User-Agent': expect.stringMatching(/^git\//), ...credentials },
      credentials: 'omit',
      body: Uint8Array.of(1, 2, 3),
    })
    // A constructed Response has no address of its own, so the requested one is given back.
    expect(answer).toMatchObject({ url, status: 404 })
    expect(fromBase64(answer.body).join()).toBe(PACK.join())
  },
)
