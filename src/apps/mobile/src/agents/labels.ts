import type { WorkspaceEntry } from '@corvane/core/machines/workspaces'

interface Ago {
  unit: 'justNow' | 'min' | 'h' | 'd'
  n: number
}

/** How long ago an ISO time was, in whole units; null for a missing or unreadable time. */
export function agoOf(time: string | null | undefined, at = Date.now()): Ago | null {
  const minutes = Math.floor((at - Date.parse(time ?? '')) / 60_000)
  if (Number.isNaN(minutes)) return null
  if (minutes < 1) return { unit: 'justNow', n: 0 }
  if (minutes < 60) return { unit: 'min', n: minutes }
  const hours = Math.floor(minutes / 60)
  return hours < 24 ? { unit: 'h', n: hours } : { unit: 'd', n: Math.floor(hours / 24) }
}

const lastPart = (address: string, between: RegExp) => address.split(between).findLast(Boolean)

/** A short label: the workspace's folder, else its repository, else the start of its id. */
export function workspaceLabel({
  id,
  path = '',
  upstream = '',
}: Pick<WorkspaceEntry, 'id' | 'path' | 'upstream'>): string {
  const repository = lastPart(upstream.replace(/\.git$/, ''), /[/:]/)
  return (lastPart(path, /\//) ?? path) || repository || id.slice(0, 8)
}

/** The last folder of a path. */
export const projectName = (path: string | null | undefined): string =>
  path ? (lastPart(path, /\//) ?? path) : ''

/** A size in tokens, in thousands from 1000 on; null for none. */
export function ctxLabel(size: number | null | undefined): string | null {
  if (!size || size < 0) return null
  return size < 1000 ? String(size) : `${Math.round(size / 1000)}k`
}

const AGENT_LABELS = new Map([
  ['claude', 'Claude'],
  ['codex', 'Codex'],
  ['shell', 'Shell'],
])

export const agentLabel = (agent?: string | null): string => AGENT_LABELS.get(agent ?? '') ?? agent ?? ''

/** The facts that are known, on one line. */
export const factsLine = (...facts: (string | null | undefined)[]): string =>
  facts.filter(Boolean).join(' · ')

/** The workspace that is named like the project's folder, else the first. */
export function wsForProject(workspaces: readonly { id: string }[], project?: string): string | null {
  const folder = projectName(project).toLowerCase()
  return (workspaces.find(({ id }) => id.toLowerCase() === folder) ?? workspaces[0])?.id ?? null
}
