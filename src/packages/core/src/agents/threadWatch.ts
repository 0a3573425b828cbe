/*
 * Follows one session's pages over either the bridge's event source or a plain HTTP read, and
 * reports them through two callbacks. Both ways feed the same two closures in watchThread, which
 * share a cursor, an up flag and a has-page flag. The up flag lets at most one onDown through and
 * silences everything after closing. Opening a stream again is left to the caller.
 */
import {
  openRunnerEventSource,
  platformFetch,
  type RunnerEventSource,
  streamsOverBridge,
  type Transport,
} from '../bridge'
import { baseOf } from '../http'
import { parseJson } from '../json'
import { peer } from '../peer'
import { readPieces } from '../streams/textPieces'
import { streamBlocks } from './streamBlocks'
import { sessionPath, type ThreadPage, threadPageOf } from './threads'

/** The address of a session's page stream: the service's own one for a machine behind its relay. */
export function threadStreamUrl(base: string, workspace: string, session: string, after = 0): string {
  const root = baseOf(base)
  const path = `${sessionPath(workspace, session)}/transcript`
  const query = after > 0 ? `?after=${after}` : ''
  // A relay base loses its "/proxy" ending: ".../api/nodes/n/proxy" leads to
  // ".../api/nodes/n/workspaces/...".
  const relay = /^(.*\/api\/nodes\/[^/]+)\/proxy$/.exec(root)?.[1]
  return relay ? `${relay}${path}/events${query}` : `${root}${path}/stream${query}`
}

/** Why a page stream ended: the machine has none for this session, or it broke and may be opened again. */
export type ThreadDrop = 'missing' | 'broken'

export interface ThreadWatchHandlers {
  onPage(page: ThreadPage): void
  onDown(reason: ThreadDrop): void
}

/** Follows a session's page stream until it goes down or the returned function is called. */
export function watchThread(
  base: string,
  workspace: string,
  session: string,
  token: string,
  after: number,
  handlers: ThreadWatchHandlers,
  transport: Transport = platformFetch,
): () => void {
  if (!baseOf(base)) {
    // This runs before watchThread returns, so a handler must not count on having the closing
    // function yet.
    handlers.onDown('missing')
    return () => {}
  }
  const address = threadStreamUrl(base, workspace, session, after)
  let cursor = after
  let isUp = true
  let hasPage = false

  const deliver = (data: unknown) => {
    const payload = parseJson(String(data ?? ''))
    if (!isUp || payload === undefined) return
    const page = threadPageOf(payload, cursor)
    // A page without its own cursor keeps this one, so it must move along with each page.
    cursor = page.next
    hasPage = true
    handlers.onPage(page)
  }
  // The default is worked out at each call: an end before the first page means "missing", which
  // stops openThreadFeed from retrying.
  const goDown = (reason: ThreadDrop = hasPage ? 'broken' : 'missing') => {
    if (!isUp) return
    isUp = false
    handlers.onDown(reason)
  }

  const end = streamsOverBridge(address)
    ? watchOverBridge(address, deliver, goDown)
    : watchOverHttp(address, token, deliver, goDown, transport)
  return () => {
    // The flag falls first, because aborting makes the pending read settle and call goDown.
    isUp = false
    end()
  }
}

function watchOverBridge(
  address: string,
  deliver: (data: unknown) => void,
  goDown: (reason?: ThreadDrop) => void,
): () => void {
  let source: RunnerEventSource
  try {
    source = openRunnerEventSource(address)
  } catch {
    goDown('missing')
    return () => {}
  }
  source.addEventListener('page', (event) => deliver(event.data))
  source.onerror = () => {
    source.close()
    goDown()
  }
  return () => source.close()
}

function watchOverHttp(
  address: string,
  token: string,
  deliver: (data: unknown) => void,
  goDown: (reason?: ThreadDrop) => void,
  transport: Transport,
): () => void {
  const stop = new AbortController()
  const read = async () => {
    const request = { headers: { accept: 'text/event-stream' }, signal: stop.signal, accept: 'any' } as const
    const response = await peer({ base: address, token, transport })
      .send('GET', '', request)
      .catch(() => null)
    // A failed request has no status and counts as broken, so it may be retried; only a 404 is
    // missing here.
    if (!response?.ok || !response.body) return goDown(response?.status === 404 ? 'missing' : 'broken')
    const blocks = streamBlocks(({ event, data }) => {
      if (event?.trim() === 'page') deliver(data)
    })
    // A stream that fails is treated like one that ends.
    await readPieces(response, (piece) => blocks.push(piece)).catch(() => {})
    goDown()
  }
  void read()
  return () => stop.abort()
}
