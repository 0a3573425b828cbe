import type { Transport } from '../../bridge'
import type { Answer } from '../../peer'
import { asSent, isTrue, maybe, number, type Read, record, rows, text } from '../../read'
import { runnerDoors, runnerRules } from '../doors'
import { doorOf } from '../workspaces'

// A workspace declares in env.yaml what it needs of a machine, and the runner checks the machine against that.

const GAPS_NAMED = 3

/** `want` is the version or form that is wanted. */
const envGap = record({ name: text, want: maybe(text) })
export type EnvGap = Read<typeof envGap>

const envVerdict = record({ checked: maybe(number), ready: isTrue, gaps: rows(envGap) })

/** As the runner sends it. */
export interface EnvReport {
  /** Why the declaration does not parse. */
  error?: string
  verdict?: Read<typeof envVerdict>
  /** False when the report is about a declaration that the runner proposes. */
  declared?: boolean
}

const envRules = (answer: Answer) =>
  answer.status === 404 && answer.code === 'not_found' ? { kind: 'absent' as const } : runnerRules(answer)

const read = asSent<EnvReport>

export const workspaceEnv = (
  base: string,
  token: string,
  id: string,
  { fresh }: { fresh?: boolean } = {},
  transport?: Transport,
) => runnerDoors(base, token, transport, envRules).ask('GET', doorOf(id, '/env'), { query: { fresh }, read })

/** Adopts a proposed declaration. */
export const confirmWorkspaceEnv = (
  base: string,
  token: string,
  id: string,
  manifest: unknown,
  transport?: Transport,
) =>
  runnerDoors(base, token, transport, envRules).ask('PUT', doorOf(id, '/env'), {
    body: { manifest, confirm: true },
    read,
  })

export const machineEnv = (
  base: string,
  token: string,
  { fresh }: { fresh?: boolean } = {},
  transport?: Transport,
) => runnerDoors(base, token, transport, envRules).ask('GET', '/machine/env', { query: { fresh }, read })

export const gapLabel = ({ name, want }: EnvGap): string =>
  want && want !== 'any' ? `${name} ${want}` : name

/** A report in one line. */
export function envNote(report: EnvReport): string {
  const verdict = envVerdict(report.verdict)
  if (report.error || !verdict) return 'env.yaml does not parse'
  const { checked, ready, gaps } = verdict
  if (checked === 0) return 'env: nothing declared'
  const suffix = report.declared === true ? '' : ' (proposed env)'
  if (ready && gaps.length === 0) return `ready${suffix}`
  const more = gaps.length > GAPS_NAMED ? ` +${gaps.length - GAPS_NAMED} more` : ''
  return `missing: ${gaps.slice(0, GAPS_NAMED).map(gapLabel).join(', ')}${more}${suffix}`
}
