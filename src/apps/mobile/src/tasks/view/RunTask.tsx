/*
 * Shows one chain of runs as a chat or a diff, and lets a person send a follow-up to it or stop
 * its latest run. useRunTask supplies the list, the chain, its thread and the latest run's detail,
 * and useDraft keeps the words being written. A send records the words, starts a run that
 * continues the latest one, and then has the machine's queries read again, so the new run reaches
 * the thread through the list. Until the list holds that run, its words are drawn as pending. Send
 * and stop each hold a flag while they wait, which also picks the composer's button.
 */
import { agentOfDriver, askOfInstruction, runTaskStatus } from '@corvane/core/agents/runChains'
import { useState } from 'react'
import { factsLine } from '../../agents/labels'
import { startRun, stopRun } from '../../agents/runActions'
import { qkTasks, readRunsAnew } from '../../agents/taskQueries'
import { EmptyState, Failed, Loading } from '../../controls/Loaded'
import { useT } from '../../languages/useT'
import { mayHaveArrived, sayFailure } from '../../service/failure'
import { DiffPane } from '../diff/DiffView'
import { totalsLabel } from '../diff/diffRows'
import { useDiffFiles } from '../diff/useDiffFiles'
import { followUpRequest, followUpRoute } from '../runRequests'
import { taskSandboxNote } from '../sandboxNote'
import { TaskThreadView } from '../thread/TaskThreadView'
import { Composer } from './Composer'
import { TaskFrame, type TaskTab, Trouble } from './TaskFrame'
import { sentPlace, useDraft } from './useDraft'
import { useRunTask } from './useRunTask'

interface RunTaskProps {
  node: string
  /** Of any run of the chain. */
  id: string
  /**
   * May be empty: the thread is then named after the first line of the root run's instruction.
   */
  title: string
  /**
   * Only shown in the subtitle. Requests go by `node`.
   */
  machine: string
}

/** A task in its own worktree, with the follow-ups that continue it. */
export function RunTask({ node, id, title, machine }: RunTaskProps) {
  const t = useT()
  const { listed, chain, thread, output, detail } = useRunTask(node, id, title)
  // A detail that was read but has no diff still hands over a string, so "not read yet" and
  // "nothing changed" stay apart.
  const files = useDiffFiles(detail.data && (detail.data.diff ?? ''))
  const [tab, setTab] = useState<TaskTab>('chat')
  const [sending, setSending] = useState(false)
  const [stopping, setStopping] = useState(false)
  const [note, setNote] = useState<string | null>(null)
  const [stopFailed, setStopFailed] = useState(false)
  const [sent, setSent] = useState<{ text: string; runId: string } | null>(null)
  // Only runs after the send count as proof that the words arrived. With two runs at that time
  // afterSeq is 1, so the search starts at the third run and an equal, older ask is passed over.
  const [text, setText] = useDraft(
    { node, id },
    (words) =>
      !!chain?.runs
        .slice(words.afterSeq + 1)
        .some(({ scope }) => askOfInstruction(scope.instruction) === words.text),
    () => setNote(null),
  )

  const latest = chain?.latest
  const status = latest ? runTaskStatus(latest.status) : null
  const working = status === 'running'
  // Matched by the run's id, not by its text: the same text may have been sent before.
  const pending = sent && chain && !listed.data?.some((run) => run.id === sent.runId) ? sent.text : null
  const sandboxNote = taskSandboxNote(latest, t)
  // A failed stop goes before the busy hint, and neither outlives the run's work.
  const workingNote =
    working && !stopping && stopFailed
      ? t('thr.stopFailed')
      : working && text.trim() && !sending
        ? t('task.busyHint')
        : null

  async function send() {
    const words = text.trim()
    if (!words || !chain || !status || sending) return
    // A follow-up that is not listed yet is at work all the same, and a second one would run beside it.
    if (pending || followUpRoute({ kind: 'run', status }) === 'busy') return setNote(t('task.busyHint'))
    const parent = chain.latest
    // A latest run without a depth of its own is counted by its place: in a chain of three it has
    // depth 2.
    const request = followUpRequest(
      {
        repoId: chain.root.repoId,
        rootInstruction: chain.root.scope.instruction,
        latestRunId: parent.id,
        depth: parent.node?.depth ?? chain.runs.length - 1,
        agent: agentOfDriver(parent.driver),
      },
      words,
    )
    setSending(true)
    setNote(null)
    const outgoing = sentPlace(node, id)
    // Recorded before the request leaves, so that the list can still settle the words if the
    // answer is lost.
    outgoing.set({ text: words, afterSeq: chain.runs.length - 1 })
    const run = await startRun(node, request).catch((failure) => {
      // The record is dropped only when the words cannot have arrived. Otherwise it stays, and
      // useDraft empties the field once a later run shows them.
      if (!mayHaveArrived(failure)) outgoing.set(null)
      setNote(sayFailure(failure, t, 'task.sendFailed', 'task'))
    })
    setSending(false)
    if (!run) return
    // Does nothing if the list has settled these words already, so the draft is not cut twice.
    outgoing.arrived(words)
    setSent({ text: words, runId: run.id })
    if (run.continues !== parent.id) setNote(t('task.oldRunner'))
    readRunsAnew(node, qkTasks.machine(node))
  }

  async function stop() {
    if (!latest || stopping) return
    setStopping(true)
    setNote(null)
    // The flag may stay set after the run has ended by itself, as workingNote reads it only while
    // the run works.
    setStopFailed(!(await stopRun(node, latest.id)))
    setStopping(false)
    readRunsAnew(node, qkTasks.runs(node))
  }

  const unanswered = (query: { isFetching: boolean; refetch: () => unknown }) => (
    <Failed text={t('thr.unreachable')} busy={query.isFetching} onRetry={query.refetch} />
  )

  // A chain that is known stays in view even if a later read of the list fails. Without one, a
  // cached list is not believed: the task is called gone only after a fetch since mounting has
  // finished.
  const chat = chain ? (
    <TaskThreadView items={thread.items} pending={pending} working={working}>
      {output.isCut ? unanswered(output) : output.isLoading && <Loading />}
      {latest?.status === 'failed' && <Trouble text={t('task.runFailed')} />}
      {sandboxNote ? <Trouble text={sandboxNote} /> : null}
    </TaskThreadView>
  ) : listed.isError ? (
    unanswered(listed)
  ) : listed.isFetching && !listed.isFetchedAfterMount ? (
    <Loading />
  ) : (
    <EmptyState icon="branch" text={t('task.gone')} />
  )
  // Files that were read stay in view when a later read fails.
  const diff =
    !files && detail.isError ? (
      unanswered(detail)
    ) : (
      <DiffPane files={files} loading={detail.isLoading || listed.isLoading} />
    )

  return (
    <TaskFrame
      title={chain || title ? thread.header.title : t('task.untitled')}
      subtitle={factsLine(chain?.root.repoId, latest?.branch, machine)}
      status={status}
      stopped={latest?.status === 'cancelled'}
      tab={tab}
      onTab={setTab}
      diffTotalsLabel={totalsLabel(files)}
      composer={
        <Composer
          text={text}
          onText={setText}
          placeholder={t('task.followUpPh')}
          action={stopping ? 'stopping' : working ? 'stop' : sending ? 'sending' : 'send'}
          onSend={send}
          onStop={stop}
          note={note ?? workingNote}
          onNote={setNote}
        />
      }
    >
      {tab === 'chat' ? chat : diff}
    </TaskFrame>
  )
}
