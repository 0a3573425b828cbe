/*
 * Draws one row of the thread: a person's bubble, a part of an answer beside the mascot, or a
 * blank for text still to be read. TurnRow names the turn with RowPlace, and Arrival decides
 * inside it whether the row moves in. A long answer spans several rows, so the figure and the
 * working line belong to its first part, the save button to its last.
 */
import { memo, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { MascotTurn, PersonTurn } from '../../chat/chatTurns'
import { alpha } from '../../controls/colour'
import { RowPlace, useFirstShowing } from '../../controls/frame/scrolling/rowMemory'
import { Icon } from '../../controls/Icon'
import { UNREAD_HEIGHT } from '../../controls/markdown/longTexts'
import { Txt } from '../../controls/Txt'
import type { QuickReply } from '../../data/port/chatEvents'
import { useT } from '../../languages/useT'
import { Buddy } from '../../mascot/Buddy'
import { flatten } from '../../theme/flatten'
import { useTheme } from '../../theme/useTheme'
import { Enter } from '../Enter'
import { RichElement, RichText, TextSection } from './RichElement'
import { SaveToKnowledge } from './SaveToKnowledge'
import type { TurnPart } from './turnParts'

const STEP_MS = 40
/**
 * Caps the delay: row 3 waits 3 × 40 = 120 ms, row 10 waits 6 × 40 = 240 ms and not 400.
 */
const MOST_STEPS = 6
const FIGURE_SIZE = 32
/** Between two turns. */
export const TURN_GAP = 16

interface TurnRowProps {
  part: TurnPart
  /** The row's place in the thread. */
  index: number
  /**
   * Stops the entrance and the mascot's blinking.
   */
  still: boolean
  /** False for a turn that is scrolled to: it must not keep the reader waiting. */
  enters?: boolean
  streaming?: boolean
  /**
   * Should keep its identity between draws, since a new function makes the memo below draw the row
   * again.
   */
  onChoice: (item: QuickReply) => void
}

/**
 * The memo works because turnDivider hands back the same part object for what has not changed:
 * while an answer grows, its finished parts are not drawn again.
 */
export const TurnRow = memo(function TurnRow(props: TurnRowProps) {
  const { part, index, still, enters = true, streaming = false, onChoice } = props
  const { turn, pieces, isFirst, isLast, isUnread } = part
  // Arrival is not mounted here, so the blank does not use up the turn's first showing.
  if (isUnread) return <View style={styles.unread} />
  // All parts of a turn share one place, and only the first may move in. The gap below an inner
  // part is that of its last section, so that the rows read as one text. Such a part does end in a
  // section, because turnDivider starts a new part only between two sections.
  return (
    <RowPlace value={turn.id}>
      <Arrival still={still || !enters || !isFirst} delayMs={Math.min(index, MOST_STEPS) * STEP_MS}>
        {turn.who === 'you' ? (
          <Said turn={turn} />
        ) : (
          <Answer turn={turn} part={part} still={still} streaming={streaming} onChoice={onChoice} />
        )}
        <View style={{ height: isLast ? TURN_GAP : pieces.at(-1)?.section?.gap }} />
      </Arrival>
    </RowPlace>
  )
})

/**
 * A component of its own, so that the hook runs inside the RowPlace that TurnRow sets; called in
 * TurnRow it would run outside it.
 */
function Arrival({ still, delayMs, children }: { still: boolean; delayMs: number; children: ReactNode }) {
  const isNew = useFirstShowing()
  return (
    <Enter still={still || !isNew} delayMs={delayMs}>
      {children}
    </Enter>
  )
}

function Said({ turn: { h, images } }: { turn: PersonTurn }) {
  const theme = useTheme()
  const t = useT()
  const colours = {
    backgroundColor: flatten(alpha(theme.accent, 0.16), theme.bg),
    borderColor: alpha(theme.accent, 0.3),
  }
  // images is a count, and with 0 or none the line is left out.
  return (
    <View style={[styles.bubble, colours]}>
      <RichText h={h} size={15} color="ink" />
      {images ? (
        <View style={styles.pictures}>
          <Icon name="attach" size={13} color={theme.ink2} />
          <Txt size={12.5} color="ink2">{`${t('chat.images')}: ${images}`}</Txt>
        </View>
      ) : null}
    </View>
  )
}

function Activity() {
  const t = useT()
  return (
    <Txt aria-live="polite" fixed line={21} color="ink3">
      {t('chat.thinking')}
    </Txt>
  )
}

interface AnswerProps extends Pick<TurnRowProps, 'still' | 'onChoice'> {
  turn: MascotTurn
  part: TurnPart
  streaming: boolean
}

function Answer({ turn, part: { pieces, isFirst, isLast }, still, streaming, onChoice }: AnswerProps) {
  const { id, els } = turn
  // An answer without elements has no last one and counts as thinking.
  const atWork = els.at(-1)?.k === 'text' ? 'speaking' : 'thinking'
  // False in later parts, for which MascotRow puts in a spacer.
  const figure = isFirst && (
    <Buddy
      size={FIGURE_SIZE}
      halo={false}
      blink={!still}
      state={streaming ? atWork : 'idle'}
      mood={streaming ? 'focus' : 'happy'}
    />
  )
  // The working line also shows for an empty list, since every() is true there; the first element
  // other than via or route ends it. Each piece gets a place such as 'a/2', which stays the same
  // when the row is mounted again. The save button stands outside those places and gets the whole
  // turn, which is up to date in the last part.
  return (
    <MascotRow figure={figure}>
      {isFirst && streaming && els.every(({ k }) => k === 'via' || k === 'route') && <Activity />}
      {pieces.map(({ at, el, section }) => (
        <RowPlace key={`${at}${el.k}`} value={`${id}/${at}`}>
          {section ? <TextSection section={section} /> : <RichElement el={el} onChoice={onChoice} />}
        </RowPlace>
      ))}
      {isLast && !streaming && <SaveToKnowledge turn={turn} />}
    </MascotRow>
  )
}

/** A row without the mascot's figure reads as a continuation of the one above. */
export function MascotRow({ figure, children }: { figure: ReactNode; children: ReactNode }) {
  // The spacer is as wide as the figure, so the text of all parts keeps one left edge.
  return (
    <View style={styles.row}>
      {figure || <View style={styles.noFigure} />}
      <View style={[styles.column, !!figure && styles.besideFigure]}>{children}</View>
    </View>
  )
}

const styles = StyleSheet.create({
  unread: { height: UNREAD_HEIGHT },
  bubble: {
    alignSelf: 'flex-end',
    maxWidth: '88%',
    paddingHorizontal: 14,
    paddingVertical: 9,
    gap: 4,
    borderWidth: 1,
    borderRadius: 20,
    borderBottomRightRadius: 6,
  },
  pictures: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  row: { flexDirection: 'row', alignItems: 'flex-start', gap: 10 },
  // The first line stands level with the middle of the figure.
  besideFigure: { paddingTop: 5 },
  noFigure: { width: FIGURE_SIZE },
  column: { flex: 1, minWidth: 0, gap: 9 },
})
