import { list, type Read, record, text } from '@corvane/core/read'
import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent, useState } from 'react'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { useGoingBack, useTyped } from '../../session/typed'
import { ANSWER_LIMIT_MS } from '../mobileTalkClient'
import { showConversation } from '../showConversation'
import { directWith } from '../talkRows'
import type { TalkState } from '../talkState'
import { useTalk } from '../talkStore'

type Conversations = TalkState['conversations']
type Pending = { kind: 'dm'; userId: string } | ({ kind: 'group' } & AskedGroup)

const askedGroup = record({ title: text, known: list(text) })
/** A new group, and the ids of the conversations that there were before. */
type AskedGroup = Read<typeof askedGroup>

/** The hub does not say which request a conversation answers: a group is known by its title and by being new. */
function answerTo(pending: Pending, conversations: Conversations): string | undefined {
  if (pending.kind === 'dm') return directWith(conversations, pending.userId)?.id
  return [...conversations.values()].find(
    ({ id, kind, title }) => kind === 'group' && title === pending.title && !pending.known.includes(id),
  )?.id
}

/** Asks the hub for a conversation, and puts that in the screen's place when it is there. */
export function useNewConversation(onStarted: () => void) {
  const [pending, setPending] = useState<Pending | null>(null)
  /** The hub may have made it though its answer is late, also when the screen is opened anew. */
  const [asked, setAsked] = useTyped<AskedGroup | null>('new conversation asked', null, askedGroup)
  useGoingBack(() => setAsked(null))
  const [failed, setFailed] = useState(false)
  const answer = useTalk(({ conversations }) => pending && answerTo(pending, conversations))

  const started = useEffectEvent(() => {
    setAsked(null)
    onStarted()
  })
  const isFocused = useIsFocused()
  useEffect(() => {
    if (!pending) return
    if (answer) {
      // It takes the place of this screen only, not of one that the person has gone to meanwhile.
      if (!isFocused) return
      setPending(null)
      started()
      leaveScreen('/talk')
      showConversation(answer)
      return
    }
    const timer = setTimeout(() => {
      // A slow hub may still make the group: the list that is asked for now tells before the next try.
      useTalk.setState({ listSynced: false })
      useTalk.getState().requestConversations()
      setPending(null)
      setFailed(true)
    }, ANSWER_LIMIT_MS)
    return () => clearTimeout(timer)
  }, [pending, answer, isFocused])

  const start = (picked: readonly string[], name: string) => {
    const { status, listSynced, conversations, messagePerson, createGroup } = useTalk.getState()
    const [userId] = picked
    if (pending || !userId) return
    const title = name.trim()
    const isAgain = asked?.title === title
    const known = isAgain ? asked.known : [...conversations.keys()]
    const next: Pending = picked.length === 1 ? { kind: 'dm', userId } : { kind: 'group', title, known }
    const isThere = answerTo(next, conversations) !== undefined
    // Without an answer the list tells first whether the group has been made.
    const mayAsk = status === 'online' && (isThere || !isAgain || listSynced)
    setFailed(!mayAsk)
    if (!mayAsk) return
    if (next.kind === 'dm') messagePerson(userId)
    else if (!isThere) {
      setAsked({ title, known })
      createGroup(name, picked)
    }
    setPending(next)
  }

  return { start, isPending: pending !== null, failed }
}
