import {
  computerJob,
  jobFor,
  type PocketExecutor,
  type PocketProject,
  type PocketRequestForm,
} from '@corvane/core/pocket/job'
import { type PocketRunResult, readRunResult } from '@corvane/core/pocket/result'
import type { PocketHost } from '@corvane/core/pocket/sandbox/PocketHost'
import type { ComputerExecutor } from './computer/computerExecutor'
import { runInOrder } from './computer/runInOrder'

export interface Computer {
  name: string | null
  executor: ComputerExecutor
}

export interface FinishedRun {
  result: PocketRunResult
  /** From the press to the result. */
  tookMs: number
}

/**
 * Runs the project as it stands now on the computer, when one is given, and else, or when that drops out, in the
 * sandbox. `note` says who dropped out.
 */
export async function runProject(
  project: PocketProject,
  form: PocketRequestForm,
  { host, computer }: { host: PocketHost | null; computer: Computer | null },
): Promise<FinishedRun & { note: string | null }> {
  const began = Date.now()
  const job = jobFor(project.files, project.entry, form)
  const sandbox: PocketExecutor | null = host && {
    placement: 'local',
    run: (one) => host.runFiles(project.files, one),
  }
  const order = [
    computer && {
      executor: computer.executor,
      label: computer.executor.machine() || computer.name || 'Your computer',
    },
    sandbox && { executor: sandbox, label: 'This device' },
  ].filter((entry) => entry !== null)
  const { result, fallback } = await runInOrder(order, computer ? computerJob(job, project) : job)
  return { result: readRunResult(result), tookMs: Date.now() - began, note: fallback?.note ?? null }
}
