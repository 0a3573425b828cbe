import type { PocketExecutor, PocketJob } from '@corvane/core/pocket/job'
import type { PocketRunResult } from '@corvane/core/pocket/result'
import { logFailure } from '../../service/failure'

/** Gives the first result, also when it is a refusal. Only when an executor fails does the next one get the job. */
export async function runInOrder(
  entries: readonly { executor: PocketExecutor; label: string }[],
  job: PocketJob,
): Promise<{ result: PocketRunResult; fallback?: { note: string } }> {
  const notes: string[] = []
  for (const { executor, label } of entries) {
    try {
      const result = await executor.run(job)
      return notes.length > 0 ? { result, fallback: { note: notes.join('; ') } } : { result }
    } catch (failure) {
      logFailure(`pocket ${label}`, failure)
      notes.push(`${label} dropped out, so the next one ran it`)
    }
  }
  throw new Error(notes.join('; ') || 'no executor to run on')
}
