/*
 * Queues a typed instruction for one machine and lets waiting ones be dropped again. Both the
 * field and the button go through send, which wraps the text as a run request for the machine's
 * first remembered workspace. The text is cleared only after the request succeeds, so a failed one
 * can be sent again as it stands. Queueing and dropping are separate mutations, and each shows its
 * own error.
 */
import { StyleSheet, View } from 'react-native'
import { Note, QuietButton } from '../../controls/cards/cardParts'
import { Field } from '../../controls/inputs/Field'
import { Press } from '../../controls/Press'
import { pressFill } from '../../controls/pressFill'
import { Hint } from '../../controls/Txt'
import { useDropNodeTask, useNodeTasks, useQueueNodeTask } from '../../data/portQueries'
import { useRememberedWorkspaces } from '../../data/workspaceQueries'
import { useT } from '../../languages/useT'
import { useTyped } from '../../session/typed'
import { useTheme } from '../../theme/useTheme'
import { cancellableTasks, taskLine } from '../devicesModel'
import { describeError } from './describeError'

/** Leaves work for a machine that is off the air, and lists what waits for it. */
export function LeaveTask({ id }: { id: string }) {
  const t = useT()
  const theme = useTheme()
  // The first remembered workspace is the target. With none remembered this is undefined, and a
  // note takes the place of the field and the button.
  const repoId = useRememberedWorkspaces(id)?.[0]?.id
  const waiting = cancellableTasks(useNodeTasks(id).data ?? [])
  const queue = useQueueNodeTask(id)
  // One mutation serves all the rows, so while one task is being dropped every row is marked busy.
  const drop = useDropNodeTask(id)
  // The key holds the machine's id, so each machine has its own draft, and a draft outlives this
  // component being unmounted.
  const [text, setText] = useTyped(`left task ${id}`, '')
  const instruction = text.trim()

  const send = () => {
    // The button is disabled in two of these cases, but submitting from the field comes straight
    // here, so the checks must stand in send as well.
    if (!instruction || !repoId || queue.isPending) return
    const body = JSON.stringify({ repoId, scope: { instruction }, driver: 'auto' })
    // The updater compares with the text as it is when the answer comes: ' fix it ' still trims to
    // the sent 'fix it' and is cleared, while 'fix it now' is kept. The empty rejection handler
    // prevents an unhandled rejection; the failure is shown through queue.isError.
    queue.mutateAsync({ method: 'POST', path: '/runs', body, note: instruction }).then(
      // What was typed meanwhile stays.
      () => setText((typed) => (typed.trim() === instruction ? '' : typed)),
      () => {},
    )
  }

  return (
    <View style={styles.form}>
      {repoId ? (
        <>
          <Field
            label={t('conn.leaveTask')}
            placeholder={t('conn.leaveTaskPlaceholder')}
            value={text}
            onChangeText={setText}
            onSubmit={send}
          />
          <QuietButton
            icon="play"
            label={t(queue.isPending ? 'conn.leaveTaskSending' : 'conn.leaveTaskSend')}
            disabled={queue.isPending || !instruction}
            onPress={send}
          />
        </>
      ) : (
        <Note>{t('conn.leaveTaskNoProject')}</Note>
      )}
      {queue.isError && <Note tone="warn">{describeError(queue.error, t)}</Note>}
      {waiting.length > 0 && (
        <View style={styles.waiting}>
          <Hint>{t('conn.leaveTaskQueued')}</Hint>
          {waiting.map((task) => (
            <Press
              key={task.id}
              busy={drop.isPending}
              onPress={() => drop.mutate(task.id)}
              style={(state) => [
                styles.task,
                { backgroundColor: pressFill(theme, state), borderColor: theme.border },
              ]}
            >
              <Hint numberOfLines={1} color="ink" style={styles.fill}>
                {taskLine(task)}
              </Hint>
              <Hint>{t('conn.leaveTaskDrop')}</Hint>
            </Press>
          ))}
        </View>
      )}
      {drop.isError && <Note tone="warn">{describeError(drop.error, t)}</Note>}
    </View>
  )
}

/**
 * In a task row, fill gives the one-line task text the spare width, so a long text is cut short
 * and the drop label keeps its place at the end.
 */
const styles = StyleSheet.create({
  form: { gap: 12 },
  waiting: { gap: 6 },
  task: {
    minHeight: 44,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 12,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
  },
  fill: { flex: 1 },
})
