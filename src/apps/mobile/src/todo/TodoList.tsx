import { type BoardCard, TODO_AREAS } from '@corvane/core/board/cards'
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Chip } from '../controls/Chip'
import { Screen } from '../controls/frame/Screen'
import { Icon } from '../controls/Icon'
import { Press } from '../controls/Press'
import { Caption, Hint, Txt } from '../controls/Txt'
import { useClock } from '../controls/useClock'
import { useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'
import { type TodoActions, TodoRow } from './TodoRow'
import { doneTodayTodos, groupTodos, openTodos, type TodoBucket, type TodoFilter } from './todoModel'

const FILTERS = ['all', ...TODO_AREAS] as const
/**
 * One minute. Without `now`, the clock's value decides what counts as done today.
 */
const CLOCK_MS = 60_000

/**
 * Headings are lines like the items, so that a single list can hold them all.
 */
type Line =
  | { kind: 'group'; bucket: TodoBucket; count: number }
  | { kind: 'done'; count: number }
  | { kind: 'item'; card: BoardCard }

const itemLines = (cards: BoardCard[]) => cards.map((card): Line => ({ kind: 'item', card }))

/**
 * Keys must differ across the whole list. Buckets and card ids go in without a prefix, so no
 * bucket may be called "done".
 */
const keyOf = (line: Line) =>
  line.kind === 'item' ? line.card.id : line.kind === 'group' ? line.bucket : 'done'

/**
 * What the component does not take out by name ends up in `actions` and so in every row; a new
 * prop for the list itself has to be named there.
 */
interface TodoListProps extends TodoActions {
  cards: readonly BoardCard[]
  pendingCount: number
  header?: ReactNode
  /** The time that "done today" counts back from. */
  now?: number
  refreshing?: boolean
  /** The service has not told yet what there is: an empty list does not mean that there is none. */
  unread?: boolean
  onRefresh?: () => Promise<unknown>
}

/** The open items by when they are due, and under them what was done today. */
export function TodoList({
  cards,
  pendingCount,
  header,
  now,
  refreshing,
  unread,
  onRefresh,
  ...actions
}: TodoListProps) {
  const t = useT()
  const theme = useTheme()
  // Runs even when `now` is given, since a hook may not be called conditionally.
  const clock = useClock(CLOCK_MS)
  const [filter, setFilter] = useState<TodoFilter>('all')
  const [showsDone, setShowsDone] = useState(false)
  // A single id, so at most one row is open: opening another closes the first, and pressing the
  // open one closes it.
  const [openId, setOpenId] = useState<string | null>(null)

  // The hint for an empty list looks at these groups alone, so it can stand above a filled "done
  // today" part.
  const groups = groupTodos(openTodos(cards, filter))
  // Takes all the cards: the filter narrows only the open ones.
  const done = doneTodayTodos(cards, now ?? clock)
  // Two groups of 2 and 1 items with 3 done make 3 + 2 + 1 = 6 lines while the done part is
  // folded, and 9 when it is unfolded. With nothing done, its heading is left out as well.
  const lines: Line[] = [
    ...groups.flatMap(({ bucket, items }): Line[] => [
      { kind: 'group', bucket, count: items.length },
      ...itemLines(items),
    ]),
    ...(done.length ? [{ kind: 'done', count: done.length } as const] : []),
    ...itemLines(showsDone ? done : []),
  ]

  function drawLine(line: Line) {
    switch (line.kind) {
      // Card, `open` and `onOpen` come after the spread, so they win over anything of the same
      // name in `actions`.
      case 'item': {
        const { id } = line.card
        return (
          <TodoRow
            {...actions}
            card={line.card}
            open={id === openId}
            onOpen={() => setOpenId(id === openId ? null : id)}
          />
        )
      }
      case 'group': {
        // Serves as the spoken name as it stands; the drawn text has it in capitals with the count
        // behind it.
        const label = t(`todo.group.${line.bucket}`)
        return (
          <View role="heading" aria-label={label} accessible style={styles.caption}>
            <Txt
              font="mono"
              size={11}
              color="ink3"
              style={styles.spaced}
            >{`${label.toUpperCase()} · ${line.count}`}</Txt>
          </View>
        )
      }
      // This heading is a button that folds its items in and out, and `aria-expanded` tells which.
      case 'done':
        return (
          <Press
            aria-expanded={showsDone}
            hitSlop={8}
            onPress={() => setShowsDone(!showsDone)}
            style={styles.caption}
          >
            <Txt font="mono" size={11} color="ink3" style={styles.spaced}>
              {t('todo.doneToday', { n: line.count }).toUpperCase()}
            </Txt>
            <Icon name="chevron" size={12} color={theme.ink3} style={showsDone && styles.turned} />
          </Press>
        )
    }
  }

  return (
    <Screen.List
      data={lines}
      keyOf={keyOf}
      kindOf={(line) => line.kind}
      row={drawLine}
      gap={8}
      bottom={120}
      refreshing={refreshing}
      onRefresh={onRefresh}
      header={
        <>
          {header}
          {pendingCount > 0 && (
            <Caption aria-live="polite" font="mono" size={11} style={styles.inset}>
              {t('todo.onDevice', { n: pendingCount })}
            </Caption>
          )}
          <View role="radiogroup" aria-label={t('todo.filterLabel')} style={styles.filters}>
            {FILTERS.map((one) => (
              <Chip
                key={one}
                radio
                label={t(`todo.area.${one}`)}
                selected={one === filter}
                onPress={() => setFilter(one)}
              />
            ))}
          </View>
          {!unread && groups.every(({ items }) => items.length === 0) && (
            <Hint align="center" style={styles.empty}>
              {t('todo.empty')}
            </Hint>
          )}
        </>
      }
    />
  )
}

/**
 * Made once for all renders, so nothing here may depend on the theme; such colours are given as
 * props.
 */
const styles = StyleSheet.create({
  inset: { paddingHorizontal: 4 },
  filters: { flexDirection: 'row', flexWrap: 'wrap', gap: 6, marginTop: 2 },
  empty: { paddingVertical: 24 },
  caption: { flexDirection: 'row', alignItems: 'center', gap: 6, paddingTop: 12, paddingHorizontal: 4 },
  spaced: { letterSpacing: 0.8 },
  turned: { transform: [{ rotate: '90deg' }] },
})
