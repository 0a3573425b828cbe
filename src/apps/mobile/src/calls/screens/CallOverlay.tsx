import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useShallow } from 'zustand/react/shallow'
import { useInsets } from '../../controls/frame/insets'
import { useTopRoom } from '../../controls/frame/TopRoom'
import { AboveLayers } from '../../controls/sheets/AboveLayers'
import { useInPlace } from '../../controls/useInPlace'
import { counted } from '../../languages/counted'
import { useLang, useT } from '../../languages/useT'
import { noticeText } from '../../talk/noticeText'
import { openRoomAsMe, useUnopenedRoom } from '../../talk/roomPage'
import type { TalkNotice } from '../../talk/talkState'
import { useTalk } from '../../talk/talkStore'
import { useCaller } from '../callInHand'
import { useCall } from '../callStore'
import { calls } from '../calls'
import { useIncomingRing } from '../incomingRing'
import { callUi } from '../system/callUi'
import { CardButton, OverlayCard, Pulse } from './overlayCards'

const NOTICE_MS = 4000
/** Between the window's top and the cards, and between two cards. */
const GAP = 8

/** What happens in calls and rooms, as small cards over every screen. */
export function CallOverlay() {
  const t = useT()
  const lang = useLang()
  const insets = useInsets()
  const { outgoing, room, roomWaiting, ending, hangup, leaveRoom } = useTalk(
    useShallow(({ outgoing, room, roomWaiting, ending, hangup, leaveRoom }) => ({
      outgoing,
      room,
      roomWaiting,
      ending,
      hangup,
      leaveRoom,
    })),
  )
  const hasScreen = useCall(({ call }) => call.screen)
  const ringing = useCaller()
  // The system's call interface shows a ring by itself.
  const caller = callUi().system ? null : ringing
  const unopenedId = useUnopenedRoom()
  useRoomPage()
  const notice = useNotice()
  useIncomingRing(caller !== null)
  const [roomHeight, setRoomHeight] = useState(0)
  const staying = room ?? roomWaiting
  // Its card may not lie over the screens' way back and their search all that time.
  useTopRoom(staying && roomHeight > 0 ? GAP + roomHeight : 0)

  const hasFailed = unopenedId === room?.roomId
  const isCalling = outgoing && !room && !hasScreen
  const words = notice && noticeText(notice, t)
  const top = caller !== null ? 'ring' : isCalling ? 'calling' : staying ? 'room' : 'none'
  // "Leave" comes where "Accept" was, and a ring over whatever the finger was aimed at.
  const disabled = !useInPlace([top])
  if (caller === null && !isCalling && !staying && !ending && !words) return null
  return (
    <AboveLayers>
      <View aria-live="polite" collapsable={false} style={[styles.column, { top: insets.top + GAP }]}>
        {caller !== null && (
          <Pulse>
            <OverlayCard title={caller || t('talk.teammate')} detail={t('talk.incoming')}>
              <CardButton
                label={t('talk.decline')}
                tone="neg"
                disabled={disabled}
                onPress={calls().decline}
              />
              <CardButton
                label={t('talk.accept')}
                tone="pos"
                filled
                disabled={disabled}
                onPress={calls().accept}
              />
            </OverlayCard>
          </Pulse>
        )}
        {isCalling && (
          <OverlayCard title={t('talk.calling')}>
            <CardButton label={t('talk.hangup')} tone="neg" disabled={disabled} onPress={hangup} />
          </OverlayCard>
        )}
        {staying && (
          <View
            // The room opens in a tab of its own, and a browser tells the page behind it of no layout.
            ref={(card) => card?.measure((_x, _y, _width, height) => setRoomHeight(height))}
            onLayout={({ nativeEvent }) => setRoomHeight(nativeEvent.layout.height)}
          >
            {room ? (
              <OverlayCard
                title={room.title || t('talk.inRoom')}
                detail={
                  hasFailed
                    ? t('talk.roomOpenFailed')
                    : counted(room.participants.length, 'talk.people', lang)
                }
                detailColor={hasFailed ? 'warn' : 'ink2'}
              >
                <CardButton
                  label={t('talk.open')}
                  tone="accent"
                  disabled={disabled}
                  onPress={() => openRoomAsMe(room.roomId)}
                />
                <CardButton label={t('talk.leave')} tone="neg" disabled={disabled} onPress={leaveRoom} />
              </OverlayCard>
            ) : (
              <OverlayCard title={t('talk.roomWaiting')} />
            )}
          </View>
        )}
        {ending && <OverlayCard title={t('talk.endingSoon')} />}
        {words ? <OverlayCard title={words} /> : null}
      </View>
    </AboveLayers>
  )
}

/** Opens each room's page by itself once, as soon as the hub has admitted the person. */
function useRoomPage(): void {
  const roomId = useTalk(({ room }) => room?.roomId ?? null)
  const hasTicket = useTalk(({ roomTicket }) => Boolean(roomTicket))
  const opened = useRef(new Set<string>())
  useEffect(() => {
    if (roomId === null) return opened.current.clear()
    if (!hasTicket || opened.current.has(roomId)) return
    opened.current.add(roomId)
    void openRoomAsMe(roomId)
  }, [roomId, hasTicket])
}

/** The last notice, for a few seconds. A later notice with the same words shows again. */
function useNotice(): TalkNotice | null {
  const notice = useTalk((talk) => talk.lastNotice)
  const [dismissed, setDismissed] = useState<TalkNotice | null>(null)
  useEffect(() => {
    if (!notice) return
    const timer = setTimeout(() => setDismissed(notice), NOTICE_MS)
    return () => clearTimeout(timer)
  }, [notice])
  return notice === dismissed ? null : notice
}

const styles = StyleSheet.create({
  column: {
    position: 'absolute',
    left: 12,
    right: 12,
    gap: GAP,
    zIndex: 400,
    elevation: 24,
    pointerEvents: 'box-none',
  },
})
