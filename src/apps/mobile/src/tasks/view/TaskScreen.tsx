import { useRouteParams } from '../../controls/frame/useRouteParams'
import { useNodes } from '../../data/portQueries'
import { useOwnerScope } from '../../session/ownerScope'
import { SessionTask } from '../session/SessionTask'
import { RunTask } from './RunTask'

/** One piece of agent work: a task run with its follow-ups, or a conversation. */
export function TaskScreen() {
  const { kind, sid, ...params } = useRouteParams(
    'kind',
    'node',
    'id',
    'sid',
    'ws',
    'agent',
    'title',
    'shell',
  )
  const machine = useNodes().data?.find(({ id }) => id === params.node)?.name ?? ''
  const task = { ...params, id: params.id || sid, machine }
  // Other work, or another person, starts afresh: two transcripts must never be merged.
  const key = JSON.stringify([useOwnerScope().id, task.node, task.ws, task.id])
  return kind === 'run' ? <RunTask key={key} {...task} /> : <SessionTask key={key} {...task} />
}
