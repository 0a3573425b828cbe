/*
 * Draws nothing: one effect passes on the machine's id and name when either changes, the other
 * loads the island on mount.
 */
import { useEffect } from 'react'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { loadIsland, setIslandTarget } from './island'

/** Points the island at the selected machine. */
export function IslandSync() {
  const { node } = useAutoSelectNode()
  const id = node?.id
  const name = node?.name || 'Mac'
  useEffect(() => setIslandTarget(id ? { id, name } : null), [id, name])
  useEffect(() => loadIsland(), [])
  return null
}
