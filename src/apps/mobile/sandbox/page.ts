// The sandbox page: it runs worker projects and clones repositories for the app, which it knows only by messages.
import { failureText } from '@corvane/core/failureText'
import { normalize } from '@corvane/core/pocket/project/paths'
import { parseToPage, type ToPage } from '@corvane/core/pocket/sandbox/protocol'
import { post, takeHttpResult } from './bridge'
import { cloneRepository, openFile } from './repository'
import { buildAndRun, forgetStored } from './run'

const asError = (failure: unknown) => ({ error: failureText(failure) })

/**
 * Replies bear the id of their message, since a short run may be answered before a clone that
 * began earlier.
 */
async function handle(message: ToPage): Promise<void> {
  const { id } = message
  switch (message.type) {
    case 'http-result':
      return takeHttpResult(message)
    case 'run': {
      const { code, job } = message
      // A lone script becomes a project of one file, under the same normalized path as its entry.
      return post({ type: 'result', id, result: await buildAndRun({ [normalize(job.entry)]: code }, job) })
    }
    case 'build-run':
      return post({ type: 'result', id, result: await buildAndRun(message.files, message.job) })
    case 'clone': {
      const cloning = cloneRepository(message, (progress) => post({ type: 'progress', id, ...progress }))
      // A failure becomes an `error` field here, so the app gets a `repo` reply either way.
      const outcome = await cloning.then((repo) => ({ repo }), asError)
      // Only a finished clone clears what runs have stored; after a failed one it stays.
      if ('repo' in outcome) forgetStored()
      return post({ type: 'repo', id, ...outcome })
    }
    case 'open':
      return post({ type: 'file', id, ...(await openFile(message.path).catch(asError)) })
  }
}

// Android's web view delivers to the document, not to the window.
document.addEventListener('message', (event) => {
  const message = parseToPage((event as MessageEvent).data)
  // Not awaited in turn: a clone waits for `http-result` messages, and would never end if they had
  // to queue behind it.
  if (message) void handle(message)
})

// Sent last, when the listener is in place to take whatever follows.
post({
  type: 'ready',
  caps: {
    origin: window.origin,
    indexedDB: typeof indexedDB !== 'undefined',
    wasm: typeof WebAssembly !== 'undefined',
    worker: typeof Worker !== 'undefined',
  },
})
