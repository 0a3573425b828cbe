import {
  encodeTermInput,
  parseTermHello,
  parseTermWheel,
  termResizeFrame,
} from '@corvane/core/terminals/frames'
import type { Socket, SocketHandlers } from '../platform/streams/socket'
import {
  type ClosedWord,
  closedWord,
  parseClosedFrame,
  parseWheelFrame,
  TAKE_FRAME,
  TERM_STABLE_MS,
  type TermDial,
  termCloseDecision,
  termDial,
} from './connection'
import { PasteMode } from './pasteMode'
import { draftInput, draftLine } from './text'

export type TermCommand = 'shell' | 'claude' | 'codex'

/** What the screen was asked to open. */
export interface TerminalTarget {
  cmd: TermCommand
  /** The live terminal to join, or the empty text. */
  sid: string
  /** The conversation to resume, "last", or the empty text. */
  resume: string
}

export interface TerminalState {
  status: 'connecting' | 'open' | 'reconnecting' | 'closed'
  /** Somebody else holds the wheel. */
  isWatching: boolean
  isResumed: boolean
  /** Empty until it is known. */
  sid: string
  /** The conversation that runs in the terminal; empty until the machine names it. */
  threadId: string
  closedReason: string
  refused: ClosedWord | null
}

/** The socket, the ids and the timers of a session. */
interface TerminalDependencies {
  open(plan: TermDial & { thread?: string }, handlers: SocketHandlers): Socket
  newThreadId(): string
  /** Runs something once after a time, unless the returned function is called before. */
  after(ms: number, run: () => void): () => void
}

/** Takes the terminal's output. */
export interface OutputHandle {
  write(bytes: Uint8Array): void
}

export const initialTerminal = (sid: string): TerminalState => ({
  status: 'connecting',
  isWatching: false,
  isResumed: false,
  sid,
  threadId: '',
  closedReason: '',
  refused: null,
})

/** Keeps one terminal open across the drops of the network; `show` is told each change. */
export function createTerminalSession(
  { cmd, sid, resume }: TerminalTarget,
  dependencies: TerminalDependencies,
  show: (state: TerminalState) => void,
) {
  let state = initialTerminal(sid)
  /** Redials since the count last began. */
  let retries = 0
  /** Names the conversation of a new terminal. A second attempt names the same one. */
  let ownThread = ''
  /** Nobody holds the wheel: whoever types next takes it. */
  let isWheelFree = false
  /** A terminal that is joined tells first of all who holds the wheel; an older machine just begins to speak. */
  let isHeard = false
  let pasteMode = new PasteMode()
  let size: { cols: number; rows: number } | null = null
  let socket: Socket | null = null
  let hangUp = () => {}
  let view: OutputHandle | null = null
  /** Output that came before the view. */
  let waiting: Uint8Array[] = []

  const change = (changes: Partial<TerminalState>) => {
    state = { ...state, ...changes }
    show(state)
  }
  /** Whether the data could go out. */
  const send = (data: string | Uint8Array): boolean => {
    if (state.status !== 'open') return false
    socket?.send(data)
    return true
  }

  /**
   * Types a text as it is; false when it was not sent. Nothing goes out while somebody else holds the wheel, or may
   * hold it: the wheel may change hands on the way, and a line that the person still has in the field would run twice.
   */
  const type = (text: string): boolean =>
    text !== '' && isHeard && (!state.isWatching || isWheelFree) && send(encodeTermInput(text))

  function onText(text: string): void {
    const hello = parseTermHello(text)
    if (hello) {
      retries = 0
      change({ sid: hello.sid, isResumed: hello.resumed, threadId: hello.thread ?? state.threadId })
      return
    }
    const wheel = parseWheelFrame(text)
    if (wheel) {
      isWheelFree = parseTermWheel(text)?.free === true
      change({ isWatching: !wheel.holder })
    }
    const closed = parseClosedFrame(text)
    if (closed) change({ refused: closedWord(closed) })
  }

  function onClose(code: number, reason: string): () => void {
    const decision = termCloseDecision(code, reason, { sid: state.sid, retries })
    if (decision.kind === 'closed') {
      change({ status: 'closed', isWatching: false, closedReason: decision.reason })
      return () => {}
    }
    retries += 1
    change({ status: 'reconnecting', isWatching: false })
    return dependencies.after(decision.delay, dial)
  }

  function dial(): void {
    hangUp()
    // Another program may run by now.
    pasteMode = new PasteMode()
    const plan = termDial(state.sid, resume)
    isHeard = !plan.watchFirst
    const isNew = !plan.sid && !plan.resume
    if (isNew && cmd === 'claude') ownThread ||= dependencies.newThreadId()

    // A socket that was given up may still speak or report its close.
    let isCurrent = true
    let stopTimer = () => {}
    const opened = dependencies.open(isNew && ownThread ? { ...plan, thread: ownThread } : plan, {
      onOpen() {
        if (!isCurrent) return
        stopTimer = dependencies.after(TERM_STABLE_MS, () => {
          retries = 0
        })
        change({ status: 'open', closedReason: '', refused: null })
        if (size) send(termResizeFrame(size.cols, size.rows))
      },
      onText(text) {
        if (!isCurrent) return
        isHeard = true
        onText(text)
      },
      onBytes(bytes) {
        if (!isCurrent) return
        isHeard = true
        pasteMode.read(bytes)
        if (view) view.write(bytes)
        else waiting.push(bytes)
      },
      onClose(code, reason) {
        if (!isCurrent) return
        stopTimer()
        stopTimer = onClose(code, reason)
      },
    })
    socket = opened
    hangUp = () => {
      isCurrent = false
      stopTimer()
      opened.close()
    }
  }

  return {
    dial,
    /** Ends the socket and every timer; the terminal itself lives on. */
    hangUp: () => hangUp(),
    /** The person tries again, with a full series of redials. */
    reconnect() {
      retries = 0
      change({ status: 'connecting' })
      dial()
    },
    type,
    /** Types a draft without running it, or has it shown to the person instead. False when neither was possible. */
    insert(draft: string, showLine: (line: string) => void): boolean {
      const input = draftInput(draft)
      if (!input.includes('\n') || pasteMode.isOn) return type(input)
      showLine(draftLine(draft))
      return true
    },
    /** Asks for the wheel. */
    take: () => void send(TAKE_FRAME),
    resize(cols: number, rows: number) {
      size = { cols, rows }
      send(termResizeFrame(cols, rows))
    },
    attachView(handle: OutputHandle | null) {
      view = handle
      if (!view) return
      for (const bytes of waiting) view.write(bytes)
      waiting = []
    },
  }
}
