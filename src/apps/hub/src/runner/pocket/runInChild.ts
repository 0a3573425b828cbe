import { spawn } from 'node:child_process'
import { deserialize } from 'node:v8'
import { DEFAULT_TIMEOUT_MS } from '@corvane/core/pocket/job'
import { endedAtLimit, notRun, type PocketRunResult } from '@corvane/core/pocket/result'
import { type BuiltRun, type BuiltRunAnswer, KILL_GRACE_MS } from '@corvane/core/pocket/runtime/runBuilt'
import { buildSync } from 'esbuild'

/** The hub is started in the project's root. */
const CHILD = 'src/apps/hub/src/runner/pocket/child.ts'

/** `eval` would reach `import()`, and with it all of Node. The real runtime has no `eval` either. */
const NO_EVAL = '--disallow-code-generation-from-strings'

/** Node's permission model, with nothing allowed: no files, no further processes. */
const NO_RIGHTS = process.allowedNodeEnvironmentFlags.has('--permission')
  ? '--permission'
  : '--experimental-permission'

const UNSENT = 'what earlier runs have stored could not be handed on, and is deleted'

let script: string | undefined

/** One script with all that it needs, since the child may read no file. */
const childScript = () =>
  buildSync({
    entryPoints: [CHILD],
    platform: 'node',
    bundle: true,
    format: 'iife',
    write: false,
  }).outputFiles[0]!.text

/** Runs the worker in a process of its own, which is ended after its answer, at the time limit, or by the signal. */
export function runInChild(run: BuiltRun, signal: AbortSignal): Promise<BuiltRunAnswer> {
  script ??= childScript()
  const limitMs = run.job.timeoutMs ?? DEFAULT_TIMEOUT_MS
  const child = spawn(process.execPath, [NO_RIGHTS, NO_EVAL, '--max-old-space-size=256', '-'], {
    env: {},
    stdio: ['pipe', 'ignore', 'ignore', 'ipc'],
    serialization: 'advanced',
    killSignal: 'SIGKILL',
    signal,
  })
  child.stdin?.on('error', () => {}).end(script)

  return new Promise((resolve) => {
    let timer: NodeJS.Timeout | undefined
    const end = (answer: BuiltRunAnswer) => {
      clearTimeout(timer)
      child.kill('SIGKILL')
      resolve(answer)
    }
    const endWith = (result: PocketRunResult) => end({ result, stored: run.stored })
    const died = () =>
      endWith(notRun({ kind: 'exception', message: "the worker's process ended without an answer" }))
    child.on('error', died).on('close', died)
    // The limit counts from here: on a busy computer the start alone can take seconds.
    child.once('message', () => {
      timer = setTimeout(() => endWith(endedAtLimit(limitMs)), limitMs + KILL_GRACE_MS)
      child.once('message', (answer) => {
        // It comes as bytes, since a value that cannot be read would otherwise end this process and not the worker's.
        try {
          end(deserialize(answer as Uint8Array) as BuiltRunAnswer)
        } catch {
          died()
        }
      })
      try {
        child.send(run)
      } catch {
        end({ result: notRun({ kind: 'exception', message: UNSENT }), stored: new Map() })
      }
    })
  })
}
