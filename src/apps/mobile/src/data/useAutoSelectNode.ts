/*
 * Keeps the stored selection in step with the list of machines.
 */
import type { NodeRecord } from '@corvane/core/machines/nodes'
import { useEffect } from 'react'
import { useSelectedNode } from './nodeStore'
import { useNodes } from './portQueries'
import { chooseNode, fallbackNode, useSeenPreference } from './preferredNode'

const NO_NODES: NodeRecord[] = []

/** The machine to work with: the selected one, or the next best, which is selected then. */
export function useAutoSelectNode() {
  const { data: nodes = NO_NODES } = useNodes()
  const { selectedNodeId, select } = useSelectedNode()
  const seen = useSeenPreference()
  const selected = nodes.find(({ id }) => id === selectedNodeId) ?? null
  const node = selected ?? fallbackNode(nodes, seen)
  const nextId = selected ? null : node?.id

  // With "a" stored but not listed and "b" as fallback, this selects "b"; on the next render
  // `nextId` is null and the effect rests. With no machine at all, nothing is selected.
  useEffect(() => {
    if (nextId && nextId !== selectedNodeId) select(nextId)
  }, [nextId, selectedNodeId, select])

  return { node, nodes, select: chooseNode }
}
