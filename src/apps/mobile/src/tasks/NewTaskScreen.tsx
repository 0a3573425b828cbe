/*
 * Lets a signed-in person write a task, pick machine, project, branch and agent, and start a run
 * with it. `useTaskPlace` settles where the task goes, `useTyped` keeps the words, and a single
 * open picker feeds its entries to the `ChoiceSheet`. `start` checks the input, sends the request
 * and then either gives the words back or records the started task. An effect leads to that task
 * once this screen is focused. The request may outlast the screen, so whatever follows the wait
 * has to allow for a person who has left, written more or signed out.
 */
import { baseChoices } from '@corvane/core/agents/runChains'
import type { WorkspaceEntry } from '@corvane/core/machines/workspaces'
import { firstLine } from '@corvane/core/text/wording'
import { router, useIsFocused } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { Keyboard, StyleSheet, TextInput, View } from 'react-native'
import { workspaceLabel } from '../agents/labels'
import { startRun } from '../agents/runActions'
import { type TaskAddress, taskHref } from '../agents/taskHref'
import { showStartedRun } from '../agents/taskQueries'
import { Button } from '../controls/Button'
import { Chip } from '../controls/Chip'
import { leaveScreen } from '../controls/frame/leaveScreen'
import { Screen } from '../controls/frame/Screen'
import { useRouteParams } from '../controls/frame/useRouteParams'
import { inputDefaults } from '../controls/inputs/inputDefaults'
import { Hint } from '../controls/Txt'
import { useT } from '../languages/useT'
import { sayFailure } from '../service/failure'
import { ownerScope } from '../session/ownerScope'
import { useGoingBack, useTyped, withUnsent } from '../session/typed'
import { RequireAuth } from '../signIn/RequireAuth'
import { useTheme } from '../theme/useTheme'
import { ChoiceSheet, type Choices } from './ChoiceSheet'
import { DictateInto } from './DictateInto'
import { composeProblem, newTaskRequest } from './runRequests'
import { useTaskPlace } from './useTaskPlace'
import { draftAfter } from './view/composing'

/**
 * Keyed by the problems that `composeProblem` reports; a new one there needs a text here.
 */
const PROBLEM_TEXTS = {
  machine: 'task.new.machine',
  offline: 'task.new.offline',
  repo: 'task.new.noRepo',
  prompt: 'task.new.prompt',
} as const

/**
 * The label of the agent chip is looked up with a non-null assertion, so `agent` may hold only a
 * value of this list, its starting value included.
 */
const AGENTS = [
  { value: 'claude', title: 'Claude Code' },
  { value: 'codex', title: 'Codex' },
]

/**
 * Sets the order of the chips, and the type makes `pickers` describe each of them.
 */
const PICKERS = ['machine', 'repo', 'branch', 'agent'] as const
type Picker = (typeof PICKERS)[number]

const repoName = (workspace: WorkspaceEntry) => workspace.name || workspaceLabel(workspace)

export const NewTaskScreen = () => (
  <RequireAuth>
    <NewTask />
  </RequireAuth>
)

