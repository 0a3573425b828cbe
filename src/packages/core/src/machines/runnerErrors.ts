import { fieldsOf } from '../json'
import type { Answer } from '../peer'
import { asSent, block, filled, maybe, number, or, type Read, rows, text, where } from '../read'
import { Refusal, type RefusalFacts } from '../refusal'

export const RUNNER_TOO_OLD =
  'This runner does not have that door yet — it is from an older build than the app. ' +
  'Restart the runner (⌥Space → Restart runner) and try again.'

/** A 404 without a code comes from a runner that has no such door; one with a code, from the door itself. */
export const isDoorMissing = ({ status, code }: Answer): boolean => status === 404 && !code

/** The runner lives but lacks the named door. */
export class RunnerDoorMissingError extends Refusal {
  override name = 'RunnerDoorMissingError'
  constructor(
    readonly door: string,
    answer?: RefusalFacts,
  ) {
    super(`this runner does not have ${door} yet, update the desktop app`, answer)
  }
}

const MACHINE_SETUP_CODES = ['git_missing', 'command_line_tools_missing'] as const

/** What a machine lacks before its runner can work. */
export type MachineSetupCode = (typeof MACHINE_SETUP_CODES)[number]

export class MachineSetupError extends Refusal {
  override name = 'MachineSetupError'
  constructor(
    override readonly code: MachineSetupCode,
    message: string,
    answer?: RefusalFacts,
  ) {
    super(message, answer)
  }
}

export class GitHubDoorError extends Refusal {
  override name = 'GitHubDoorError'
  constructor(code: string, message: string, answer?: RefusalFacts) {
    super(message, { ...answer, code })
  }
}

export class PullRequestError extends Refusal {
  override name = 'PullRequestError'
  constructor(code: string, message: string, answer?: RefusalFacts) {
    super(message, { ...answer, code })
  }
}

/** Why a checkout or an update could not be done, as the runner tells it. */
const checkoutBlock = block({
  error: or(filled, 'checkout_failed'),
  reason: or(filled, 'unknown'),
  message: or(text, ''),
  ref: or(text, ''),
  files: rows(asSent<unknown>),
  lock: or(asSent<NonNullable<unknown>>, null),
  worktreePath: or(filled, null),
  options: rows(asSent<unknown>),
  state: maybe(where(asSent<unknown>, Boolean)),
  commits: maybe(number),
  output: maybe(filled),
})
export type CheckoutBlock = Read<typeof checkoutBlock>

export class CheckoutBlockedError extends Refusal {
  override name = 'CheckoutBlockedError'
  constructor(
    readonly blocked: CheckoutBlock,
    answer?: RefusalFacts,
  ) {
    super(blocked.message || blocked.output || blocked.error, { ...answer, code: blocked.error })
  }
}

export class GitLockBusyError extends Refusal {
  override name = 'GitLockBusyError'
  constructor(
    readonly reason: string,
    readonly pids: number[],
    readonly ageSec: number,
    answer?: RefusalFacts,
  ) {
    super(
      reason === 'git_process_running'
        ? 'git is still running in this repository, wait for it to finish'
        : `the lock is only ${ageSec}s old, git may still be finishing`,
      answer,
    )
  }
}

/** Reads a refused checkout of `ref`. A refusal without a reason has only the words of git: they are its output. */
export function blockedFrom(body: unknown, ref: string): CheckoutBlock {
  const sent = checkoutBlock(body)
  const blocked = { ...sent, ref: sent.ref || ref }
  if (filled(fieldsOf(body).reason)) return blocked
  const output = blocked.output ?? blocked.message
  return { ...blocked, message: '', ...(output && { output }) }
}

/** The setup code that an error of a runner call stands for, or null. */
export function machineSetupCode(error: unknown): MachineSetupCode | null {
  if (error instanceof MachineSetupError) return error.code
  const said = error instanceof Error ? error.message : typeof error === 'string' ? error : ''
  return MACHINE_SETUP_CODES.find((code) => said.startsWith(code)) ?? null
}

/** The error for a refusal whose body names a setup code, or null. */
export function machineSetupError(answer: Answer): MachineSetupError | null {
  const code = MACHINE_SETUP_CODES.find((known) => known === answer.code)
  return code ? new MachineSetupError(code, answer.said, answer) : null
}
