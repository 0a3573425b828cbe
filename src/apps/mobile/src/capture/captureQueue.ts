import type { ClientConfig } from '@corvane/core/capture/clientConfig'
import { CaptureQueue } from '@corvane/core/capture/queue'
import { saveLink } from '@corvane/core/capture/savedLinks'
import { inOneTab } from '../platform/inOneTab'
import { secureStore } from '../platform/storage/secureStore'
import { captureConfig } from './captureConfig'

const KEY = 'corvane.capture.queue.v1'

/** Outlives a sign-out: each link waits for the person who captured it. */
export const captureQueue = new CaptureQueue({
  read: () => secureStore.read(KEY),
  write: (text) => secureStore.write(KEY, text),
})

async function sendQueued(owner: string, config: ClientConfig): Promise<number> {
  const items = await captureQueue.list(owner)
  for (const { id, url, excerpt } of items) {
    await saveLink(url, config, { excerpt })
    await captureQueue.acknowledge(owner, id)
  }
  return items.length
}

/** Sends the owner's links in order and gives their number. The first failure ends it, and the rest stay queued. */
export const flushCapture = (owner: string): Promise<number> =>
  inOneTab(`capture.${owner}`, () => sendQueued(owner, captureConfig(owner)))
