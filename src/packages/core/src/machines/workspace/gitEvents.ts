/*
 * Follows a workspace's git events over one of two transports, chosen by the runner's address: an
 * event source from the bridge, or an HTTP response whose text is parsed as an event stream. Both
 * report to the same listener, which passes on opening, events and the reason for going down until
 * the caller stops it. Neither transport connects again by itself here.
 */
import { openRunnerEventSource, type RunnerEventSource, streamsOverBridge } from '../../bridge'
import { parseJson } from '../../json'
import type { Peer } from '../../peer'
import { createEventParser } from '../../streams/eventStream'
import { readPieces } from '../../streams/textPieces'
import type { RunnerRequests } from '../runnerPeers'
import { doorOf } from '../workspaces'

/**
 * The HTTP way can give each of these; the bridge way gives only 'unreachable', 'missing' and
 * 'broken'.
 */
export type GitEventsDown = 'unreachable' | 'missing' | `http_${number}` | 'ended' | 'broken'

interface Listener {
  event(value: unknown): void
  down(reason: GitEventsDown): void
  open(): void
}

export function gitEventDoors({ base, plain }: RunnerRequests) {
  return {
    /** Follows a workspace's git events until the returned function is called. A stream that went down stays down. */
    gitEvents(id: string, onEvent: Listener['event'], onDown?: Listener['down'], onOpen?: Listener['open']) {
      const path = doorOf(id, '/git/events')
      let isStopped = false
      const listener: Listener = {
        // Stopping aborts the HTTP request, which then fails like a lost connection. This flag
        // keeps that failure, and late events, from reaching the caller.
        event: (value) => isStopped || onEvent(value),
        down: (reason) => isStopped || onDown?.(reason),
        open: () => isStopped || onOpen?.(),
      }
      const end = streamsOverBridge(base + path)
        ? overBridge(base + path, listener)
        : overHttp(plain, path, listener)
      return () => {
        isStopped = true
        end()
      }
    },
  }
}

function overBridge(address: string, listener: Listener): () => void {
  let source: RunnerEventSource
  try {
    source = openRunnerEventSource(address)
  } catch {
    // Reported at once, so the caller's `onDown` runs before gitEvents has returned its stop
    // function.
    listener.down('unreachable')
    return () => {}
  }
  let isOpen = false
  // A message also counts as the opening, so the listener hears `open` once and before its first
  // event, whichever of the two comes first.
  const open = () => {
    if (isOpen) return
    isOpen = true
    listener.open()
  }
  source.addEventListener('open', open)
  source.addEventListener('message', ({ data }) => {
    open()
    const value = parseJson(String(data ?? ''))
    if (value !== undefined) listener.event(value)
  })
  // An error before the opening is told as 'missing', one after it as 'broken'.
  source.onerror = () => listener.down(isOpen ? 'broken' : 'missing')
  return () => source.close()
}

function overHttp(runner: Peer, path: string, listener: Listener): () => void {
  const stop = new AbortController()
  async function follow(): Promise<GitEventsDown> {
    const response = await runner
      .send('GET', path, { headers: { accept: 'text/event-stream' }, signal: stop.signal, accept: 'any' })
      .catch(() => null)
    if (!response) return 'unreachable'
    // A success without a body is down as well: a 204 gives 'http_204'.
    if (!response.ok || !response.body) return response.status === 404 ? 'missing' : `http_${response.status}`
    listener.open()
    const events = createEventParser(listener.event)
    // A CR at the end of a read waits: its LF may come with the next one.
    let held = ''
    await readPieces(response, (piece) => {
      const text = (held + piece).replaceAll('\r\n', '\n')
      // With the pieces "a\r" and "\nb", the first pushes "a" and holds the CR; the second becomes
      // "\r\nb" and pushes "\nb", so the line ends once and not twice.
      held = text.endsWith('\r') ? '\r' : ''
      events.push(held ? text.slice(0, -1) : text)
    })
    return 'ended'
  }
  // A failed request has already become 'unreachable', so a rejection here comes from a later
  // step, such as reading the body.
  void follow().then(listener.down, () => listener.down('broken'))
  return () => stop.abort()
}
