import { useState } from 'react'
import { taskMachines, useBranches } from '../agents/taskQueries'
import { useAutoSelectNode } from '../data/useAutoSelectNode'
import { useProjects } from './useProjects'

/** Where a new task is to run: what the person chose, and the next best for what they did not. */
export function useTaskPlace(given: { node: string; ws: string }) {
  const [chosen, choose] = useState({ ...given, base: '' })
  const { node: selected, nodes } = useAutoSelectNode()
  const machines = taskMachines(nodes)
  // What stood here when the person began to write stays, though another device selects another machine or this one
  // falls asleep: the task would start on a computer that it was not written for.
  const [shown, show] = useState({ node: '', ws: '' })
  const best = machines.find(({ id }) => id === selected?.id) ?? machines[0]
  const nodeId = chosen.node || (nodes.find(({ id }) => id === shown.node) ?? best)?.id || ''
  const projects = useProjects(nodeId)
  const { workspaces } = projects
  const shownWs = nodeId === shown.node ? shown.ws : ''
  const find = (ws: string) => workspaces.find(({ id }) => id === ws)
  const workspace = find(chosen.ws) ?? find(shownWs) ?? workspaces[0]
  const ws = workspace?.id ?? shownWs
  if (nodeId !== shown.node || ws !== shown.ws) show({ node: nodeId, ws })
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
