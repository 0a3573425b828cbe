/*
 * Draws one agent session as a chat with a composer and a second tab for its changes. A
 * conversation object, made once per mount, owns the transcript, the running turn and its stream;
 * the component subscribes to its store and derives the thread, the pending words and the status
 * from it. Sending and stopping go through that object, and its notes come back as text above the
 * composer. When a send is refused because the session is live elsewhere, the refused words are
 * kept and a sheet offers other ways on.
 */
import { NEW_TASK } from '@corvane/core/agents/tasks/shortTexts'
import { buildTaskThread } from '@corvane/core/agents/tasks/taskThread'
import { router, useIsFocused } from 'expo-router'
import { useEffect, useMemo, useState } from 'react'
import { ScrollView } from 'react-native'
import { useStore } from 'zustand'
import { factsLine } from '../../agents/labels'
import type { ThreadState } from '../../agents/threads'
import { Chip } from '../../controls/Chip'
import { links } from '../../controls/frame/links'
import { EmptyState, Loading } from '../../controls/Loaded'
import { chooseNode } from '../../data/preferredNode'
import { getLang, t as say, type Translate, useT } from '../../languages/useT'
import { useAppActive } from '../../platform/activity'
import { fromTaskFiles, totalsLabel } from '../diff/diffRows'
import type { LiveChoice } from '../runRequests'
import { TaskThreadView } from '../thread/TaskThreadView'
import { Composer } from '../view/Composer'
import { composerAction } from '../view/composing'
import { TaskFrame, type TaskTab, Trouble } from '../view/TaskFrame'
import { useDraft } from '../view/useDraft'
import { createConversation, pendingText } from './conversation'
import { LiveBanner, LiveSheet } from './liveElsewhere'
import { type DiffScope, SessionDiff } from './SessionDiff'
import {
  loadThreadModel,
  rememberThreadModelChoice,
  THREAD_AGENT_MODELS,
  threadModelOptions,
} from './threadModels'

interface SessionTaskProps {
  node: string
  ws: string
  id: string
  agent: string
  title: string
  /** The live shell that runs the session, when it is known. */
  shell: string
  machine: string
}

/**
 * A problem other than 'forbidden' or 'too_old' reads as unreachable. The trim drops the space
 * that an empty reason would leave.
 */
function problemText(t: Translate, problem: NonNullable<ThreadState['problem']>, reason = ''): string {
  if (problem === 'forbidden') return `${t('thr.forbidden')} ${reason}`.trim()
  return t(problem === 'too_old' ? 'thr.tooOld' : 'thr.unreachable')
}

