import type { ChatImage } from '../attachments'
import { type TurnElement, withWords } from '../chatTurns'
import type { TextMessage } from '../turnText'

/** What is to be answered. */
export interface Question {
  content: string
  system: string
  images: readonly ChatImage[]
  /** The chat before this message. */
  history: TextMessage[]
}

export type Patch = (change: (elements: TurnElement[]) => TurnElement[]) => void

/** The mascot's turn while it is being written. */
export interface Reply {
  readonly signal: AbortSignal
  elements(): TurnElement[]
  /** The one way to change the turn: `add` and `say` go through it, and after an abort it does nothing. */
  patch: Patch
  add(...elements: TurnElement[]): void
  say(delta: string): void
  /** Shows the turn as it ends, with these last elements; also after an abort. */
  end(...last: TurnElement[]): void
  /** Takes the turn out of the thread. */
  withdraw(): void
}

/** However fast the changes come, `show` is called once a frame. It gets null for a withdrawn turn. */
export function openReply(signal: AbortSignal, show: (elements: TurnElement[] | null) => void): Reply {
  let elements: TurnElement[] = []
  let shown = elements
  let frame: number | null = null

  function flush(): void {
    if (frame !== null) cancelAnimationFrame(frame)
    frame = null
    if (shown === elements) return
    shown = elements
    show(elements)
  }
  // Words that came before the abort still belong to the turn, and must be in it when the abort returns.
  signal.addEventListener('abort', flush)

  const patch: Patch = (change) => {
    if (signal.aborted) return
    elements = change(elements)
    frame ??= requestAnimationFrame(flush)
  }
  return {
    signal,
    elements: () => elements,
    patch,
    add: (...added) => patch((old) => [...old, ...added]),
    say: (delta) => patch((old) => withWords(old, 'text', delta)),
    end(...last) {
      if (last.length > 0) elements = [...elements, ...last]
      flush()
    },
    withdraw: () => show(null),
  }
}

export const failure = (message: string): TurnElement => ({ k: 'error', message })

export const withToolsDone = (elements: TurnElement[]): TurnElement[] =>
  elements.map((one) => (one.k === 'tool' && !one.done ? { ...one, done: true } : one))
