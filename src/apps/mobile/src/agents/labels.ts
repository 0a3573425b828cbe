import type { WorkspaceEntry } from '@corvane/core/machines/workspaces'

export interface Ago {
  unit: 'justNow' | 'min' | 'h' | 'd'
  n: number
}

/** How long ago an ISO time was, in whole units; null for a missing or unreadable time. */
export function agoOf(time: string | null | undefined, now = Date.now()): Ago | null {
  const at = Date.parse(time ?? '')
  if (Number.isNaN(at)) return null
  const minutes = Math.floor((now - at) / 60_000)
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
