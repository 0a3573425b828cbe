// One run of a project, inside a Worker of the sandbox page.
import { type BuiltRun, runBuilt } from '@corvane/core/pocket/runtime/runBuilt'

/** The ways to the page's storage, where the clone lies, and to a fresh scope that would have them again. */
const WITHHELD = ['indexedDB', 'caches', 'Worker']

for (let scope = globalThis; scope; scope = Object.getPrototypeOf(scope)) {
  for (const name of WITHHELD) Reflect.deleteProperty(scope, name)
}

// biome-ignore lint/security/noGlobalEval: running the project's code is the job, and unlike `Function` this keeps its line numbers
const evaluate = (script: string) => globalThis.eval(script)

addEventListener(
  'message',
  async ({ data, ports: [port] }: MessageEvent<BuiltRun>) =>
    port?.postMessage(await runBuilt(data, evaluate)),
  { once: true },
)
