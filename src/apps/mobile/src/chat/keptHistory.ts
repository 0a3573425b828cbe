import {
  type ChatHistory,
  historyFile,
  type LateDraft,
  lateDraftFile,
  NO_HISTORY,
  withLateDraft,
} from './history'
import { isSameHistory, withChanges } from './mergeHistory'

/** Typed text is written this often, not with each letter. */
const DRAFT_WRITE_EVERY_MS = 500

/** Whoever shows the chats, and is ahead of what the device has. */
export interface ChatHolder {
  held(): ChatHistory
  /** Another tab has stored something too: it is to be shown beside what has changed here since `held`. */
  takeIn(held: ChatHistory, stored: ChatHistory): void
  /** Tells after each write of all chats whether it is kept. */
  onWritten(isKept: boolean): void
}

export interface KeptHistory {
  /** To be called once, at first. Gives the history with what was typed last; null when it cannot be read. */
  read(): Promise<{ history: ChatHistory | null; isDamaged: boolean }>
  /** Stores all chats, beside what other tabs have stored. Before the history is read, nothing is written. */
  write(): void
  /** Stores the draft of the active chat within a moment, mostly without writing all chats again. */
  writeDraftSoon(): void
  /** Stores at once what the device still lacks. */
  writeRest(): void
  /** Stores all chats a last time. The holder, which may then show somebody else's, hears no more. */
  close(): void
}

/** A write, or a read: what the app held, and what then was stored. These are one object unless another tab wrote too. */
interface Step {
  held: ChatHistory
  stored: ChatHistory
}

const unchanged = (stored: ChatHistory): Step => ({ held: stored, stored })

/** Keeps one person's chats on the device. */
export function keepHistory(ownerKey: string, holder: ChatHolder): KeptHistory {
  const file = historyFile(ownerKey)
  const lateDrafts = lateDraftFile(ownerKey)
  let isRead = false
  let isClosed = false
  /** The last step that the device is known to have taken. */
  let lastKept = unchanged(NO_HISTORY)
  /** The last write that was begun. It may still fail. */
  let lastBegun = lastKept
  /** What the newest write is to keep. It may still wait for those before it. */
  let newest = NO_HISTORY
  /** The file lacks something: what was typed last, or what could not be written. */
  let isBehind = false
  /** Set while typed text waits for its write. */
  let draftTimer: ReturnType<typeof setTimeout> | undefined

  function forgetTimer(): void {
    clearTimeout(draftTimer)
    draftTimer = undefined
  }

  async function writeAll(): Promise<void> {
    forgetTimer()
    isBehind = false
    const held = holder.held()
    newest = held
    const stored = await file
      .update((now) => {
        // Several changes may wait for one write, and each builds on the one before.
        const last = now === lastBegun.stored ? lastBegun : lastKept
        lastBegun = { held, stored: withChanges(last.held, held, now) }
        return lastBegun.stored
      })
      .catch(() => null)
    if (stored) lastKept = { held, stored }
    else isBehind = true
    if (isClosed) return
    // A newer write was asked to keep what does not hold the other tab's changes yet. It brings them itself.
    if (stored && newest === held && !isSameHistory(stored, held)) {
      holder.takeIn(held, stored)
      lastKept = lastBegun = unchanged(stored)
    }
    holder.onWritten(stored !== null)
  }

  function write(): void {
    if (isRead && !isClosed) void writeAll()
  }

  function writeDraft(): void {
    forgetTimer()
    const { chats, activeId } = holder.held()
    const chat = chats.find(({ id }) => id === activeId)
    const { stored } = lastKept
    // A late draft says nothing without its chat.
    if (!chat || !stored.chats.some(({ id }) => id === activeId)) {
      write()
      return
    }
    isBehind = true
    const late: LateDraft = { chatId: activeId, draft: chat.draft, updatedAt: chat.updatedAt }
    // Until the history holds it, the draft of a chat that was just left lies only here.
    const isLate = (one: LateDraft) => one.chatId !== activeId && withLateDraft(stored, one) !== stored
    lateDrafts.update((old) => [...old.filter(isLate), late]).catch(write)
  }

  return {
    async read() {
      const drafts = lateDrafts.load().catch((): LateDraft[] => [])
      const stored = await file.load().catch(() => null)
      const late = await drafts
      if (stored) lastKept = lastBegun = unchanged(stored)
      const history = stored && late.reduce(withLateDraft, stored)
      isBehind = history !== stored
      isRead = true
      return { history, isDamaged: file.isDamaged() }
    },
    write,
    writeDraftSoon() {
      draftTimer ??= setTimeout(writeDraft, DRAFT_WRITE_EVERY_MS)
    },
    writeRest() {
      if (draftTimer) writeDraft()
      if (isBehind) write()
    },
    close() {
      const { chats, projects } = holder.held()
      // Nothing held may only mean that it was not read yet.
      if (chats.length > 0 || projects.length > 0) void writeAll()
      forgetTimer()
      isClosed = true
    },
  }
}
