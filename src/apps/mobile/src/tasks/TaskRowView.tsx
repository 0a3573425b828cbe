/*
 * Draws one task of the list as a pressable card: title and status above, place, age and changed
 * lines below. It holds no state of its own and leaves to its caller what a press does. The
 * wording of the status comes from `statusKey`, as in the pill, so the value given to `Press` and
 * the pill agree.
 */
import { StyleSheet, View } from 'react-native'
import { factsLine } from '../agents/labels'
import type { TaskRow } from '../agents/taskList'
import { useAgo } from '../agents/useAgo'
import { Press } from '../controls/Press'
import { pressFill } from '../controls/pressFill'
import { Txt } from '../controls/Txt'
import { useT } from '../languages/useT'
import { useTheme } from '../theme/useTheme'
import { DiffCounts } from './diff/DiffCounts'
import { StatusPill, statusKey } from './StatusPill'

export function TaskRowView({ task, onPress }: { task: TaskRow; onPress: () => void }) {
  const theme = useTheme()
  const t = useT()
  const ago = useAgo()
  // Missing counts are taken as zero, and the counts are drawn only when their sum is above zero:
  // 3 added and none deleted shows "+3 -0", while a task without changes shows nothing.
  const { added = 0, deleted = 0 } = task
  const title = task.title || t('task.untitled')
  // When this is empty, the dot that separates it from the place is left out too.
  const when = ago(task.updatedAt)
  return (
    <Press
      testID="task-row"
      aria-label={title}
      value={t(statusKey(task))}
      onPress={onPress}
      style={(state) => [
        styles.row,
        {
          backgroundColor: pressFill(theme, state),
          borderColor: theme.border,
          opacity: state.pressed ? 0.7 : 1,
        },
      ]}
    >
      <View style={styles.line}>
        <Txt numberOfLines={2} font="semibold" size={15} line={20} style={styles.title}>
          {title}
        </Txt>
        <StatusPill status={task.status} stopped={task.stopped} />
      </View>
      <View style={styles.line}>
        {/* Cut in two, so that a long branch gives way and the time stays. */}
        <View style={styles.facts}>
          <Txt numberOfLines={1} font="mono" size={10.5} color="ink3" style={styles.place}>
            {factsLine(task.repo, task.branch, task.machine)}
          </Txt>
          <Txt font="mono" size={10.5} color="ink3" style={styles.when}>
            {when && ` · ${when}`}
          </Txt>
        </View>
        {added + deleted > 0 && <DiffCounts added={added} deleted={deleted} size={11} />}
      </View>
    </Press>
  )
}

/**
 * `minWidth: 0` lets a long title shrink and wrap beside the pill instead of pushing it out.
 */
const styles = StyleSheet.create({
  row: { padding: 14, borderWidth: 1, borderRadius: 16, gap: 7 },
  line: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  title: { flex: 1, minWidth: 0 },
  facts: { flex: 1, flexDirection: 'row' },
  place: { flexShrink: 1 },
  when: { flexShrink: 0 },
})