/** A conversation with an agent on a machine. Give it a key of machine, workspace and session. */
export function SessionTask({ node, ws, id, agent: givenAgent, title, shell, machine }: SessionTaskProps) {
  const t = useT()
  const [tab, setTab] = useState<TaskTab>('chat')
  // Held here and not in SessionDiff, which unmounts on the chat tab, so the chosen scope survives
  // a change of tab.
  const [diffScope, setDiffScope] = useState<DiffScope>('task')
  const [note, setNote] = useState<string | null>(null)
  // Anything but null opens the live sheet; the words go along into a new task.
  const [refusedText, setRefusedText] = useState<string | null>(null)
  const [model, setModel] = useState('')

  // The initialiser runs once, so changed props alone would leave the screen on the old session.
  // The note callback lives as long, hence it asks for the language at the time of the note.
  const [conversation] = useState(() =>
    createConversation({ node, ws, id }, (key) => setNote(say(key, getLang()))),
  )
  const { thread, sending, sentTurn, streaming, runId, stopping } = useStore(conversation.store)
  const isFocused = useIsFocused()
  const isSeen = useAppActive() && isFocused
  // Sent words count as arrived once the transcript holds them as a user item newer than the send.
  const [text, setText] = useDraft(
    { node, id },
    (sent) => pendingText(sent, thread) === null,
    () => setNote(null),
  )
  // Has to stand before the follow effect: follow does nothing while the conversation counts as
  // unmounted, and effects run in order. Its cleanup closes the run's stream.
  useEffect(() => conversation.mount(), [conversation])
  // Leaving the foreground or covering the screen ends only the feed and the polling; the stream
  // of a running turn stays open.
  useEffect(() => (isSeen ? conversation.follow() : undefined), [conversation, isSeen])
  // The void keeps the promise from being returned, which React would take for a cleanup function.
  useEffect(() => void loadThreadModel(id).then(setModel), [id])

  const { header, items, files } = useSessionThread(thread.items, id, title)
  // The agent named by the thread wins over the prop; with '' there and 'codex' in the prop, the
  // result is 'codex'.
  const agent = (thread.agent || givenAgent) === 'codex' ? 'codex' : 'claude'
  const pending = pendingText(sentTurn, thread)
  // Either sign is enough: the machine reports busy, or a run begun in this app has not been seen
  // to end.
  const working = thread.busy || runId !== null

  async function send() {
    // Trimmed because pendingText compares these words with the trimmed text of each transcript
    // item.
    const words = text.trim()
    setNote(null)
    const answer = await conversation.send(words, agent, model)
    // Null means that nothing was sent or that the person has changed, so there is nothing to
    // report.
    if (!answer || answer.kind === 'ok') return
    if (answer.kind === 'session_live') setRefusedText(words)
    else if (answer.kind === 'unreachable') setNote(t('thr.sendFailed'))
    else setNote(problemText(t, answer.kind, 'reason' in answer ? answer.reason : ''))
  }

  function goOn(choice: LiveChoice) {
    // The calls below still see the refused words, since refusedText is this render's constant.
    setRefusedText(null)
    if (choice === 'newTask') router.push(links.newTask({ node, ws, prompt: refusedText }))
    if (choice === 'terminal') router.push(links.term({ node, ws, cmd: agent, sid: shell }))
    if (choice === 'shells') {
      chooseNode(node)
      router.push('/runs')
    }
  }

  // Trouble stands above whatever thread is already there. Without a node or an id no read ever
  // starts, so that case shows the empty state and not an endless loading one.
  const chat = (
    <>
      {thread.problem && <Trouble text={problemText(t, thread.problem, thread.forbiddenReason)} />}
      {items.length > 0 || pending || working ? (
        <TaskThreadView items={items} pending={pending} streaming={streaming} working={working} />
      ) : thread.loaded || !node || !id ? (
        <EmptyState icon="ai" text={t('thr.threadEmpty')} />
      ) : (
        !thread.problem && <Loading text={t('thr.loading')} />
      )}
    </>
  )

  const models = (
    <ScrollView
      horizontal
      keyboardShouldPersistTaps="handled"
      showsHorizontalScrollIndicator={false}
      style={{ marginHorizontal: -12 }}
      contentContainerStyle={{ gap: 6, paddingHorizontal: 12 }}
    >
      {threadModelOptions(THREAD_AGENT_MODELS[agent], t('thr.modelSame'), model).map((option) => (
        <Chip
          key={option.id}
          label={option.label}
          selected={option.id === model}
          onPress={() => {
            // The state marks the chip at once; the second call keeps the choice under the
            // session's id for later visits.
            setModel(option.id)
            rememberThreadModelChoice(id, option.id)
          }}
        />
      ))}
    </ScrollView>
  )

  // No status is shown until the transcript has loaded. The totals count the session's own edits,
  // even while the tree scope is chosen.
  return (
    <TaskFrame
      title={header.title === NEW_TASK && !title ? t('task.untitled') : header.title}
      subtitle={factsLine(header.projectName ?? ws, machine)}
      status={thread.loaded ? (working ? 'running' : 'done') : null}
      tab={tab}
      onTab={setTab}
      diffTotalsLabel={totalsLabel(files)}
      banner={thread.live && <LiveBanner onTerminal={() => goOn(shell ? 'terminal' : 'shells')} />}
      composer={
        <Composer
          text={text}
          onText={setText}
          placeholder={t('task.followUpPh')}
          action={composerAction({ runId, stopping, sending })}
          onSend={send}
          onStop={conversation.stop}
          note={note}
          onNote={setNote}
          extra={models}
        />
      }
    >
      {tab === 'chat' ? (
        chat
      ) : (
        <SessionDiff node={node} ws={ws} own={files} scope={diffScope} onScope={setDiffScope} />
      )}
      {refusedText !== null && <LiveSheet hasShell={!!shell} onChoose={goOn} />}
    </TaskFrame>
  )
}

/** Built anew only when the transcript has grown, not for every key stroke or piece of a live answer. */
const useSessionThread = (transcript: ThreadState['items'], id: string, title: string) =>
  useMemo(() => {
    const thread = buildTaskThread({ items: transcript, entry: { id, title } })
    // Converted inside the memo so that the file list keeps its identity between renders.
    return { ...thread, files: fromTaskFiles(thread.files) }
  }, [transcript, id, title])
