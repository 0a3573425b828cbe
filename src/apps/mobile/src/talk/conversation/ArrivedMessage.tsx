import { useEffect, useState } from 'react'
import { Announcement } from '../../controls/Announcement'
import { useT } from '../../languages/useT'
import { onTalkFrame, useTalk } from '../talkStore'

/** Has a screen reader say each message of somebody else that comes while its conversation is open. */
export function ArrivedMessage({ id }: { id: string }) {
  const t = useT()
  const roster = useTalk((talk) => talk.roster)
  const [arrived, setArrived] = useState<{ from: string; text: string; end: string } | null>(null)
  useEffect(
    () =>
      onTalkFrame((frame) => {
        if (frame.type !== 'message') return
        const { conversationId, parentId, from, text } = frame.message
        const { openId, jump, selfId, blocked } = useTalk.getState()
        const isShown = conversationId === id && openId === id && !jump && !parentId
        if (isShown && from !== selfId && !blocked.includes(from))
          // A live region says only what changes, and somebody may write the same words again.
          setArrived((last) => ({ from, text, end: last?.end === '' ? '\u00a0' : '' }))
      }),
    [id],
  )
  const words = arrived
    ? `${roster.get(arrived.from) || t('talk.teammate')}: ${arrived.text}${arrived.end}`
    : ''
  return <Announcement text={words} />
}
