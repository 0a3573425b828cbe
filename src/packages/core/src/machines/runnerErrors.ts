import { type Fields, fieldsOf, listOf, numberOf, textOf, withoutGaps } from '../json'

export const RUNNER_TOO_OLD =
  'This runner does not have that door yet — it is from an older build than the app. ' +
  'Restart the runner (⌥Space → Restart runner) and try again.'

/** The runner lives but lacks the named door. */
export class RunnerDoorMissingError extends Error {
  override name = 'RunnerDoorMissingError'
  constructor(readonly door: string) {
    super(`this runner does not have ${door} yet, update the desktop app`)
  }
}

const MACHINE_SETUP_CODES = ['git_missing', 'command_line_tools_missing'] as const

/** What a machine lacks before its runner can work. */
export type MachineSetupCode = (typeof MACHINE_SETUP_CODES)[number]

export class MachineSetupError extends Error {
  override name = 'MachineSetupError'
  constructor(
    readonly code: MachineSetupCode,
    message: string,
  ) {
    super(message)
  }
}

export class GitHubDoorError extends Error {
  override name = 'GitHubDoorError'
  constructor(
    readonly code: string,
    message: string,
  ) {
    super(message)
  }
}

export class PullRequestError extends Error {
  override name = 'PullRequestError'
  constructor(
    readonly code: string,
    message: string,
  ) {
    super(message)
  }
}

/** Why a checkout or an update could not be done, as the runner tells it. */
export interface CheckoutBlock {
  error: string
  reason: string
  message: string
  ref: string
  files: unknown[]
  lock: unknown
  worktreePath: string | null
  options: unknown[]
  state?: unknown
  commits?: number
  output?: string
}

export class CheckoutBlockedError extends Error {
  override name = 'CheckoutBlockedError'
  constructor(readonly blocked: CheckoutBlock) {
    super(blocked.message || blocked.output || blocked.error)
  }
}

export class GitLockBusyError extends Error {
  override name = 'GitLockBusyError'
  constructor(
    readonly reason: string,
    readonly pids: number[],
    readonly ageSec: number,
  ) {
    super(
      reason === 'git_process_running'
        ? 'git is still running in this repository, wait for it to finish'
        : `the lock is only ${ageSec}s old, git may still be finishing`,
    )
  }
}

/** Reads a refused checkout of `ref`. A refusal without a reason has only the words of git: they are its output. */
export function blockedFrom(body: unknown, ref: string): CheckoutBlock {
  const block = fieldsOf(body)
  const reason = textOf(block.reason)
  const message = textOf(block.message)
  return withoutGaps({
    error: textOf(block.error) ?? 'checkout_failed',
    reason: reason ?? 'unknown',
    message: (reason && message) ?? '',
    ref: textOf(block.ref) ?? ref,
    files: listOf(block.files),
    lock: block.lock ?? null,
    worktreePath: textOf(block.worktreePath) ?? null,
    options: listOf(block.options),
    state: block.state || undefined,
    commits: numberOf(block.commits),
    output: textOf(block.output) ?? (reason ? undefined : message),
  })
}

/** The setup code that an error of a runner call stands for, or null. */
export function machineSetupCode(error: unknown): MachineSetupCode | null {
  if (error instanceof MachineSetupError) return error.code
  const text = error instanceof Error ? error.message : typeof error === 'string' ? error : ''
  return MACHINE_SETUP_CODES.find((code) => text.startsWith(code)) ?? null
}

/** The error for a refusal whose body names a setup code, or null. */
export function machineSetupError({ error, message }: Fields): MachineSetupError | null {
  const code = MACHINE_SETUP_CODES.find((known) => known === error)
  return code ? new MachineSetupError(code, textOf(message) ?? code) : null
}
