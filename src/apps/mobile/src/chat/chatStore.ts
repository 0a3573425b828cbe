import { create } from 'zustand'
import { getChatExecution, restoreChatExecution, useChatExecution } from '../chatTarget/chatExecution'
import { getSelectedNodeId, useNodeStore } from '../data/nodeStore'
import { pickedNodeId } from '../data/preferredNode'
import { useBoko } from '../mascot/bokoStore'
import { onAppActivity } from '../platform/activity'
import { onOwnerChange, ownerKey } from '../session/ownerScope'
import { type ChatImage, imageRefusal } from './attachments'
import { type ChatTurn, nextTurnId, saysSomething, type TurnElement } from './chatTurns'
import { type ChatHistory, type ChatProject, type ChatRecord, NO_HISTORY } from './history'
import { type KeptHistory, keepHistory } from './keptHistory'
import { withChanges } from './mergeHistory'
import { answer } from './send/answer'
import { openReply } from './send/reply'
import { threadToMessages } from './turnText'

/** The title of a chat that has no words yet. */
export const NEW_CHAT = 'New chat'
const TITLE_LENGTH = 100

interface ChatState {
  chats: ChatRecord[]
  projects: ChatProject[]
  /** Id, project, thread and draft are the active chat's. Its record in `chats` follows whenever it is saved. */
  activeId: string
  projectId: string | null
  thread: ChatTurn[]
  draft: string
  streaming: boolean
  /** The owner's history is being read: an empty thread does not yet mean a new chat. */
  loading: boolean
  /** The last read or write of the history failed. */
  storageError: boolean
}

interface ChatStore extends ChatState {
  /** Gives the new project's id. */
  addProject(title: string): string
  moveToProject(projectId: string | null): void
  /** Without a project given, in that of the active chat. */
  newChat(projectId?: string | null): void
  openChat(id: string): void
  /** Archives a chat. */
  closeChat(id: string): void
  setDraft(text: string): void
  stop(): void
  reset(): void
  /** Settles when the answer is finished or abandoned. Never rejects: every outcome stands in the mascot's turn. */
  send(text: string, system?: string, images?: readonly ChatImage[]): Promise<void>
}

/** Whose chats these are. Null while nothing is read or written. */
let owner: { key: string; kept: KeptHistory } | null = null
/** True while the store itself puts a chat in place: that is no change to be saved. */
let isRestoring = false
let running: AbortController | null = null

const emptyState = (): ChatState => ({
  chats: [],
  projects: [],
  activeId: nextTurnId(),
  projectId: null,
  thread: [],
  draft: '',
  streaming: false,
  loading: false,
  storageError: false,
})

export const useChatStore = create<ChatStore>()((set, get) => ({
  ...emptyState(),

  addProject(title) {
    const id = nextTurnId()
    set({ projects: [...get().projects, { id, title: title.trim() || 'Project' }] })
    checkpoint()
    return id
  },

  moveToProject(projectId) {
    set({ projectId })
    checkpoint()
  },

  newChat(projectId = get().projectId) {
    get().stop()
    if (get().thread.length === 0 && !get().draft) return get().moveToProject(projectId)
    checkpoint()
    restoring(() => set({ activeId: nextTurnId(), projectId, thread: [], draft: '' }))
    set({ chats: [activeRecord(), ...get().chats] })
    checkpoint()
  },

  openChat(id) {
    // The open one, tapped in the list, goes on with its answer.
    if (id === get().activeId && get().streaming) return
    get().stop()
    checkpoint()
    const chat = get().chats.find((one) => one.id === id)
    if (!chat) return
    restoring(() => show(chat))
    setArchived(id, false)
    checkpoint()
  },

  closeChat(id) {
    const isActive = id === get().activeId
    if (isActive) get().stop()
    checkpoint()
    setArchived(id, true)
    if (isActive) {
      const next = get().chats.find((one) => !one.archived && one.projectId === get().projectId)
      if (next) get().openChat(next.id)
      else get().newChat()
    }
    checkpoint()
  },

  setDraft(draft) {
    set({ draft })
    putActiveRecord()
    owner?.kept.writeDraftSoon()
  },

  stop() {
    abortSend()
    const { thread } = get()
    const kept = thread.filter(saysSomething)
    set({ streaming: false, thread: kept.length < thread.length ? kept : thread })
  },

  reset() {
    abortSend()
    set(emptyState())
  },

  async send(text, system = '', images = []) {
    const content = text.trim()
    if (!content && images.length === 0) return
    if (imageRefusal(getChatExecution().target, images.length)) return
    useBoko.getState().earn({ kind: 'talk' })
    abortSend()

    const history = threadToMessages(get().thread)
    const question: ChatTurn = { id: nextTurnId(), who: 'you', h: content }
    if (images.length > 0) question.images = images.length
    const id = nextTurnId()
    const mine = new AbortController()
    running = mine
    // A choice, a spoken prompt or another try leaves what is being written.
    const draft = get().draft.trim() === content ? '' : get().draft
    set({ thread: [...get().thread, question, { id, who: 'mic', els: [] }], streaming: true, draft })

    await answer(
      { content, system, images, history },
      openReply(mine.signal, (els) => showAnswer(id, els)),
    )
    if (running !== mine) return
    running = null
    set({ streaming: false })
  },
}))

const { getState: get, setState: set } = useChatStore

function abortSend(): void {
  running?.abort()
  running = null
}

/** Null removes the turn. Nothing happens when the person has opened another chat meanwhile. */
function showAnswer(id: string, els: TurnElement[] | null): void {
  const thread = get().thread.slice()
  const index = thread.findLastIndex((turn) => turn.id === id)
  if (index < 0) return
  if (els) thread[index] = { id, who: 'mic', els }
  else thread.splice(index, 1)
  set({ thread })
}

