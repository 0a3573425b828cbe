import { useRouteParams } from '../../controls/frame/useRouteParams'
import { useNodes } from '../../data/portQueries'
import { useT } from '../../languages/useT'
import { useOwnerScope } from '../../session/ownerScope'
import { useSessionStore } from '../../session/sessionStore'
import { SignInGate } from '../../signIn/SignInGate'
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
  const t = useT()
  const machine = useNodes().data?.find(({ id }) => id === params.node)?.name ?? ''
  const task = { ...params, id: params.id || sid, machine }
  const isSignedOut = useSessionStore(({ status }) => status === 'signedOut')
  // Other work, or another person, starts afresh: two transcripts must never be merged.
  const key = JSON.stringify([useOwnerScope().id, task.node, task.ws, task.id])
  if (isSignedOut)
    return <SignInGate title={task.title || t('task.untitled')} text={t('term.refused.signIn')} />
  return kind === 'run' ? <RunTask key={key} {...task} /> : <SessionTask key={key} {...task} />
}
