import { useState } from 'react'
import { taskMachines, useBranches } from '../agents/taskQueries'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { useProjects } from './useProjects'

/** Where a new task is to run: what the person chose, and the next best for what they did not. */
export function useTaskPlace(given: { node: string; ws: string }) {
  const [chosen, choose] = useState({ ...given, base: '' })
  const { node: selected, nodes } = useAutoSelectNode()
  const machines = taskMachines(nodes)
  const nodeId = chosen.node || (machines.find(({ id }) => id === selected?.id) ?? machines[0])?.id || ''
  const projects = useProjects(nodeId)
  const { workspaces } = projects
  const workspace = workspaces.find(({ id }) => id === chosen.ws) ?? workspaces[0]
  const { data: branches } = useBranches(nodeId, workspace?.id)
  return {
    machines,
    nodeId,
    machine: nodes.find(({ id }) => id === nodeId),
    ...projects,
    workspace,
    branches,
    currentBranch: branches?.current || workspace?.branch || '',
    /** Empty for the current branch. */
    base: chosen.base,
    // Each choice also fixes those above it: a branch must not carry over when another machine becomes the default.
    chooseMachine: (node: string) => choose({ node, ws: '', base: '' }),
    chooseWorkspace: (ws: string) => choose({ node: nodeId, ws, base: '' }),
    chooseBase: (base: string) => choose({ node: nodeId, ws: workspace?.id ?? '', base }),
  }
}
