/*
 * Lets a person pick a workspace, an agent and a task, and then hands all of it to the terminal
 * screen through the address. The machine comes from `useAutoSelectNode`, its workspaces from
 * `useProjects`, and the task from `useLoopTask`, whose text outlives this sheet. The choices of
 * workspace and agent are local and start afresh when the sheet is opened again. Launching needs
 * both a machine and a workspace.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { agentLabel, workspaceLabel } from '../../agents/labels'
import { useLoopTask } from '../../agents/loopTask'
import { Button } from '../../controls/Button'
import { Chip } from '../../controls/Chip'
import { GroupName } from '../../controls/cards/cardParts'
import { Small } from '../../controls/cards/Small'
import { leaveScreen } from '../../controls/frame/leaveScreen'
import { links } from '../../controls/frame/links'
import { Screen } from '../../controls/frame/Screen'
import { Field } from '../../controls/inputs/Field'
import { Seg } from '../../controls/inputs/Seg'
import { BottomSheet } from '../../controls/sheets/BottomSheet'
import { Hint, Txt } from '../../controls/Txt'
import { useAutoSelectNode } from '../../data/useAutoSelectNode'
import { useT } from '../../languages/useT'
import { RequireAuth } from '../../signIn/RequireAuth'
import { Dictate } from '../../voice/Dictate'
import { useProjects } from '../useProjects'

const COMMANDS = ['claude', 'codex', 'shell'].map((value) => ({ value, label: agentLabel(value) }))

/**
 * `NewLoop` is a component of its own so that its hooks run only once `RequireAuth` renders it.
 */
export const LoopModal = () => (
  <RequireAuth>
    <NewLoop />
  </RequireAuth>
)

/** Opens an agent in a terminal with the task as a draft. It starts nothing itself: the person presses Enter there. */
function NewLoop() {
  const t = useT()
  const { node } = useAutoSelectNode()
  const { workspaces, isLoading, unread, readAgain } = useProjects(node?.id)
  const [chosen, setChosen] = useState<string | null>(null)
  const [cmd, setCmd] = useState('claude')
  const [task, setTask] = useLoopTask()
  // The choice is looked up in the present list, not taken as it is, so an id that has left the
  // list falls back to the first workspace. With `shop` chosen and only `tea` and `bill` listed,
  // `tea` is used. An empty list gives undefined, which disables the launch button.
  const ws = (workspaces.find(({ id }) => id === chosen) ?? workspaces[0])?.id

  // The sheet is left before the terminal is pushed, so that leaving concerns the sheet and not
  // the new screen. The task is not cleared here: it must still be there if the person comes back
  // before it has been inserted in the terminal.
  const launch = () => {
    leaveScreen()
    router.push(links.term({ node: node?.id, ws, cmd, draft: task.trim() }))
  }

  // Without workspaces one message takes their place: loading comes first, then a failed read with
  // its retry, then an empty machine or no machine at all. Dictated words are added through an
  // updater, so they join the newest text: `Mend ` and `the till` become `Mend the till`.
  return (
    <Screen>
      <BottomSheet title={t('loop.title')} onClose={() => leaveScreen()} gap={12}>
        <GroupName>{t('loop.workspace')}</GroupName>
        {workspaces.length > 0 ? (
          <ScrollView
            horizontal
            showsHorizontalScrollIndicator={false}
            keyboardShouldPersistTaps="handled"
            contentContainerStyle={styles.chips}
          >
            {workspaces.map((workspace) => (
              <Chip
                key={workspace.id}
                label={`${workspaceLabel(workspace)}${workspace.dirty ? ' ·' : ''}`}
                selected={workspace.id === ws}
                onPress={() => setChosen(workspace.id)}
              />
            ))}
          </ScrollView>
        ) : (
          <>
            <Txt font="mono" size={12} line={18} color="ink3">
              {t(isLoading ? 'sess.loading' : (unread ?? (node ? 'loop.noWs' : 'sess.noMachine')))}
            </Txt>
            {unread && (
              <View style={styles.retry}>
                <Small label={t('sess.retry')} onPress={readAgain} />
              </View>
            )}
          </>
        )}
        <GroupName>{t('loop.agent')}</GroupName>
        <Seg options={COMMANDS} value={cmd} onChange={setCmd} />
        <GroupName>{t('loop.task')}</GroupName>
        <Field multiline value={task} onChangeText={setTask} placeholder={t('loop.taskPh')} />
        <Dictate
          onText={(words) => setTask((typed) => (typed.trim() ? `${typed.trim()} ${words}` : words))}
        />
        <Hint>{t('loop.hint')}</Hint>
        <Button
          variant="primary"
          icon="play"
          label={t('loop.launch')}
          disabled={!node || !ws}
          onPress={launch}
          style={styles.launch}
        />
      </BottomSheet>
    </Screen>
  )
}

const styles = StyleSheet.create({
  chips: { gap: 8 },
  retry: { flexDirection: 'row' },
  launch: { alignSelf: 'stretch' },
})
