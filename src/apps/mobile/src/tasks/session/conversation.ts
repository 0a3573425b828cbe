import { agentLineReader } from '@corvane/core/agents/lineReader'
import type { TaskAgent } from '@corvane/core/agents/runChains'
import { openThreadFeed, type ThreadFeed } from '@corvane/core/agents/threadFeed'
import type { ThreadPage } from '@corvane/core/agents/threads'
import { Refusal } from '@corvane/core/refusal'
import { createStore } from 'zustand'
import { openRunEvents } from '../../agents/runEvents'
import { cancelTurn, fetchThreadPage, openThreadEvents, sendTurn } from '../../agents/threadPages'
import { applyThreadAnswer, EMPTY_THREAD, type ThreadState, threadPollStops } from '../../agents/threads'
import { once } from '../../data/once'
import { promptFetch } from '../../data/relay'
import { mayHaveArrived } from '../../service/failure'
import { onOwnerChange, ownerScope } from '../../session/ownerScope'
import { type SentWords, sentPlace } from '../view/useDraft'

const POLL_MS = 2000

type TurnNote = 'thr.stopped' | 'thr.runFailed' | 'thr.streamLost' | 'thr.stopFailed'

interface ConversationState {
  thread: ThreadState
  sending: boolean
  /** The last turn, and the last item of the transcript when it was sent. */
  sentTurn: SentWords | null
  /** The answer of the running turn so far. */
  streaming: string | null
  runId: string | null
  stopping: boolean
}

export function turnEndNote(status: string, stopAsked: boolean): TurnNote | null {
  if (status === 'succeeded') return null
  return stopAsked ? 'thr.stopped' : 'thr.runFailed'
}

/** The last turn, until the transcript holds it. The same words from before do not count. */
export function pendingText(sentTurn: ConversationState['sentTurn'], { items }: ThreadState): string | null {
  if (!sentTurn) return null
  const { text, afterSeq } = sentTurn
  return items.some((item) => item.seq > afterSeq && item.kind === 'user' && item.text.trim() === text)
    ? null
    : text
}

/** The runs that were begun here and have not ended, by session: a person who comes back can stop them too. */
const openRuns = new Map<string, string>()
onOwnerChange(() => openRuns.clear())

/**
 * One session of an agent. Its transcript comes from the page feed, or by polling while there is none. During a turn
 * both pause for the run's own stream, and one read at the end fetches what was missed.
 */
