/*
 * Takes a job, checks its files out into a temporary folder, builds them into modules, and then
 * runs and typechecks them side by side. What a run leaves in its bindings goes to the next run of
 * the same repository through `kept`. The signal given to these steps aborts with the call or with
 * the closing of the area, and the folder is removed whether the run succeeds or throws.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { PocketRunResult } from '@corvane/core/pocket/result'
import { buildModules } from '@corvane/core/pocket/runtime/build'
import type { BuiltRun } from '@corvane/core/pocket/runtime/runBuilt'
import { dictionary, filled, maybe, number, record, rows, text, where } from '@corvane/core/read'
import { bodyOf, HttpError } from '../../http'
import type { Computer, RunnerArea } from '../area'
import { checkOut } from '../pocket/checkOut'
import { runInChild } from '../pocket/runInChild'
import { typecheck } from '../pocket/typecheck'

/**
 * The longest time that a job may ask for: 60,000 ms passes the check, 60,001 does not.
 */
const LONGEST_RUN_MS = 60_000

/**
 * `baseSha` must be a full commit id of 40 lowercase hex digits; a short one such as `3f2a9c1`
 * does not pass.
 */
const readJob = record({
  baseSha: where(text, (sha) => /^[0-9a-f]{40}$/.test(sha)),
  patch: text,
  entry: filled,
  request: record({ method: text, url: text, headers: maybe(dictionary(text)), body: maybe(text) }),
  vars: maybe(dictionary(text)),
  bindings: maybe(dictionary(rows(text))),
  repo: maybe(filled),
  timeoutMs: maybe(where(number, (ms) => ms > 0 && ms <= LONGEST_RUN_MS)),
})

/**
 * Runs the workers of the pocket runtime. It admits every phone of the account without asking, offers no direct way
 * over the local network, and runs a worker in Node.js with played bindings: so its results never claim the real
 * runtime.
 */
export function pocket({ name: machine }: Computer): RunnerArea {
  // One controller serves all runs, so `close` aborts every run under way. It cannot be reset: a
  // run that comes later starts with an aborted signal.
  const closing = new AbortController()
  /** What runs have left in their bindings, by repository. */
  const kept = new Map<string | undefined, BuiltRun['stored']>()

  return {
    routes: {
      'POST /pocket/hello': () => Response.json({ machine }),

      'POST /pocket/run': async (call) => {
        const job = readJob((await bodyOf(call)).job)
        if (!job) throw new HttpError(400, 'bad_job', 'The job cannot be read.')
        const signal = AbortSignal.any([call.signal, closing.signal])
        // `mkdtemp` adds a random ending, so runs at the same time do not share a folder.
        const folder = await mkdtemp(join(tmpdir(), 'corvane-pocket-'))
        try {
          const files = await checkOut(folder, job, signal)
          const began = Date.now()
          const modules = buildModules(files)
          // Times only the building of the modules; the checkout before it is not counted.
          const build = { ms: Date.now() - began }
          const [{ result, stored }, types] = await Promise.all([
            runInChild({ modules, job, stored: kept.get(job.repo) ?? new Map() }, signal),
            typecheck(folder, files, job.entry, signal),
          ])
          // Reached only when both the run and the typecheck have returned. If either throws, the
          // next run starts from the earlier map. Jobs that name no repository share the entry
          // under `undefined`.
          kept.set(job.repo, stored)
          const answer: PocketRunResult = {
            ...result,
            placement: 'computer',
            machine,
            build,
            typecheck: types,
          }
          return Response.json(answer)
        } finally {
          await rm(folder, { recursive: true, force: true })
        }
      },
    },
    close: () => closing.abort(),
  }
}