function setArchived(id: string, archived: boolean): void {
  set({ chats: get().chats.map((chat) => (chat.id === id ? { ...chat, archived } : chat)) })
}

function restoring(work: () => void): void {
  isRestoring = true
  try {
    work()
  } finally {
    isRestoring = false
  }
}

function show({ id, projectId, thread, draft, execution }: ChatRecord): void {
  if (execution) restoreChatExecution(execution)
  // If the app was ended while it waited for an answer, that answer is still empty: it is not shown.
  set({ activeId: id, projectId, thread: thread.filter(saysSomething), draft })
}

function activeRecord(): ChatRecord {
  const { activeId, projectId, draft, thread, chats } = get()
  const execution = getChatExecution()
  const before = chats.find(({ id }) => id === activeId)
  // The later of two states of a chat is known by its time, also after the clock was put back.
  const updatedAt = Math.max(Date.now(), Date.parse(before?.updatedAt ?? '') + 1 || 0)
  return {
    id: activeId,
    title: thread.find((turn) => turn.who === 'you')?.h.slice(0, TITLE_LENGTH) || NEW_CHAT,
    projectId,
    draft,
    archived: before?.archived ?? false,
    execution: { ...execution, nodeId: execution.nodeId ?? getSelectedNodeId() },
    updatedAt: new Date(updatedAt).toISOString(),
    thread,
  }
}

/** Puts the active chat first among the chats, as it is now. A new one without a word is left out. */
function putActiveRecord(): void {
  const { chats, activeId, thread, draft } = get()
  const others = chats.filter(({ id }) => id !== activeId)
  if (thread.length > 0 || draft || others.length < chats.length) set({ chats: [activeRecord(), ...others] })
}

/** Brings the chats up to date, here and on the device. */
function checkpoint(): void {
  if (isRestoring) return
  putActiveRecord()
  owner?.kept.write()
}

const heldHistory = (): ChatHistory => {
  const { chats, activeId, projects } = get()
  return { chats, activeId, projects }
}

/** Shows what another tab has stored, or what could not be read before. */
function takeIn(held: ChatHistory, stored: ChatHistory): void {
  const { activeId, thread, draft, projectId } = get()
  const now = heldHistory()
  const chats = now.chats.map((chat) =>
    chat.id === activeId && chat.thread !== thread ? { ...chat, thread, draft, projectId } : chat,
  )
  const all = withChanges(held, { ...now, chats }, stored)
  const active = all.chats.find(({ id }) => id === activeId)
  restoring(() =>
    set({
      chats: all.chats,
      projects: all.projects,
      ...(active && { thread: active.thread, draft: active.draft, projectId: active.projectId }),
    }),
  )
}

function onWritten(isKept: boolean): void {
  if (get().storageError === isKept) set({ storageError: !isKept })
}

async function readHistory(kept: KeptHistory): Promise<void> {
  const { history, isDamaged } = await kept.read()
  if (owner?.kept !== kept) return
  // The person need not wait for the file: a message sent meanwhile has started a chat of its own, and a mere
  // draft joins the chat that was open.
  const early = get()
  const active = early.thread.length === 0 && history?.chats.find(({ id }) => id === history.activeId)
  restoring(() => {
    if (active) {
      set({ chats: early.chats.filter(({ id }) => id !== early.activeId) })
      show({ ...active, draft: [active.draft, early.draft].filter(Boolean).join(' ') })
    }
    set({
      ...(history && withChanges(NO_HISTORY, heldHistory(), history)),
      loading: false,
      storageError: !history || isDamaged,
    })
  })
  // A machine picked meanwhile, as by pairing, is a newer choice than the one that the chat brought back.
  const picked = pickedNodeId()
  if (picked) useNodeStore.getState().select(picked)
  if (early.chats.length > 0 || early.projects.length > 0) checkpoint()
}

function switchOwner(key: string | null): void {
  // The order matters: otherwise one person's chats would be written to another's file.
  get().stop()
  owner?.kept.close()
  owner = null
  restoring(get().reset)
  if (key === null) return
  const kept = keepHistory(key, { held: heldHistory, takeIn, onWritten })
  owner = { key, kept }
  set({ loading: true })
  void readHistory(kept)
}

/** Saves the chats of the present owner and loads those of another; with null, chats live in memory only. */
export function setChatOwner(key: string | null): void {
  if (key !== (owner?.key ?? null)) switchOwner(key)
}

useChatStore.subscribe((now, before) => {
  const isOnlyGrowing = now.streaming && now.thread.length === before.thread.length
  if ((now.thread !== before.thread && !isOnlyGrowing) || (before.streaming && !now.streaming)) checkpoint()
})

useChatExecution.subscribe(({ hydrated }) => {
  if (hydrated) checkpoint()
})

// Save now: in the background the app may be ended at any moment, and its timers do not run.
onAppActivity((active) => {
  if (active) return
  owner?.kept.writeRest()
  if (get().streaming) checkpoint()
})

// Also between two sessions with an API token, which have no key: the next person must not see this one's chats.
onOwnerChange((next, before) => {
  const { draft, setDraft } = get()
  // The workspace may become known only after the sign-in: what is being written then goes along.
  const isStillWriting = draft && next?.email && next.email === before?.email && before.orgId === null
  if (isStillWriting) setDraft('')
  switchOwner(ownerKey(next))
  if (isStillWriting) setDraft(draft)
})
setChatOwner(ownerKey())
