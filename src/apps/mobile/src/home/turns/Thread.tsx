/*
 * Shows the open chat as a list of rows, and announces finished answers. Thread subscribes only to
 * the rows' names, and each StoredTurn fetches its own part from the store. Both use the same
 * divider, made once when the thread is mounted, so a name in the list leads to the part it was
 * made for. The parent can scroll to the end through the ref.
 */
import { type ReactNode, type Ref, useImperativeHandle, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useShallow } from 'zustand/react/shallow'
import { useChatStore } from '../../chat/chatStore'
import { Announcement, spokenAnswer } from '../../controls/Announcement'
import { Screen } from '../../controls/frame/Screen'
import type { ListHandle } from '../../controls/frame/scrolling/ScreenList'
import { type RowTexts, useLongTexts } from '../../controls/markdown/longTexts'
import type { QuickReply } from '../../data/port/chatEvents'
import { useT } from '../../languages/useT'
import { useStill } from '../../theme/still'
import { ActionChip } from '../ActionChip'
import { TURN_GAP, TurnRow } from './TurnRow'
import { type PartRow, turnDivider } from './turnParts'

/** This many of the last rows fade in when a chat opens; the earlier ones are there when they are scrolled to. */
const ENTERING_AT_FIRST = 8

export type ThreadHandle = Pick<ListHandle, 'scrollToEnd'>

interface ThreadProps {
  ref: Ref<ThreadHandle>
  header: ReactNode
  onChoice: (item: QuickReply) => void
  onRetry: () => void
}

/**
 * Reads the store once without subscribing. The newest turn comes first, and turns other than
 * "mic" keep their place with no texts.
 */
const textsOfTurns = (): RowTexts[] =>
  useChatStore
    .getState()
    .thread.map((turn) => ({
      key: turn.id,
      texts: turn.who === 'mic' ? turn.els.flatMap((el) => (el.k === 'text' ? el.h : [])) : [],
    }))
    .reverse()

/**
 * The turns of the open chat, a long answer in several rows. The list knows only the names of its rows, so a growing
 * answer draws nothing but its last one.
 */
export function Thread({ ref, header, onChoice, onRetry }: ThreadProps) {
  const t = useT()
  const texts = useLongTexts()
  // The initialiser runs once, and the texts are admitted before the divider is made, as the
  // selector below uses it at once.
  const [divide] = useState(() => {
    texts.admit(textsOfTurns())
    return turnDivider(texts)
  })
  // The shallow comparison checks each row by identity, so divide has to return the same row
  // objects for an unchanged turn; otherwise every change in the store would redraw the list.
  const rows = useChatStore(useShallow(({ thread }) => thread.flatMap((turn) => divide(turn).rows)))
  const failed = useChatStore(({ thread, streaming }) => {
    const last = thread.at(-1)
    return !streaming && last?.who === 'mic' && last.els.some(({ k }) => k === 'error')
  })
  // Fixed at mounting. With 20 rows the first 12 go in and the last 8 fade in; with 8 or fewer the
  // set is empty, which also makes the list start from the top. It holds turn ids, so a turn cut
  // by the border does not fade in at all. Turns added later are not in it and do.
  const [earlier] = useState(() => new Set(rows.slice(0, -ENTERING_AT_FIRST).map(({ id }) => id)))
  const [following, setFollowing] = useState(true)
  const list = useRef<ListHandle>(null)
  const scrollToEnd = () => list.current?.scrollToEnd()
  useImperativeHandle(ref, () => ({ scrollToEnd }))

  return (
    <>
      <Screen.Thread
        ref={list}
        testID="chat-thread"
        fromTop={earlier.size === 0}
        dismissKeyboard
        gap={0}
        top={14}
        data={rows}
        keyOf={({ key }) => key}
        row={(row, index) => (
          <StoredTurn
            row={row}
            divide={divide}
            index={index}
            enters={!earlier.has(row.id)}
            onChoice={onChoice}
          />
        )}
        header={<View style={styles.header}>{header}</View>}
        footer={failed && <ActionChip label={t('chat.retry')} onPress={onRetry} style={styles.retry} />}
        onFollowingChange={setFollowing}
      />
      <NewestAnswer />
      {!following && (
        <View style={styles.floating}>
          <ActionChip label={t('chat.latest')} onPress={scrollToEnd} style={styles.latest} />
        </View>
      )}
    </>
  )
}

/** Has a screen reader say an answer once it is finished. */
function NewestAnswer() {
  const last = useChatStore(({ thread, streaming }) => (streaming ? null : thread.at(-1)))
  // The turn that was last at mounting is not announced, so opening a chat does not read out an
  // old answer. If an answer is being written at that moment this is null, and the answer is
  // announced when it ends.
  const [known] = useState(last)
  const words =
    last?.who === 'mic' && last !== known ? last.els.map((el) => (el.k === 'text' ? el.h : '')) : []
  return <Announcement text={spokenAnswer(words.join('\n'))} />
}

interface StoredTurnProps extends Pick<ThreadProps, 'onChoice'> {
  row: PartRow
  divide: ReturnType<typeof turnDivider>
  index: number
  enters: boolean
}

/**
 * Looks its turn up by id on each store change, from the end, where a growing answer stands. It
 * draws again only if its own part is a new object, and draws nothing once the turn or the part is
 * gone.
 */
function StoredTurn({ row: { id, part: place }, divide, ...row }: StoredTurnProps) {
  const still = useStill()
  const part = useChatStore(({ thread }) => {
    const turn = thread.findLast((one) => one.id === id)
    return turn && divide(turn).parts[place]
  })
  // True for every row of the last turn while it is written, not just for its last row.
  const streaming = useChatStore((chat) => chat.streaming && chat.thread.at(-1)?.id === id)
  return part ? <TurnRow {...row} part={part} still={still} streaming={streaming} /> : null
}

/**
 * The floating strip spans the full width, but box-none lets touches through to the list, so only
 * the chip itself catches them.
 */
const styles = StyleSheet.create({
  header: { paddingBottom: TURN_GAP },
  retry: { marginLeft: 42 },
  floating: { position: 'absolute', left: 0, right: 0, bottom: 10, pointerEvents: 'box-none' },
  latest: { alignSelf: 'center', boxShadow: '0px 6px 18px -6px rgba(0, 0, 0, 0.4)' },
})
