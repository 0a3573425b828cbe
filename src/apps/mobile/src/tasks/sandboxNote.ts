import { type SandboxReport, sandboxGap } from '@corvane/core/machines/sandboxGap'
import type { Translate } from '../languages/useT'

/** What the person must mend on the machine before commands can run in the sandbox; null when nothing. */
export function taskSandboxNote(report: SandboxReport | null | undefined, t: Translate): string | null {
  const gap = sandboxGap(report)
  if (!gap) return null
  if (gap.tools) return t('task.sandboxNeeds', { n: gap.tools })
  return t(gap.reason ? 'task.sandboxAppArmor' : 'task.sandboxNone')
}
