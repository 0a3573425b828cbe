import {
  type ChatHistory,
  historyFile,
  type LateDraft,
  lateDraftFile,
  NO_HISTORY,
  withLateDraft,
} from './history'
import { isSameHistory, withChanges } from './mergeHistory'

/** What this tab held when it wrote, and what was stored by that; both are one object unless another tab wrote too. */
interface Written {
  held: ChatHistory
  stored: ChatHistory
}

const unchanged = (stored: ChatHistory): Written => ({ held: stored, stored })

export interface KeptHistory {
  /**
   * The history with what was typed after it was last written; null when it cannot be read. `isWhole` says that the
   * file holds all of it.
   */
  read(): Promise<{ history: ChatHistory | null; isWhole: boolean; isDamaged: boolean }>
  /** Stores what this tab holds, beside what other tabs have stored. Tells whether it is kept, and never rejects. */
  write(held: ChatHistory): Promise<boolean>
  /** Stores a draft without writing all chats again; null for a chat that the history does not hold yet. */
  writeDraft(late: LateDraft): Promise<unknown> | null
}

/**
 * One person's chats on the device. `takeIn` is called when another tab has stored something too: it shows that beside
 * what has changed here since `held`, and tells whether it did.
 */
export function keepHistory(
  ownerKey: string,
  takeIn: (held: ChatHistory, stored: ChatHistory) => boolean,
): KeptHistory {
  const file = historyFile(ownerKey)
  const lateDrafts = lateDraftFile(ownerKey)
  /** The last write that is known to be kept. */
  let kept = unchanged(NO_HISTORY)
  /** The last write that was begun. */
  let begun = kept
  /** What the last write was asked to keep; it may still wait for those before it. */
  let asked = NO_HISTORY

  return {
    async read() {
      const drafts = lateDrafts.load().catch((): LateDraft[] => [])
      const stored = await file.load().catch(() => null)
      const late = await drafts
      if (stored) kept = begun = unchanged(stored)
      const history = stored && late.reduce(withLateDraft, stored)
      return { history, isWhole: history === stored, isDamaged: file.isDamaged() }
    },

    async write(held) {
      asked = held
      const change = (now: ChatHistory) => {
        // Several changes may wait for one write, and each builds on the one before.
        const last = now === begun.stored ? begun : kept
        begun = { held, stored: withChanges(last.held, held, now) }
        return begun.stored
      }
      const stored = await file.update(change).catch(() => null)
      if (!stored) return false
      kept = { held, stored }
      // What a write that still waits was asked to keep does not hold the other tab's changes yet. It brings them itself.
      if (asked === held && !isSameHistory(stored, held) && takeIn(held, stored))
        kept = begun = unchanged(stored)
      return true
    },

    writeDraft(late) {
      const { stored } = kept
      if (!stored.chats.some(({ id }) => id === late.chatId)) return null
      // Until the history holds it, the draft of a chat that was just left lies only here.
      const isLate = (one: LateDraft) => one.chatId !== late.chatId && withLateDraft(stored, one) !== stored
      return lateDrafts.update((old) => [...old.filter(isLate), late])
    },
  }
}
