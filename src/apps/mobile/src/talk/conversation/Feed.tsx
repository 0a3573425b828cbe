import { TALK_PAGE, type TalkMessage } from '@corvane/core/talk/frames'
import { type RefObject, useEffect } from 'react'
import { StyleSheet } from 'react-native'
import { Screen } from '../../controls/frame/Screen'
import type { ListHandle } from '../../controls/frame/ScreenList'
import { EmptyState } from '../../controls/Loaded'
import { useT } from '../../languages/useT'
import { useTalk } from '../talkStore'
import { Bubble, HiddenBubble } from './Bubble'

/** Older messages are asked for this near to the top, in heights of the window. */
const EARLIER_WITHIN = 0.4

interface Handlers {
  onOpenReactions: (messageId: string) => void
  onUnblock: (userId: string) => void
}

interface FeedProps extends Handlers {
  id: string
  list: RefObject<ListHandle | null>
}

function loadEarlierOf(id: string) {
  const { openId, moreAbove, loadEarlier } = useTalk.getState()
  if (openId === id && moreAbove.get(id)) loadEarlier()
}

export function Feed({ id, list, onOpenReactions, onUnblock }: FeedProps) {
  const feed = useTalk((talk) => talk.messages.get(id))
  // A feed too short to scroll never comes near its top anew.
  const wantsMore = useTalk(
    ({ moreAbove, feedSynced }) => moreAbove.get(id) && feedSynced.has(id) && (feed?.length ?? 0) < TALK_PAGE,
  )
  useEffect(() => {
    if (wantsMore) loadEarlierOf(id)
  }, [wantsMore, id])

  if (!feed?.length) return <NoMessages id={id} />
  const showFound = () => {
    const { flash } = useTalk.getState()
    const at = flash ? feed.findIndex((message) => message.id === flash) : -1
    if (at >= 0 && at < feed.length - 1) list.current?.scrollToIndex(at)
  }
  return (
    <Screen.Thread
      ref={list}
      testID="talk-feed"
      data={feed}
      keyOf={keyOf}
      row={(message) => <Line message={message} onOpenReactions={onOpenReactions} onUnblock={onUnblock} />}
      onLoad={showFound}
      onStartReached={() => loadEarlierOf(id)}
      onStartReachedThreshold={EARLIER_WITHIN}
      gap={6}
      gutter={12}
      recycle
      dismissKeyboard
    />
  )
}

const keyOf = ({ id }: TalkMessage) => id

function Line({ message, onOpenReactions, onUnblock }: Handlers & { message: TalkMessage }) {
  const t = useT()
  const { id, from, conversationId } = message
  const selfId = useTalk((talk) => talk.selfId)
  const roster = useTalk((talk) => talk.roster)
  const isBlocked = useTalk((talk) => talk.blocked.includes(from))
  const inGroup = useTalk((talk) => talk.conversations.get(conversationId)?.kind === 'group')
  const found = useTalk((talk) => talk.flash === id)
  const mine = from === selfId
  if (isBlocked && !mine) return <HiddenBubble onUnblock={() => onUnblock(from)} />
  const author = inGroup && !mine ? roster.get(from) || t('talk.teammate') : null
  return (
    <Bubble
      message={message}
      mine={mine}
      author={author}
      roster={roster}
      selfId={selfId}
      found={found}
      onOpenReactions={onOpenReactions}
    />
  )
}

function NoMessages({ id }: { id: string }) {
  const t = useT()
  const words = useTalk(({ conversations, messages, listSynced }) => {
    const conversation = conversations.get(id)
    if (!conversation) return listSynced ? 'talk.gone' : 'talk.loading'
    // Something has been said in it, and the page is still on its way.
    return conversation.lastText && !messages.has(id) ? 'talk.loading' : 'talk.feedEmpty'
  })
  return <EmptyState text={t(words)} style={styles.nothing} />
}

const styles = StyleSheet.create({ nothing: { flex: 1, justifyContent: 'center' } })
