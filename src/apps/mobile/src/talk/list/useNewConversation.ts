import { useEffect, useEffectEvent, useState } from 'react'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { showConversation } from '../showConversation'
import { directWith } from '../talkRows'
import type { TalkState } from '../talkState'
import { ANSWER_LIMIT_MS, renewSocket, useTalk } from '../talkStore'

type Conversations = TalkState['conversations']
type Pending = { kind: 'dm'; userId: string } | { kind: 'group'; title: string; known: Conversations }

/** The hub does not say which request a conversation answers: a group is known by its title and by being new. */
function answerTo(pending: Pending, conversations: Conversations): string | undefined {
  if (pending.kind === 'dm') return directWith(conversations, pending.userId)?.id
  return [...conversations.values()].find(
    ({ id, kind, title }) => kind === 'group' && title === pending.title && !pending.known.has(id),
  )?.id
}

/** Asks the hub for a conversation, and puts that in the screen's place when it is there. */
export function useNewConversation(onStarted: () => void) {
  const [pending, setPending] = useState<Pending | null>(null)
  /** A group that was not answered in time: the hub may have made it all the same. */
  const [late, setLate] = useState<Pending | null>(null)
  const [failed, setFailed] = useState(false)
  const answer = useTalk(({ conversations }) => pending && answerTo(pending, conversations))

  const started = useEffectEvent(onStarted)
  useEffect(() => {
    if (!pending) return
    if (answer) {
      setPending(null)
      started()
      leaveScreen('/talk')
      showConversation(answer)
      return
    }
    const timer = setTimeout(() => {
      renewSocket()
      setPending(null)
      setLate(pending)
      setFailed(true)
    }, ANSWER_LIMIT_MS)
    return () => clearTimeout(timer)
  }, [pending, answer])

  const start = (picked: readonly string[], name: string) => {
    const { status, conversations, messagePerson, createGroup } = useTalk.getState()
    const [userId] = picked
    if (pending || !userId) return
    setFailed(status !== 'online')
    if (status !== 'online') return
    if (picked.length === 1) {
      messagePerson(userId)
      setPending({ kind: 'dm', userId })
    } else {
      const title = name.trim()
      const known = late?.kind === 'group' && late.title === title ? late.known : conversations
      const group: Pending = { kind: 'group', title, known }
      if (!answerTo(group, conversations)) createGroup(name, picked)
      setPending(group)
    }
  }

  return { start, isPending: pending !== null, failed }
}
