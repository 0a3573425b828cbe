import { createStore } from 'zustand'
import { useSessionStore } from '../../session/sessionStore'
import { noticeTarget, remindActionOf } from '../noticeRoutes'
import { fetchInbox, type InboxNotice, markRead } from '../notices'
import { clearReminder, onReminderCleared, syncReminderCopies } from '../reminderCopies'
import { answerReminder } from '../timeClient'
import { type HandoffStart, pollHandoff, startHandoff } from './handoff'

export type InboxProblem = 'unreachable' | 'expired' | 'connect' | 'start' | 'reminder'

export interface Inbox {
  notices: InboxNotice[]
  /** Null until the service has answered. */
  connected: boolean | null
  unreachable: boolean
  loading: boolean
  problem: InboxProblem | null
  handoff: HandoffStart | 'starting' | null
  /** The notices whose reminder is being answered. */
  answering: string[]

  /** Loads the notices; the result ends a hand-off that is under way. */
  open(): () => void
  /** Never rejects. */
  reload(): Promise<void>
  connect(): Promise<void>
  follow(notice: InboxNotice): void
  act(notice: InboxNotice, href: string): Promise<void>
  readAll(): void
}

/** The shortest pause between two polls, even if the service names a shorter one. */
const LEAST_POLL_MS = 1000

/** What one opening of the inbox holds. The badges have a list of their own, and follow at their next poll. */
export function createInbox(navigate: (path: string) => void) {
  let isOpen = false
  let lastLoad = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  return createStore<Inbox>()((set, get) => {
    async function load() {
      const mine = ++lastLoad
      set({ loading: true })
      const notices = await fetchInbox().catch(() => undefined)
      if (mine !== lastLoad) return
      if (notices === undefined) set({ loading: false, unreachable: true, problem: 'unreachable' })
      else set({ loading: false, unreachable: false, connected: notices !== null, notices: notices ?? [] })
    }

    function pollAfter(seconds: number, deviceCode: string) {
      if (isOpen) timer = setTimeout(() => void poll(deviceCode), Math.max(seconds * 1000, LEAST_POLL_MS))
    }

    async function poll(deviceCode: string) {
      const result = await pollHandoff(deviceCode).catch(() => null)
      if (result?.status === 'pending') return pollAfter(result.pollAfterSeconds, deviceCode)
      if (result?.status !== 'signed-in') {
        return set({ handoff: null, problem: result?.status === 'expired' ? 'expired' : 'connect' })
      }
      // The cookie now belongs to whoever confirmed the code. That may be another person than the app shows.
      void useSessionStore.getState().admitCookie()
      set({ handoff: null })
      if (isOpen) await load()
    }

    function showRead(ids: string[]) {
      const readAt = Date.now()
      const marked = new Set(ids)
      set({
        notices: get().notices.map((one) => (marked.has(one.id) && !one.readAt ? { ...one, readAt } : one)),
      })
    }

    /** Where its reminder stands no more, a notice has nothing left to press. */
    function settle(reminderId: string) {
      const isOfIt = ({ actions = [] }: InboxNotice) =>
        actions.some(({ href }) => remindActionOf(href)?.id === reminderId)
      const settled = { readAt: Date.now(), actions: undefined }
      set({ notices: get().notices.map((one) => (isOfIt(one) ? { ...one, ...settled } : one)) })
      // A list that is on its way may still show it as open.
      if (get().loading) void load()
    }

    function read(ids: string[]) {
      showRead(ids)
      markRead(ids).catch(() => undefined)
    }

    return {
      notices: [],
      connected: null,
      unreachable: false,
      loading: false,
      problem: null,
      handoff: null,
      answering: [],

      open() {
        isOpen = true
        const stopClearings = onReminderCleared(settle)
        void load()
        return () => {
          isOpen = false
          stopClearings()
          clearTimeout(timer)
        }
      },

      reload() {
        set({ problem: null })
        return load()
      },

      async connect() {
        if (get().handoff) return
        set({ problem: null, handoff: 'starting' })
        const handoff = await startHandoff().catch(() => null)
        if (!handoff) return set({ handoff, problem: 'start' })
        set({ handoff })
        pollAfter(handoff.pollAfterSeconds, handoff.deviceCode)
      },

      follow(notice) {
        const target = noticeTarget(notice)
        if (target) navigate(target)
        read([notice.id])
      },

      async act(notice, href) {
        const action = remindActionOf(href)
        if (!action) return get().follow({ ...notice, href })
        if (get().answering.includes(notice.id)) return
        set({ answering: [...get().answering, notice.id] })
        const result = await answerReminder(action.id, action.answer)
        set({ answering: get().answering.filter((id) => id !== notice.id) })
        if (!result.ok && result.reason !== 'gone') return set({ problem: 'reminder' })
        if (get().problem === 'reminder') set({ problem: null })
        await clearReminder(action.id)
        void syncReminderCopies()
      },

      readAll() {
        const unread = get().notices.filter(({ readAt }) => !readAt)
        if (unread.length > 0) read(unread.map(({ id }) => id))
      },
    }
  })
}
