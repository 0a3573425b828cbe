import {
  type BoardCard,
  TODO_AREAS,
  TODO_WHENS,
  type TodoArea,
  type TodoWhen,
} from '@corvane/core/board/cards'
import { StyleSheet, View } from 'react-native'
import { Chip } from '../controls/Chip'
import { alpha, inkOn } from '../controls/colour'
import { Icon } from '../controls/Icon'
import { Appear } from '../controls/motion/Appear'
import { Press } from '../controls/Press'
import { Caption, Txt } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'
import { isDone } from './todoModel'

/**
 * Each callback gets the card itself, so one set of functions can serve all rows. They return
 * nothing: a row neither waits for the outcome nor learns of it. Null for an area or a time takes
 * the value away.
 */
export interface TodoActions {
  onToggleDone(card: BoardCard, done: boolean): void
  onDecide(card: BoardCard, resolution: 'yes' | 'no'): void
  onSetArea(card: BoardCard, area: TodoArea | null): void
  onSetWhen(card: BoardCard, whenBucket: TodoWhen | null): void
  onArchive(card: BoardCard): void
}

interface TodoRowProps extends TodoActions {
  card: BoardCard
  open: boolean
  onOpen(): void
}

/** One item; open, it shows the chips that sort it. */
export function TodoRow(props: TodoRowProps) {
  const { card, open, onOpen, onToggleDone, onDecide, onSetArea, onSetWhen, onArchive } = props
  const t = useT()
  const theme = useTheme()
  const done = isDone(card)
  const isDecision = card.kind === 'decision'
  // Looked up in the known values instead of taken from the card, so that no translation key is
  // built from a value outside the list. The same holds for the time below.
  const area = TODO_AREAS.find((one) => one === card.area)
  const when = TODO_WHENS.find((one) => one === card.whenBucket)
  // Parts that are not set stay false or undefined here and are filtered out before the join. A
  // decision with an area but no time gives two parts with one dot between them; a plain item with
  // nothing set gives an empty string, and the caption falls back to the text for no time.
  const parts = [
    isDecision && t('todo.kind.decision'),
    area && t(`todo.area.${area}`),
    when && t(`todo.group.${when}`),
  ]

  return (
    <View
      style={[
        styles.card,
        { backgroundColor: theme.surface, borderColor: open ? theme.borderStrong : theme.border },
      ]}
    >
      <View style={styles.head}>
        {isDecision ? (
          <Answer card={card} onDecide={onDecide} />
        ) : (
          <CheckBox card={card} onToggleDone={onToggleDone} />
        )}
        <Press
          aria-label={`${t('todo.edit')}: ${card.title}`}
          aria-expanded={open}
          onPress={onOpen}
          style={styles.texts}
        >
          <Txt font="medium" size={15} line={20} color={done ? 'ink3' : 'ink'} style={done && styles.struck}>
            {card.title}
          </Txt>
          <Caption>{parts.filter(Boolean).join(' · ') || t('todo.when.none')}</Caption>
        </Press>
      </View>
      {open && (
        <Appear style={[styles.strip, { borderTopColor: theme.hairline }]}>
          <View style={styles.chips}>
            <Chip
              style={styles.chip}
              label={t('todo.area.none')}
              selected={!card.area}
              onPress={() => onSetArea(card, null)}
            />
            {TODO_AREAS.map((one) => (
              <Chip
                style={styles.chip}
                key={one}
                label={t(`todo.area.${one}`)}
                selected={one === area}
                onPress={() => onSetArea(card, one)}
              />
            ))}
          </View>
          <View style={styles.chips}>
            <Chip
              style={styles.chip}
              label={t('todo.when.none')}
              selected={!card.whenBucket}
              onPress={() => onSetWhen(card, null)}
            />
            {TODO_WHENS.map((one) => (
              <Chip
                style={styles.chip}
                key={one}
                label={t(`todo.group.${one}`)}
                selected={one === when}
                onPress={() => onSetWhen(card, one)}
              />
            ))}
          </View>
          <Chip style={styles.chip} label={t('todo.archive')} icon="x" onPress={() => onArchive(card)} />
        </Appear>
      )}
    </View>
  )
}

/**
 * Asks for the opposite of what the card shows now: a done card sends false, an open one true. The
 * box is 24 wide and the hit slop adds 12 on each side, so a touch counts within 48 by 48 where
 * the parent's bounds allow it.
 */
function CheckBox({ card, onToggleDone }: Pick<TodoRowProps, 'card' | 'onToggleDone'>) {
  const t = useT()
  const theme = useTheme()
  const done = isDone(card)
  return (
    <Press
      shrinks
      role="checkbox"
      aria-checked={done}
      aria-label={`${t('todo.complete')}: ${card.title}`}
      hitSlop={12}
      onPress={() => onToggleDone(card, !done)}
      style={[
        styles.box,
        done ? { backgroundColor: theme.pos, borderColor: theme.pos } : { borderColor: theme.ink3 },
      ]}
    >
      {done && <Icon name="check" size={14} strokeWidth={2.2} color={inkOn(theme.pos)} />}
    </Press>
  )
}

/**
 * The choice goes by `isDone`, not by the resolution. An open decision shows both buttons; a done
 * one shows a plain word that cannot be pressed, so an answer is not changed from here.
 */
function Answer({ card, onDecide }: Pick<TodoRowProps, 'card' | 'onDecide'>) {
  const t = useT()
  const theme = useTheme()
  if (isDone(card)) {
    const isYes = card.resolution === 'yes'
    return (
      <Txt font="semibold" size={13} color={isYes ? 'pos' : 'ink2'} style={styles.decided}>
        {t(isYes ? 'todo.yes' : 'todo.no')}
      </Txt>
    )
  }
  // The slop is added above and below only: the height of 34 grows to 46, while the gap of 6
  // between the buttons belongs to neither, so a touch there does not give the wrong answer. The
  // title is part of each label because the bare word would sound the same in every row.
  return (
    <View style={styles.answers}>
      {(['yes', 'no'] as const).map((answer) => (
        <Press
          key={answer}
          shrinks
          aria-label={`${t(`todo.${answer}`)}: ${card.title}`}
          hitSlop={{ top: 6, bottom: 6 }}
          onPress={() => onDecide(card, answer)}
          style={[styles.answer, { backgroundColor: alpha(answer === 'yes' ? theme.pos : theme.ink3, 0.16) }]}
        >
          <Txt fixed font="semibold" size={13}>
            {t(`todo.${answer}`)}
          </Txt>
        </Press>
      ))}
    </View>
  )
}

/**
 * The texts carry the space above, below and to the right as their own padding, not the head's, so
 * that a press there still reaches `onOpen`. With `flex: 1` they take the width that the box or
 * the answers leave.
 */
const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 16 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingLeft: 14 },
  texts: { flex: 1, minWidth: 0, gap: 2, paddingVertical: 11, paddingRight: 14 },
  struck: { textDecorationLine: 'line-through' },
  box: {
    width: 24,
    height: 24,
    borderRadius: 8,
    borderWidth: 1.5,
    alignItems: 'center',
    justifyContent: 'center',
  },
  decided: { minWidth: 24 },
  answers: { flexDirection: 'row', gap: 6 },
  answer: { minWidth: 44, height: 34, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  strip: { gap: 12, padding: 12, borderTopWidth: 1 },
  // Narrow enough for the five areas to share one line on a phone.
  chip: { paddingHorizontal: 10 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 5 },
})
