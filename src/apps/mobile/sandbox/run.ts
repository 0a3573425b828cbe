import { failureText } from '@corvane/core/failureText'
import { DEFAULT_TIMEOUT_MS, type PocketJob } from '@corvane/core/pocket/job'
import type { Files } from '@corvane/core/pocket/project/paths'
import { endedAtLimit, notRun, type PocketRunResult } from '@corvane/core/pocket/result'
import { buildModules } from '@corvane/core/pocket/runtime/build'
import { type BuiltRun, type BuiltRunAnswer, KILL_GRACE_MS } from '@corvane/core/pocket/runtime/runBuilt'

/** The bundle of worker.ts, written in by bundle.js. */
declare const WORKER_SCRIPT: string

const workerAddress = URL.createObjectURL(new Blob([WORKER_SCRIPT], { type: 'text/javascript' }))

/** What runs have put into their bindings. It lasts as long as the page, and so no longer than the screen. */
let stored: BuiltRun['stored'] = new Map()

export function forgetStored(): void {
  stored = new Map()
}

/** Never rejects. */
export async function buildAndRun(files: Files, job: PocketJob): Promise<PocketRunResult> {
  try {
    const began = performance.now()
    const modules = buildModules(files)
    const build = { ms: Math.round(performance.now() - began) }
    return { ...(await runInWorker({ modules, job, stored })), build }
  } catch (failure) {
    return notRun({ kind: 'exception', message: failureText(failure) })
  }
}

/** A Worker for each run: nothing of one run reaches the next, and an endless loop can be ended. */
function runInWorker(run: BuiltRun): Promise<PocketRunResult> {
  return new Promise((resolve) => {
    const worker = new Worker(workerAddress)
    const limitMs = run.job.timeoutMs ?? DEFAULT_TIMEOUT_MS
    const timer = setTimeout(() => end(endedAtLimit(limitMs)), limitMs + KILL_GRACE_MS)
    function end(result: PocketRunResult) {
      clearTimeout(timer)
      worker.terminate()
      resolve(result)
    }
    // The answer comes on a channel that the project's code does not have.
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = ({ data }: MessageEvent<BuiltRunAnswer>) => {
      if (stored === run.stored) stored = data.stored
      port1.close()
      end(data.result)
    }
    worker.postMessage(run, [port2])
  })
}
