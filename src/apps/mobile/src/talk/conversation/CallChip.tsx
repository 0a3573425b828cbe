/*
 * Offers one chip at the head of a conversation: to join the room that the person is already in,
 * or else to call. The room wins over the conversation, even when it belongs to another one.
 */
import type { TalkConversation } from '@corvane/core/talk/frames'
import { Chip } from '../../controls/Chip'
import { keyInBrowser } from '../../controls/useInPlace'
import { useT } from '../../languages/useT'
import { openRoomAsMe } from '../roomPage'
import { otherOf } from '../talkRows'
import { useTalk } from '../talkStore'

function call(conversation: TalkConversation) {
  // Read at the press, so that the call uses the state of that moment.
  const { selfId, ring, startRoomWith } = useTalk.getState()
  const other = otherOf(conversation, selfId)
  if (other) ring(other)
  if (conversation.kind === 'group')
    startRoomWith(
      conversation.members.filter((id) => id !== selfId),
      conversation.title,
    )
}

/** Leads to the room that the person is in, or else calls the people of a conversation. */
export function CallChip({ callable }: { callable: TalkConversation | undefined }) {
  const t = useT()
  const room = useTalk((talk) => talk.room)
  // Only a plain false rules calls out; a configuration that is not known yet does not.
  const mayCall = useTalk(({ configured, status }) => configured !== false && status === 'online')
  if (room)
    return (
      <Chip
        key={keyInBrowser('join')}
        label={t('talk.join')}
        icon="play"
        selected
        onPress={() => void openRoomAsMe(room.roomId)}
      />
    )
  return mayCall && callable ? (
    <Chip label={t('talk.call')} icon="mic" onPress={() => call(callable)} />
  ) : null
}