export function createConversation(
  { node, ws, id }: { node: string; ws: string; id: string },
  onNote: (note: TurnNote) => void,
) {
  const name = JSON.stringify([node, ws, id])
  const store = createStore<ConversationState>(() => ({
    thread: EMPTY_THREAD,
    sending: false,
    sentTurn: null,
    streaming: null,
    runId: openRuns.get(name) ?? null,
    stopping: false,
  }))
  const { getState: get, setState: set } = store
  const mine = ownerScope()
  let isMounted = true
  let feed: ThreadFeed | null = null
  let reading: Promise<void> | null = null
  /** A problem that stops the reads gets one more try. */
  let mayRetry = false
  let feedPages = 0
  /** Counts the turns. While `turnsRead` lags, the feed has skipped pages that no read has fetched yet. */
  let turns = 0
  let turnsRead = 0
  let closeRun: (() => void) | null = null
  let stopAsked = false
  const tried = sentPlace(node, id)

  const isGone = () => !isMounted || mine.ended || !node || !id

  async function fetchPage(): Promise<void> {
    const before = { feedPages, turns: closeRun ? turnsRead : turns }
    const answer = await fetchThreadPage(node, ws, id, get().thread.cursor)
    if (isGone()) return
    const { thread } = get()
    if (answer.kind === 'ok') {
      turnsRead = before.turns
      // The machine was asked after the last turn's stream had ended: a run whose end was missed is over by now.
      if (turnsRead === turns && !answer.value.busy && get().runId) endRun(stopAsked ? 'thr.stopped' : null)
      findRun(answer.value)
    }
    // What the feed brought meanwhile is newer than this answer, and the feed brings nothing twice.
    const newer = feedPages > before.feedPages && { live: thread.live, busy: thread.busy }
    set({ thread: { ...applyThreadAnswer(thread, answer), ...newer } })
  }

  /** The answer that names a turn's run may have come only after the person had left the screen and opened it again. */
  function findRun({ busy }: ThreadPage): void {
    if (busy && !get().runId) set({ runId: openRuns.get(name) ?? null })
  }

  function endRun(note: TurnNote | null): void {
    openRuns.delete(name)
    set({ runId: null, stopping: false })
    if (note) onNote(note)
  }

  /** Fails when no answer came. */
  async function deliver(text: string, model: string) {
    let isRefused = false
    const answer = await sendTurn(node, ws, id, text, model, async (url, init) => {
      const response = await promptFetch(url, init)
      isRefused = !mayHaveArrived(new Refusal('', { status: response.status }))
      return response
    })
    if (answer.kind === 'unreachable' && !isRefused) throw new Error('no answer')
    return answer
  }

  /** Looks in the transcript for words that got no answer. */
  async function findTurn(turn: SentWords) {
    await reading
    await readPage()
    const { thread } = get()
    if (pendingText(turn, thread) === null) return { kind: 'ok' as const, value: { runId: '' } }
    // At work, the agent may not have written them down yet.
    if (thread.problem || thread.busy) throw new Error('not known yet')
    return null
  }

  async function readPage(): Promise<void> {
    if (reading || isGone() || (threadPollStops(get().thread) && !mayRetry)) return reading ?? undefined
    mayRetry = false
    reading = fetchPage().finally(() => {
      reading = null
    })
    return reading
  }

  function poll(): void {
    // The feed brings no page when a run only ends.
    if (!closeRun && (!feed?.streaming() || turnsRead < turns || get().runId)) void readPage()
  }

  function takeFeedPage(page: ThreadPage): void {
    const { thread } = get()
    feedPages++
    findRun(page)
    // The cursor must not jump over pages that are still to be fetched.
    const next = turnsRead < turns ? thread.cursor : page.next
    set({ thread: applyThreadAnswer(thread, { kind: 'ok', value: { ...page, next } }) })
  }

  function watchRun(runId: string, agent: TaskAgent): void {
    closeRun?.()
    const turn = ++turns
    const read = agentLineReader(agent)
    let answer = ''
    let isDrawDue = false
    stopAsked = false
    openRuns.set(name, runId)
    set({ streaming: '', stopping: false, runId })

    const draw = () => {
      isDrawDue = false
      if (turn === turns && get().streaming !== null) set({ streaming: answer })
    }
    /** A run whose stream is lost goes on, and can be stopped, until its machine says that it has ended. */
    const endStream = async () => {
      closeRun = null
      // A read under way may have been answered before the turn ended.
      await reading
      await readPage()
      if (turn === turns) set({ streaming: null })
    }
    closeRun = openRunEvents(node, runId, {
      onLine(line) {
        const { delta } = read(line)
        if (!delta) return
        answer += delta
        if (!isDrawDue) requestAnimationFrame(draw)
        isDrawDue = true
      },
      onDone(status) {
        endRun(turnEndNote(status, stopAsked))
        void endStream()
      },
      onError() {
        onNote('thr.streamLost')
        void endStream()
      },
      onMissing: endStream,
    })
  }

  return {
    store,

    /** For as long as the screen exists: a turn is watched also while the screen is covered. */
    mount(): () => void {
      isMounted = true
      return () => {
        isMounted = false
        closeRun?.()
        closeRun = null
      }
    },

    /** Follows the transcript until the returned function is called. */
    follow(): () => void {
      if (isGone()) return () => {}
      mayRetry = true
      poll()
      const timer = setInterval(poll, POLL_MS)
      const opened = openThreadFeed({
        watch: (cursor, handlers) => openThreadEvents(node, ws, id, cursor, handlers),
        cursor: () => get().thread.cursor,
        onPage: takeFeedPage,
        holds: () => closeRun !== null,
      })
      feed = opened
      return () => {
        clearInterval(timer)
        opened.stop()
      }
    },

    /** Gives the machine's answer, also to a screen that was left; null when nothing was sent, or the person has gone. */
    async send(text: string, agent: TaskAgent, model: string) {
      if (!text || get().sending || isGone()) return null
      set({ sending: true })
      const { thread } = get()
      const lastSeq = thread.items.at(-1)?.seq ?? -1
      const last = tried.get()
      // The same words are meant anew once the transcript shows them.
      const isRepeated = last?.text === text && pendingText(last, thread) !== null
      // Before the transcript was read, the same words from long ago would pass for these.
      const afterSeq = thread.loaded ? lastSeq : Number.MAX_SAFE_INTEGER
      const turn = isRepeated ? last : { text, afterSeq }
      tried.set(turn)
      const answer = await once(
        ['turn', node, ws, id, text, turn.afterSeq],
        () => deliver(text, model),
        () => findTurn(turn),
      ).catch(() => null)
      set({ sending: false })
      if (mine.ended) return null
      if (!answer) return { kind: 'unreachable' as const }
      if (answer.kind !== 'ok') {
        tried.set(null)
        return answer
      }
      tried.arrived(text)
      set({ sentTurn: { text, afterSeq: Math.min(turn.afterSeq, lastSeq) } })
      const { runId } = answer.value
      if (runId && isMounted) watchRun(runId, agent)
      else if (runId) openRuns.set(name, runId)
      poll()
      return answer
    },

    /** When the machine takes it, the run's stream ends the turn. */
    async stop(): Promise<void> {
      const { runId, stopping } = get()
      if (!runId || stopping) return
      stopAsked = true
      set({ stopping: true })
      if ((await cancelTurn(node, runId)) || get().runId !== runId) return
      stopAsked = false
      set({ stopping: false })
      onNote('thr.stopFailed')
    },
  }
}
