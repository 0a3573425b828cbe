/*
 * Decides whether a conversation can be shown at all and then puts its parts together: title, call
 * chip, feed, text field, announcements and sheets. Sign-in is checked first, then whether talk
 * may start, and only then is the conversation opened. The parts read messages and people from the
 * talk store by themselves. What they share passes through this screen: the open sheet, the handle
 * of the list, which the bar uses to scroll after a send, and the blocking.
 */
import type { TalkConversation } from '@corvane/core/talk/frames'
import { useRef, useState } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'
import { Chip } from '../../controls/Chip'
import { alpha } from '../../controls/colour'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { Screen } from '../../controls/frame/Screen'
import type { ListHandle } from '../../controls/frame/scrolling/ScreenList'
import { useRouteParams } from '../../controls/frame/useRouteParams'
import { Txt } from '../../controls/Txt'
import { counted } from '../../languages/counted'
import type { Lang } from '../../languages/language'
import { type Translate, useLang, useT } from '../../languages/useT'
import { useOwnerScope } from '../../session/ownerScope'
import { useSessionStore } from '../../session/sessionStore'
import { SignInGate } from '../../signIn/SignInGate'
import { useTheme } from '../../theme/useTheme'
import { NoOrganization } from '../list/NoOrganization'
import { talkMayStart } from '../talkMayStart'
import { otherOf, titleOf } from '../talkRows'
import type { TalkState } from '../talkState'
import { useTalk } from '../talkStore'
import { useTalkLabels } from '../useTalkLabels'
import { ArrivedMessage } from './ArrivedMessage'
import { BottomBar } from './BottomBar'
import { CallChip } from './CallChip'
import { Feed } from './Feed'
import { type MessageSheet, MessageSheets } from './MessageSheets'
import { useOpenConversation } from './useOpenConversation'

/** What was typed here reaches neither another conversation nor the next person. */
export function TalkConversationScreen() {
  const t = useT()
  const { id } = useRouteParams('id')
  const scope = useOwnerScope()
  const mayStart = useSessionStore(talkMayStart)
  if (!scope.owner) return <SignInGate title={t('talk.title')} text={t('talk.signedOut.body')} />
  if (!mayStart)
    return (
      <Screen title={t('talk.title')} onBack={() => leaveScreen('/talk')}>
        <Screen.Scroll>
          <NoOrganization />
        </Screen.Scroll>
      </Screen>
    )
  // Either half of the key changing mounts the conversation anew, so an open sheet and the place
  // in the feed do not pass to another person or conversation.
  return <Conversation key={`${scope.id} ${id}`} id={id} />
}

function Conversation({ id }: { id: string }) {
  const t = useT()
  const lang = useLang()
  const labels = useTalkLabels()
  // Marks this conversation as the open one in the store. The feed loads earlier messages, and
  // arrivals are announced, only while openId is this id.
  useOpenConversation(id)
  const conversation = useTalk((talk) => talk.conversations.get(id))
  const title = useTalk(({ selfId, roster }) =>
    conversation ? titleOf(conversation, selfId, roster, labels) : t('talk.title'),
  )
  const subtitle = useTalk((talk) => subtitleOf(conversation, talk, t, lang))
  // Keeps the id and not just a yes or no, because lifting the block needs it. While it is set,
  // the call chip gets no conversation and the bar shows its banner.
  const blockedOther = useTalk(
    ({ blocked, selfId }) => conversation && blocked.find((one) => one === otherOf(conversation, selfId)),
  )
  // Only a list that has been synced proves that the conversation is missing. Before that the bar
  // stays and the feed says that it is loading.
  const isGone = useTalk(({ listSynced }) => listSynced && !conversation)
  const isWindow = useTalk(({ jump }) => jump?.conversationId === id)
  const list = useRef<ListHandle>(null)
  const [sheet, setSheet] = useState<MessageSheet | null>(null)

  const setBlocked = async (userId: string, blocked: boolean) => {
    // Null means that no answer came and false that the change was refused, each with its own
    // words. A success closes whichever sheet is open, as the confirmation has done its work.
    const isChanged = await useTalk.getState().setBlocked(userId, blocked)
    const failure = isChanged === null ? 'talk.blockUnanswered' : 'talk.blockFailed'
    setSheet(isChanged ? null : { kind: 'done', message: failure })
  }
  const unblock = (userId: string) => void setBlocked(userId, false)
  const openReactions = (messageId: string) => {
    // The keyboard goes first, to leave its room to the sheet.
    Keyboard.dismiss()
    setSheet({ kind: 'react', messageId })
  }

  return (
    <Screen
      title={title}
      subtitle={subtitle}
      divider
      onBack={() => leaveScreen('/talk')}
      trailing={<CallChip callable={blockedOther ? undefined : conversation} />}
      header={isWindow && <WindowBanner />}
      footer={
        !isGone && (
          <BottomBar
            id={id}
            onUnblock={blockedOther ? () => unblock(blockedOther) : null}
            onSent={() => list.current?.scrollToEnd()}
          />
        )
      }
    >
      <ArrivedMessage id={id} />
      <Feed id={id} list={list} onOpenReactions={openReactions} onUnblock={unblock} />
      {sheet && (
        <MessageSheets
          conversationId={id}
          sheet={sheet}
          show={setSheet}
          onBlock={(userId) => void setBlocked(userId, true)}
        />
      )}
    </Screen>
  )
}

/**
 * An unknown conversation shows only that the connection is still being made; once online, the
 * feed tells the rest. A group shows its number of members, the person included. Between two
 * people, being found in presence at all means online, and busy goes before it.
 */
function subtitleOf(
  conversation: TalkConversation | undefined,
  { status, presence, selfId }: TalkState,
  t: Translate,
  lang: Lang,
): string | null {
  if (!conversation) return status === 'online' ? null : t('talk.connecting')
  if (conversation.kind === 'group') return counted(conversation.members.length, 'talk.people', lang)
  const other = presence.find(({ userId }) => userId === otherOf(conversation, selfId))
  return t(other?.busy ? 'talk.busy' : other ? 'talk.online' : 'talk.offline')
}

/**
 * Shown while a jump holds the feed at an older part, and offers the way back to the latest
 * messages.
 */
function WindowBanner() {
  const theme = useTheme()
  const t = useT()
  const backToLatest = useTalk((talk) => talk.backToLatest)
  return (
    <View style={[styles.banner, { backgroundColor: alpha(theme.accent, 0.08) }]}>
      <Txt numberOfLines={1} size={13} color="ink1" style={styles.bannerText}>
        {t('talk.window')}
      </Txt>
      <Chip label={t('talk.backToLatest')} onPress={backToLatest} />
    </View>
  )
}

const styles = StyleSheet.create({
  banner: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingVertical: 8, paddingHorizontal: 16 },
  bannerText: { flex: 1 },
})
