import { type ReactNode, type Ref, useImperativeHandle, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useShallow } from 'zustand/react/shallow'
import { useChatStore } from '../../chat/chatStore'
import { Screen } from '../../controls/frame/Screen'
import type { ListHandle } from '../../controls/frame/scrolling/ScreenList'
import type { QuickReply } from '../../data/port/chatEvents'
import { useT } from '../../languages/useT'
import { useStill } from '../../theme/still'
import { ActionChip } from '../ActionChip'
import { TurnRow } from './TurnRow'

/** This many of the last turns fade in when a chat opens; the earlier ones are there when they are scrolled to. */
const ENTERING_AT_FIRST = 8

export type ThreadHandle = Pick<ListHandle, 'scrollToEnd'>

interface ThreadProps {
  ref: Ref<ThreadHandle>
  header: ReactNode
  onChoice: (item: QuickReply) => void
  onRetry: () => void
}

/** The turns of the open chat. The list knows only their ids, so a growing answer draws nothing but its own row. */
export function Thread({ ref, header, onChoice, onRetry }: ThreadProps) {
  const t = useT()
  const ids = useChatStore(useShallow(({ thread }) => thread.map(({ id }) => id)))
  const failed = useChatStore(({ thread, streaming }) => {
    const last = thread.at(-1)
    return !streaming && last?.who === 'mic' && last.els.some(({ k }) => k === 'error')
  })
  const [firstEntering] = useState(ids.length - ENTERING_AT_FIRST)
  const [following, setFollowing] = useState(true)
  const list = useRef<ListHandle>(null)
  const scrollToEnd = () => list.current?.scrollToEnd()
  useImperativeHandle(ref, () => ({ scrollToEnd }))

  return (
    <>
      <Screen.Thread
        ref={list}
        testID="chat-thread"
        fromTop={firstEntering <= 0}
        dismissKeyboard
        gap={16}
        top={14}
        data={ids}
        keyOf={(id) => id}
        row={(id, index) => (
          <StoredTurn id={id} index={index} enters={index >= firstEntering} onChoice={onChoice} />
        )}
        header={header}
        footer={failed && <ActionChip label={t('chat.retry')} onPress={onRetry} style={styles.retry} />}
        onFollowingChange={setFollowing}
      />
      {!following && (
        <View style={styles.floating}>
          <ActionChip label={t('chat.latest')} onPress={scrollToEnd} style={styles.latest} />
        </View>
      )}
    </>
  )
}

function StoredTurn({
  id,
  ...row
}: { id: string; index: number; enters: boolean } & Pick<ThreadProps, 'onChoice'>) {
  const still = useStill()
  const turn = useChatStore(({ thread }) => thread.findLast((one) => one.id === id))
  const streaming = useChatStore((chat) => chat.streaming && chat.thread.at(-1)?.id === id)
  return turn ? <TurnRow {...row} turn={turn} still={still} streaming={streaming} /> : null
}

const styles = StyleSheet.create({
  retry: { marginLeft: 42 },
  floating: { position: 'absolute', left: 0, right: 0, bottom: 10, pointerEvents: 'box-none' },
  latest: { alignSelf: 'center', boxShadow: '0px 6px 18px -6px rgba(0, 0, 0, 0.4)' },
})
