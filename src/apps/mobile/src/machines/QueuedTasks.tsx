/*
 * Lists the tasks of one machine that can still be cancelled, each with a button to drop it. The
 * query result passes through cancellableTasks before it is drawn, and one note at the end serves
 * failures of both reading and cancelling.
 */
import { StyleSheet, View } from 'react-native'
import { GroupName, Note } from '../controls/cards/cardParts'
import { Press } from '../controls/Press'
import { Hint } from '../controls/Txt'
import { useDropNodeTask, useNodeTasks } from '../data/portQueries'
import { COPY } from './devicesCopy'
import { cancellableTasks, errorText, taskLine } from './devicesModel'

/** The work that the hub keeps for a machine until it is back. */
export function QueuedTasks({ id }: { id: string }) {
  const tasks = useNodeTasks(id)
  // One mutation serves all rows, so while one task is being cancelled the buttons of the others
  // are disabled and dimmed too.
  const cancel = useDropNodeTask(id)
  // True only until the first answer or failure, so a later refetch does not blank the section.
  if (tasks.isPending) return null
  // After a failed first read this is empty as well, so the hint that nothing is queued also
  // requires data.
  const waiting = cancellableTasks(tasks.data ?? [])
  // A failed cancel hides a failed read, as there is room for one note.
  const failure = cancel.error ?? tasks.error
  return (
    <View style={styles.section}>
      <GroupName>{COPY.queued}</GroupName>
      {tasks.data && !waiting.length && <Hint>{COPY.nothingQueued}</Hint>}
      {waiting.map((task) => (
        <View key={task.id} style={styles.task}>
          <Hint numberOfLines={2} color="ink" style={styles.fill}>
            {taskLine(task)}
          </Hint>
          <Press
            hitSlop={8}
            disabled={cancel.isPending}
            onPress={() => cancel.mutate(task.id)}
            style={({ pressed }) => [styles.cancel, (pressed || cancel.isPending) && styles.dimmed]}
          >
            <Hint font="medium" color="neg">
              {COPY.cancel}
            </Hint>
          </Press>
        </View>
      ))}
      {failure && <Note tone="warn">{errorText(failure)}</Note>}
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: 6, paddingVertical: 4 },
  task: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  fill: { flex: 1, minWidth: 0 },
  cancel: { minHeight: 32, justifyContent: 'center' },
  dimmed: { opacity: 0.5 },
})
