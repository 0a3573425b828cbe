/*
 * Turns the items of an agent's task into a scrolling thread. On each render the items are grouped
 * into blocks, spread into rows by what is folded open, packed into cells and handed to the list,
 * where Block picks a drawing for each row. Presses go back through onFold, and the changed folds
 * build the rows anew. What is not yet an item, such as the sent message and the answer being
 * written, stands in the footer.
 */
import type { TaskItem } from '@corvane/core/agents/tasks/taskItems'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Announcement, spokenAnswer } from '../../controls/Announcement'
import { alpha } from '../../controls/colour'
import { Screen } from '../../controls/frame/Screen'
import type { ListHandle } from '../../controls/frame/scrolling/ScreenList'
import { SectionView } from '../../controls/markdown/Blocks'
import { UNREAD_HEIGHT, useLongTexts } from '../../controls/markdown/longTexts'
import { MarkdownText } from '../../controls/markdown/MarkdownText'
import { Spinner } from '../../controls/Spinner'
import { Caption, Txt } from '../../controls/Txt'
import { useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { DiffRowView } from '../diff/DiffRowView'
import { type SetFold, useFolds } from '../useFolds'
import { EditStep, ToolStep, WorkBlock } from './steps'
import { groupTaskItems, type TaskThreadRow, taskThreadRows, threadCells } from './threadRows'

/**
 * Shared by the person's bubbles, whole answers and sections, so that an answer looks the same
 * whether or not it is drawn in pieces.
 */
const ANSWER_SIZE = 14.5
/**
 * The space above and below an answer. A sectioned answer has it only at its two outer ends.
 */
const ANSWER_ROOM = 7

interface TaskThreadViewProps {
  items: readonly TaskItem[]
  /** What the person sent, until the items hold it. */
  pending: string | null
  /** The answer while it is being written. */
  streaming?: string | null
  /**
   * Marks a last block of steps as live, lets Thinking show and holds the announcement back until
   * the work ends.
   */
  working: boolean
  /** Stands below the thread. */
  children?: ReactNode
}

/** An agent's work as a conversation that follows its end; the body of a screen. */
export function TaskThreadView({ items, pending, streaming, working, children }: TaskThreadViewProps) {
  // The folds live here and not in the rows, because the list uses drawn rows again for other
  // content.
  const [folds, onFold] = useFolds()
  const list = useRef<ListHandle>(null)
  const texts = useLongTexts()
  // Has to come before the rows are built below, since taskThreadRows asks texts whether each
  // answer is unread or short. The newest answer stands first in what is handed over. Here flatMap
  // makes a new array, so reverse leaves the items prop as it was.
  texts.admit(
    items.flatMap((item) => (item.kind === 'agent' ? { key: item.key, texts: [item.text] } : [])).reverse(),
  )
  // A message that was just sent stands in the footer, which may be out of sight. When pending
  // goes back to null nothing scrolls.
  useEffect(() => {
    if (pending) list.current?.scrollToEnd()
  }, [pending])
  // Undefined for an empty thread, which therefore shows Thinking while the agent works. After a
  // tool or an edit it is left out, as the head of the live steps has a spinner of its own.
  const last = items.at(-1)?.kind
  // Only an answer that came while the person was here is announced, and not before it is finished.
  const [hasWorked, setHasWorked] = useState(working)
  // Set while rendering, so React renders again at once with the new value. The check of hasWorked
  // keeps this from repeating, and nothing sets it back to false.
  if (working && !hasWorked) setHasWorked(true)
  return (
    <>
      {hasWorked && <Announcement text={working ? '' : spokenAnswer(lastReply(items))} />}
      <Screen.Thread
        ref={list}
        recycle
        testID="task-thread"
        gap={0}
        data={threadCells(taskThreadRows(groupTaskItems(items), folds, working, texts))}
        keyOf={({ key }) => key}
        kindOf={({ kind }) => kind}
        row={({ rows }) =>
          // biome-ignore lint/suspicious/noArrayIndexKey: by their places the rows are used again for the next cell
          rows.map((row, at) => <Block key={at} row={row} onFold={onFold} />)
        }
        footer={
          <>
            {pending ? <UserBubble text={pending} pending /> : null}
            {streaming ? (
              <Streaming text={streaming} />
            ) : (
              working && last !== 'tool' && last !== 'edit' && <Thinking />
            )}
            {children}
          </>
        }
      />
    </>
  )
}

/**
 * Searches from the end and passes over later steps: for user, agent, tool it gives the agent's
 * text. Empty when there is no answer yet.
 */
function lastReply(items: readonly TaskItem[]): string {
  const reply = items.findLast((item) => item.kind === 'agent')
  return reply?.kind === 'agent' ? reply.text : ''
}

interface BlockProps {
  row: TaskThreadRow
  onFold: SetFold
}

/**
 * Draws one row by its kind and keeps no state, since its place in a cell may be given another
 * row.
 */
function Block({ row, onFold }: BlockProps) {
  // Stores the opposite of what the row shows now. Only work, tool and edit rows are handed this,
  // and they all have an open field.
  const toggle = () => onFold(row.key, !('open' in row && row.open))
  switch (row.kind) {
    case 'user':
      return <UserBubble text={row.text} />
    case 'agent':
      return <Answer text={row.text} />
    // Holds the place of an answer that is still to be read, at a fixed height.
    case 'unread':
      return <View style={styles.unread} />
    case 'section':
      return <AnswerSection row={row} />
    case 'notice':
      return (
        <Caption
          numberOfLines={3}
          align="center"
          color={row.tone === 'error' ? 'warn' : 'ink3'}
          style={styles.answer}
        >
          {row.text}
        </Caption>
      )
    case 'work':
      return (
        <WorkBlock items={row.items} failed={row.failed} live={row.live} open={row.open} onPress={toggle} />
      )
    case 'tool':
      return <ToolStep item={row.item} open={row.open} onPress={toggle} />
    case 'edit':
      return <EditStep item={row.item} open={row.open} onPress={toggle} />
    // What remains are the rows of a diff. They get onFold itself, not the toggle above.
    default:
      return <DiffRowView row={row} onFold={onFold} />
  }
}

/**
 * The same bubble serves for a message in the items and for one still pending, which is only
 * fainter and has a testID.
 */
function UserBubble({ text, pending }: { text: string; pending?: boolean }) {
  const { accent } = useTheme()
  const tint = { backgroundColor: alpha(accent, 0.16), borderColor: alpha(accent, 0.3) }
  return (
    <View
      testID={pending ? 'task-pending' : undefined}
      style={[styles.bubble, tint, pending && styles.pending]}
    >
      <Txt selectable size={ANSWER_SIZE} line={21}>
        {text}
      </Txt>
    </View>
  )
}

function Answer({ text }: { text: string }) {
  const theme = useTheme()
  return (
    <View style={styles.answer}>
      <MarkdownText h={text} t={theme} color={theme.ink} size={ANSWER_SIZE} />
    </View>
  )
}

function AnswerSection({ row: { section, isFirst, isLast } }: { row: TaskThreadRow & { kind: 'section' } }) {
  const theme = useTheme()
  // The pieces of one answer must add up to the look of a whole one. Three sections with a gap of
  // 10 get 7 above and 10 below, then 0 and 10, then 0 and 7. A single section gets 7 and 7, as
  // Answer does.
  const room = { paddingTop: isFirst ? ANSWER_ROOM : 0, paddingBottom: isLast ? ANSWER_ROOM : section.gap }
  return (
    <View style={room}>
      <SectionView section={section} theme={theme} color={theme.ink} size={ANSWER_SIZE} />
    </View>
  )
}

/**
 * Only drawn for a text that is not empty; before the first words arrive the footer can show
 * Thinking in its place.
 */
function Streaming({ text }: { text: string }) {
  return (
    <View testID="task-live" style={styles.streaming}>
      <Answer text={text} />
    </View>
  )
}

function Thinking() {
  const theme = useTheme()
  const t = useT()
  return (
    <View testID="task-thinking" style={[styles.answer, styles.thinking]}>
      <Spinner size={15} color={theme.cyber} />
      <Txt font="medium" size={13} color="ink2">
        {t('task.status.running')}
      </Txt>
    </View>
  )
}

const styles = StyleSheet.create({
  unread: { height: UNREAD_HEIGHT },
  answer: { paddingVertical: ANSWER_ROOM },
  bubble: {
    alignSelf: 'flex-end',
    maxWidth: '86%',
    marginVertical: 8,
    paddingHorizontal: 14,
    paddingVertical: 9,
    borderWidth: 1,
    borderRadius: 18,
    borderBottomRightRadius: 6,
  },
  pending: { opacity: 0.65 },
  streaming: { opacity: 0.8 },
  thinking: { flexDirection: 'row', alignItems: 'center', gap: 8 },
})
