/*
 * Turns a task's address into the `/task` route and opens it. An empty title or `shellSid` becomes
 * undefined first, so that `withoutGaps` drops it from the parameters.
 */
import { withoutGaps } from '@corvane/core/json'
import { router } from 'expo-router'

export interface TaskAddress {
  nodeId: string
  kind: 'run' | 'session'
  id: string
  wsId: string
  agent: string
  title?: string
  shellSid?: string
}

/** The address of the task view. */
export const taskHref = ({ nodeId, kind, id, wsId, agent, title, shellSid }: TaskAddress) => ({
  pathname: '/task' as const,
  params: withoutGaps({
    node: nodeId,
    kind,
    id,
    ws: wsId,
    agent,
    title: title || undefined,
    shell: shellSid || undefined,
  }),
})

export const openTask = (task: TaskAddress): void => router.push(taskHref(task))
