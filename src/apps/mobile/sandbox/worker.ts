// One run of a project, inside a Worker of the sandbox page.
import { type BuiltRun, runBuilt } from '@corvane/core/pocket/runtime/runBuilt'
import { allowAllHeaders } from './allHeaders'

/**
 * The ways to the page's storage, where the clone lies and one run could leave something for the next, and to a fresh
 * scope that would have them again.
 */
const WITHHELD = [
  'indexedDB',
  'caches',
  'storage',
  'storageBuckets',
  'webkitRequestFileSystem',
  'webkitRequestFileSystemSync',
  'webkitResolveLocalFileSystemURL',
  'webkitResolveLocalFileSystemSyncURL',
  'Worker',
]

for (const start of [globalThis, navigator]) {
  for (let scope: object = start; scope; scope = Object.getPrototypeOf(scope)) {
    for (const name of WITHHELD) Reflect.deleteProperty(scope, name)
  }
}

allowAllHeaders()

// biome-ignore lint/security/noGlobalEval: running the project's code is the job, and unlike `Function` this keeps its line numbers
const evaluate = (script: string) => globalThis.eval(script)

addEventListener(
  'message',
  async ({ data, ports: [port] }: MessageEvent<BuiltRun>) =>
    port?.postMessage(await runBuilt(data, evaluate)),
  { once: true },
)
