/*
 * Reads a session's transcript page by page, sends turns to it and follows its pages as a live
 * stream. Each call takes the relay's token anew. The stream hands on pages until it goes down,
 * and the reason tells the caller whether the stream exists at all (`missing`) or merely failed
 * (`broken`).
 */
import { readThread, sendThreadTurn, threadPageOf } from '@corvane/core/agents/threads'
import { type ThreadDrop, type ThreadWatchHandlers, threadStreamUrl } from '@corvane/core/agents/threadWatch'
import { parseJson } from '@corvane/core/json'
import { promptFetch, relayBase, relayToken } from '../data/relay'
import { openEventStream } from '../platform/streams/eventStream'
import { doorMissing, streamRequest } from './relayedStreams'

export { stopRun as cancelTurn } from './runActions'

export const fetchThreadPage = (node: string, workspace: string, session: string, after: number) =>
  readThread(relayBase(node), workspace, session, relayToken(), after, promptFetch)

export const sendTurn = (
  node: string,
  workspace: string,
  session: string,
  text: string,
  model?: string,
  transport = promptFetch,
) => sendThreadTurn(relayBase(node), workspace, session, relayToken(), text, model, transport)

/** Follows the pages of a session through the service, until the stream goes down or is closed. */
export function openThreadEvents(
  node: string,
  workspace: string,
  session: string,
  after: number,
  { onPage, onDown }: ThreadWatchHandlers,
): () => void {
  let cursor = after
  let hasPage = false
  // Closes before it reports, so nothing more arrives after `onDown`. It reads `close`, which is
  // set only once `openEventStream` has returned; a handler called before that would throw.
  const goDown = (reason: ThreadDrop) => {
    close()
    onDown(reason)
  }
  const close = openEventStream(
    threadStreamUrl(relayBase(node), workspace, session, after),
    streamRequest(),
    {
      onEvent({ name, data }) {
        if (name === 'stream_error') return goDown('broken')
        const payload = name === 'page' ? parseJson(data) : undefined
        // Other events and pages that are not JSON are passed over without ending the stream.
        if (payload === undefined) return
        // The cursor stands in when a page names no `next`: after 4, `{}` gives 4 again.
        const page = threadPageOf(payload, cursor)
        cursor = page.next
        hasPage = true
        onPage(page)
      },
      onEnd(end) {
        // A stream that closes without a single page counts as missing, like a 404 or 405.
        const isMissing = end.kind === 'refused' ? doorMissing(end.status) : end.kind === 'closed' && !hasPage
        goDown(isMissing ? 'missing' : 'broken')
      },
    },
  )
  return close
}
