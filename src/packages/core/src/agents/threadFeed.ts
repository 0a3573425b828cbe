import type { ThreadPage } from './threads'
import type { ThreadWatchHandlers } from './threadWatch'

/** The pause before a broken page stream is opened again. */
export const THREAD_STREAM_RETRY_MS = 5000

export interface ThreadFeedOptions {
  /** Opens a page stream from the cursor and gives the function that closes it. */
  watch(cursor: number, handlers: ThreadWatchHandlers): () => void
  /** The reader's cursor now; asked again at every connection. */
  cursor(): number
  onPage(page: ThreadPage): void
  /** True while the reader wants no pages; they are dropped, not kept. */
  holds?(): boolean
  retryMs?: number
}

export interface ThreadFeed {
  /** Whether pages have come on the present connection. */
  streaming(): boolean
  stop(): void
}

/** Keeps a page stream open until it is stopped, or until the machine turns out to have none. */
export function openThreadFeed(options: ThreadFeedOptions): ThreadFeed {
  const { watch, cursor, onPage, holds, retryMs = THREAD_STREAM_RETRY_MS } = options
  let isStopped = false
  let isStreaming = false
  let close: (() => void) | null = null
  let retry: ReturnType<typeof setTimeout> | undefined

  function connect(): void {
    let isDown = false
    const end = watch(cursor(), {
      onPage(page) {
        if (isStopped) return
        isStreaming = true
        if (!holds?.()) onPage(page)
      },
      onDown(reason) {
        isDown = true
        isStreaming = false
        close = null
        if (!isStopped && reason !== 'missing') retry = setTimeout(connect, retryMs)
      },
    })
    // The stream may have ended before this function has the means to close it.
    close = isDown ? null : end
  }

  connect()
  return {
    streaming: () => isStreaming,
    stop() {
      isStopped = true
      isStreaming = false
      clearTimeout(retry)
      close?.()
      close = null
    },
  }
}
