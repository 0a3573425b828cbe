/*
 * Draws the steps of an agent's work: the head of a run, a single tool call and a single edit.
 * Each is a pressable line that shows more when open, but what follows an open run or edit is not
 * nested here: threadRows adds those steps and diff lines to the list as rows of their own. Failed
 * steps are counted in the head and coloured on their own lines.
 */
import type { EditItem, StepItem, ToolItem } from '@corvane/core/agents/tasks/taskItems'
import { StyleSheet, View } from 'react-native'
import { factsLine } from '../../agents/labels'
import { Icon } from '../../controls/Icon'
import { Press } from '../../controls/Press'
import { Spinner } from '../../controls/Spinner'
import { Caption, Txt } from '../../controls/Txt'
import { counted } from '../../languages/counted'
import { useLang, useT } from '../../languages/useT'
import { useTheme } from '../../theme/useTheme'
import { Chevron } from '../Chevron'
import { DiffCounts } from '../diff/DiffCounts'
import { firstLines } from './threadRows'

/**
 * Whether a step is open comes from outside, and a press only reports back. State kept in a step
 * would pass to another row when the list uses the drawing again.
 */
interface Foldable {
  open: boolean
  onPress: () => void
}

/**
 * One line for a step, used both below a closed live run and as the head of an edit. An edit of
 * a.ts gives "Edited a.ts"; a tool gives its own summary.
 */
const stepLine = (step: StepItem) => (step.kind === 'edit' ? `Edited ${step.path}` : step.summary)

/** The head of a run of steps. */
export function WorkBlock({
  items,
  failed,
  live,
  open,
  onPress,
}: Foldable & { items: StepItem[]; failed: number; live: boolean }) {
  // There must be at least one item, because a live, closed run shows its last one. groupTaskItems
  // keeps to this: it makes a block only when it has a step to put in.
  const theme = useTheme()
  const t = useT()
  const lang = useLang()
  // Null when nothing failed, so that factsLine is not handed a count of 0.
  const failures = failed ? `${failed} ${t('task.failedStep')}` : null
  return (
    <View style={styles.work}>
      <Press aria-expanded={open} onPress={onPress} hitSlop={{ top: 4, bottom: 4 }} style={styles.head}>
        {live ? (
          <Spinner size={15} color={theme.cyber} />
        ) : (
          <Icon name="compute" size={15} color={theme.ink3} />
        )}
        <Txt font="medium" size={13} color="ink2" style={styles.shrinks}>
          {factsLine(t('task.worked'), counted(items.length, 'task.steps', lang), failures)}
        </Txt>
        <Chevron open={open} />
      </Press>
      {live && !open && (
        <Caption numberOfLines={1} font="mono" size={11.5} style={styles.latest}>
          {stepLine(items.at(-1)!)}
        </Caption>
      )}
    </View>
  )
}

/**
 * Closed, the summary is cut to one line; open, it wraps in full. The box appears only if there is
 * a detail or a result, and firstLines limits them to 20 and 40 lines: a result of 41 lines shows
 * 40 and then "…".
 */
export function ToolStep({ item, open, onPress }: Foldable & { item: ToolItem }) {
  const theme = useTheme()
  // A failure colours the summary and the result; the detail keeps its colour.
  const { summary, detail, result, failed } = item
  return (
    <View style={[styles.step, { borderColor: theme.border }]}>
      <Press aria-expanded={open} onPress={onPress} style={styles.head}>
        <Txt
          numberOfLines={open ? undefined : 1}
          font="mono"
          size={12}
          color={failed ? 'neg' : 'ink2'}
          style={styles.shrinks}
        >
          {summary}
        </Txt>
      </Press>
      {open && (detail || result) ? (
        <View style={[styles.box, { backgroundColor: theme.bg2 }]}>
          {detail ? (
            <Txt selectable font="mono" size={11} line={16} color="ink3">
              {firstLines(detail, 20)}
            </Txt>
          ) : null}
          {result ? (
            <Txt selectable font="mono" size={11} line={16} color={failed ? 'neg' : 'ink1'}>
              {firstLines(result, 40)}
            </Txt>
          ) : null}
        </View>
      ) : null}
    </View>
  )
}

/** The head of an edit; while it is open, the rows of its diff follow. */
export function EditStep({ item, open, onPress }: Foldable & { item: EditItem }) {
  // The counts stand in the head whether it is open or not. For a partial edit stepRows adds no
  // diff rows, so the caption below takes their place.
  const theme = useTheme()
  const t = useT()
  return (
    <View style={[styles.step, { borderColor: theme.border }]}>
      <Press aria-expanded={open} onPress={onPress} style={styles.head}>
        <Txt
          numberOfLines={1}
          font="mono"
          size={12}
          color={item.failed ? 'neg' : 'ink2'}
          style={styles.shrinks}
        >
          {stepLine(item)}
        </Txt>
        <DiffCounts added={item.added} deleted={item.removed} size={11} />
      </Press>
      {open && item.partial && <Caption>{t('task.diff.partial')}</Caption>}
    </View>
  )
}

/**
 * The numbers belong together. In the head, an icon of 15 and a gap of 8 put the text at 23. The
 * latest line has a margin of 23, and a step reaches the same edge with 7 + 1 + 15, its border
 * running below the middle of the icon. Change one and the others must follow.
 */
const styles = StyleSheet.create({
  work: { paddingVertical: 1 },
  head: { minHeight: 34, paddingVertical: 6, flexDirection: 'row', alignItems: 'center', gap: 8 },
  shrinks: { flexShrink: 1 },
  latest: { marginLeft: 23, marginBottom: 6 },
  step: { marginLeft: 7, paddingLeft: 15, borderLeftWidth: 1 },
  box: { borderRadius: 10, padding: 10, gap: 8, marginBottom: 6 },
})