/** Describes a task and starts it in a worktree of its own. */
function NewTask() {
  const theme = useTheme()
  const t = useT()
  const given = useRouteParams('node', 'ws', 'prompt')
  const place = useTaskPlace(given)
  const { nodeId, machine, workspace, base, currentBranch } = place
  // The words given by the route are part of the key: a link that brings "Mend it" has a draft
  // apart from that of a screen opened without words.
  const [prompt, setPrompt] = useTyped(`new task ${given.prompt}`, given.prompt)
  const [agent, setAgent] = useState('claude')
  const [picker, setPicker] = useState<Picker | null>(null)
  const [sending, setSending] = useState(false)
  const [note, setNote] = useState<string | null>(null)
  // Kept apart from `note`, so that the loading text disappears by itself when the loading ends.
  const [asksTooEarly, setAsksTooEarly] = useState(false)
  // A ref, since `start` reads it after its wait; a state value would still be the one from the
  // moment of the press.
  const hasGoneBack = useRef(false)
  // Going back gives up the draft and restores the route's words. If a start is under way and
  // fails, it puts the sent words back.
  useGoingBack(() => {
    hasGoneBack.current = true
    setPrompt(given.prompt)
  })
  const [started, setStarted] = useState<TaskAddress | null>(null)

  // The task takes the place of this screen only, not of one that the person has gone to meanwhile.
  const isFocused = useIsFocused()
  // A start may be answered while another screen is in front. The address then waits in `started`,
  // and the effect runs again when the focus returns.
  useEffect(() => {
    if (started && isFocused) router.replace(taskHref(started))
  }, [started, isFocused])

  async function start() {
    const repoId = workspace?.id ?? ''
    const problem = composeProblem({ nodeId, repoId, prompt, online: machine?.online })
    // Only these two can be due to lists that have not arrived or could not be read. An empty
    // prompt or an offline machine is reported at once, loading or not.
    const isMissing = problem === 'machine' || problem === 'repo'
    const isUnknown = isMissing && place.isLoading
    setAsksTooEarly(isUnknown)
    // Without a problem this clears the old note. For a missing machine or project, the reason why
    // a list could not be read comes before the claim that there is none.
    setNote(problem && !isUnknown ? t((isMissing && place.unread) || PROBLEM_TEXTS[problem]) : null)
    // Only reads the lists again; this press still ends below, and the person has to press once
    // more.
    if (isMissing && place.unread) place.readAgain()
    if (problem) return
    // Taken before the wait, so that an answer coming after this scope has ended touches neither
    // the draft nor the tasks shown.
    const mine = ownerScope()
    setSending(true)
    // The handler returns nothing, so a failed start leaves `run` undefined, and that is what the
    // code below goes by.
    const run = await startRun(nodeId, newTaskRequest({ repoId, base, prompt, agent })).catch((failure) => {
      setNote(sayFailure(failure, t, 'task.sendFailed', 'task'))
    })
    setSending(false)
    if (mine.ended) return
    // Whoever has gone back meanwhile finds the words of a failed start again, with what they have written since.
    if (!run) {
      // An updater, because `prompt` is still the text of the press while `now` is the draft of
      // this moment. After "Mend the till" was refused, an untouched draft becomes "Mend the till"
      // again. "Paint the door", written after going back, gets the old words in front. Someone
      // who stayed keeps the field as it is, with their own edits.
      return setPrompt((now) => {
        if (now === given.prompt) return prompt
        return hasGoneBack.current ? withUnsent(prompt, now) : now
      })
    }
    showStartedRun(nodeId, run)
    // What was written after that is another task, however it begins.
    if (!hasGoneBack.current) setPrompt((now) => draftAfter(prompt.trim(), now) || given.prompt)
    // Sets off the effect above. It also keeps the start button disabled after `sending` has
    // ended, so the task cannot be sent twice before the screen is replaced.
    setStarted({ nodeId, kind: 'run', id: run.id, wsId: repoId, agent, title: firstLine(prompt.trim()) })
  }

  // When the loading ends, this falls back to `note`, which the early press had set to null.
  const shownNote = asksTooEarly && place.isLoading ? t('task.loading') : note
  const current = t('task.new.current')
  // Built for all pickers on each drawing, as the chips need the labels even while no sheet is
  // open. An empty branch value means that no base was chosen: with "main" checked out the chip
  // reads "main (current)", and with no known branch just the word for current. That entry is
  // always there, so the branch picker needs no text for an empty list.
  const pickers: Record<Picker, Choices & { icon: string; label: string }> = {
    machine: {
      icon: 'integ',
      label: machine ? machine.name || machine.id : t('task.new.machine'),
      title: t('task.new.machine'),
      entries: place.machines.map(({ id, name, os }) => ({ value: id, title: name || id, subtitle: os })),
      current: nodeId,
      empty: t(place.isLoading ? 'task.loading' : (place.unread ?? 'task.noMachines')),
      onChoose: place.chooseMachine,
    },
    repo: {
      icon: 'db',
      label: workspace ? repoName(workspace) : t('task.new.pick'),
      title: t('task.new.repo'),
      entries: place.workspaces.map((one) => ({ value: one.id, title: repoName(one), subtitle: one.branch })),
      current: workspace?.id,
      empty: t(place.isLoading ? 'task.loading' : (place.unread ?? 'task.new.noRepo')),
      onChoose: place.chooseWorkspace,
    },
    branch: {
      icon: 'branch',
      label: base || (currentBranch ? `${currentBranch} (${current})` : current),
      title: t('task.new.branch'),
      entries: [
        { value: '', title: `${currentBranch || 'HEAD'} (${current})` },
        ...baseChoices(place.branches).map((name) => ({ value: name, title: name })),
      ],
      current: base,
      onChoose: place.chooseBase,
    },
    agent: {
      icon: 'ai',
      label: AGENTS.find(({ value }) => value === agent)!.title,
      title: t('task.new.agent'),
      entries: AGENTS,
      current: agent,
      onChoose: setAgent,
    },
  }

  return (
    <Screen
      title={t('task.new.title')}
      onBack={() => leaveScreen('/tasks')}
      footer={
        <View style={styles.footer}>
          <DictateInto onText={setPrompt} onNote={setNote} />
          <Button
            variant="primary"
            icon="play"
            label={t(sending ? 'task.new.starting' : 'task.new.start')}
            disabled={sending || !!started || !prompt.trim()}
            onPress={start}
            style={styles.start}
          />
        </View>
      }
    >
      <Screen.Scroll>
        <View style={[styles.card, { backgroundColor: theme.surface, borderColor: theme.border }]}>
          <TextInput
            autoFocus
            multiline
            value={prompt}
            onChangeText={setPrompt}
            placeholder={t('task.new.prompt')}
            aria-label={t('task.new.prompt')}
            placeholderTextColor={theme.ink3}
            {...inputDefaults(theme.accent)}
            style={[styles.prompt, { color: theme.ink, fontFamily: theme.type.family.sans }]}
          />
          <View style={styles.chips}>
            {PICKERS.map((name) => (
              <Chip
                key={name}
                icon={pickers[name].icon}
                label={pickers[name].label}
                style={styles.chip}
                onPress={() => {
                  // The prompt takes the focus by itself, so the keyboard may still be up and
                  // would take room from the sheet.
                  Keyboard.dismiss()
                  setPicker(name)
                }}
              />
            ))}
          </View>
        </View>
        <Hint color="ink3">{t('task.new.isolation')}</Hint>
        {shownNote ? (
          <Hint role="alert" color="warn">
            {shownNote}
          </Hint>
        ) : null}
      </Screen.Scroll>
      {picker && <ChoiceSheet choices={pickers[picker]} onClose={() => setPicker(null)} />}
    </Screen>
  )
}

/**
 * The prompt grows with its text between the two heights and scrolls beyond that; the start button
 * fills what the dictation leaves of the footer.
 */
const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: 20 },
  prompt: {
    minHeight: 150,
    maxHeight: 300,
    padding: 16,
    fontSize: 16,
    lineHeight: 23,
    textAlignVertical: 'top',
    outlineWidth: 0,
  },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, padding: 12 },
  chip: { maxWidth: '100%' },
  footer: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingHorizontal: 16, paddingVertical: 12 },
  start: { flex: 1 },
})
