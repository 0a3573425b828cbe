import { TALK_PAGE, type TalkMessage } from '@corvane/core/talk/frames'
import { type RefObject, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Screen } from '../../controls/frame/Screen'
import type { ListHandle } from '../../controls/frame/scrolling/ScreenList'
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

/** The row before the found message, which is easier to place with what led up to it. */
function placeOfFound(id: string): number | undefined {
  const { messages, flash, jump } = useTalk.getState()
  const at = flash && !jump ? (messages.get(id)?.findIndex((message) => message.id === flash) ?? -1) : -1
  return at < 0 ? undefined : Math.max(at - 1, 0)
}

export function Feed({ id, list, onOpenReactions, onUnblock }: FeedProps) {
  const feed = useTalk((talk) => talk.messages.get(id))
  const selfId = useTalk((talk) => talk.selfId)
  // A search hit is the last message when older ones were fetched for it; among loaded ones it may be anywhere.
  const [openAt] = useState(() => placeOfFound(id))
  // A feed too short to scroll never reports that its top is near, so the earlier page is asked for here.
  const wantsMore = useTalk(
    ({ moreAbove, feedSynced, jump }) =>
      moreAbove.get(id) &&
      (feedSynced.has(id) || jump?.conversationId === id) &&
      (feed?.length ?? 0) < TALK_PAGE,
  )
  useEffect(() => {
    if (wantsMore) loadEarlierOf(id)
  }, [wantsMore, id])

  if (!feed?.length) return <NoMessages id={id} />
  return (
    <Screen.Thread
      ref={list}
      testID="talk-feed"
      data={feed}
      keyOf={keyOf}
      kindOf={(message) => kindOf(message, selfId)}
      row={(message) => (
        <View style={styles.line}>
          <Line message={message} onOpenReactions={onOpenReactions} onUnblock={onUnblock} />
        </View>
      )}
      openAt={openAt}
      onStartReached={() => loadEarlierOf(id)}
      onStartReachedThreshold={EARLIER_WITHIN}
      // When older messages come, the list keeps the first visible row in its place. Under a padding at the top, that
      // row would be one of the new ones, whose height is only estimated, and all below would jump once it is known.
      top={0}
      gap={0}
      bottom={10}
      gutter={12}
      recycle
      dismissKeyboard
    />
  )
}

const keyOf = ({ id }: TalkMessage) => id

/** The list reuses bubbles for messages of the same kind only: between two looks they would visibly fade. */
function kindOf({ from, mentions }: TalkMessage, selfId: string | null) {
  if (from === selfId) return 'mine'
  return selfId !== null && mentions?.includes(selfId) ? 'mention' : 'theirs'
}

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

const styles = StyleSheet.create({ line: { paddingTop: 6 }, nothing: { flex: 1, justifyContent: 'center' } })
