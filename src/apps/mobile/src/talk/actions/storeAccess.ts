import type { FrameSender } from '@corvane/core/talk/frameSender'
import type { TalkState } from '../talkState'

/** What the store lends to its actions. */
export interface StoreAccess {
  get(): TalkState
  set(change: Partial<TalkState>): void
  /** Null while talk is not started. A frame that finds no open socket is lost without a word. */
  client(): FrameSender | null
}
