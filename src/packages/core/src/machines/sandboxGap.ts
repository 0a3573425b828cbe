/**
 * Turns a machine's sandbox report into a sentence for its user. Only the state 'unavailable'
 * counts as a gap; missing tools are named before the AppArmor reason is considered.
 */
export interface SandboxReport {
  sandbox?: { state?: string; missing?: string[]; reason?: string }
}

/** What a machine lacks to run commands in the sandbox. */
export interface SandboxGap {
  /** The missing tools as one English text. */
  tools: string
  reason: 'apparmor' | ''
}

export function sandboxGap(report: SandboxReport | null | undefined): SandboxGap | null {
  if (report?.sandbox?.state !== 'unavailable') return null
  const { missing = [], reason } = report.sandbox
  // Names come from the report and end up in a sentence, so anything not shaped like a short
  // command name is dropped.
  const names = missing.filter((name) => /^[\w.-]{1,40}$/.test(name))
  // ['a', 'b', 'c'] gives 'a, b and c'; one name stands alone, and none gives an empty text.
  const tools = [names.slice(0, -1).join(', '), names.at(-1)].filter(Boolean).join(' and ')
  return { tools, reason: reason === 'apparmor' ? reason : '' }
}

export function sandboxNoticeText(report: SandboxReport | null | undefined): string | null {
  const gap = sandboxGap(report)
  if (!gap) return null
  if (gap.tools) return `Commands need ${gap.tools} on this machine to run in the sandbox.`
  return gap.reason
    ? 'Commands need an AppArmor rule for bubblewrap on this machine.'
    : 'Commands cannot run in the sandbox on this machine.'
}
