/*
 * Drives a terminal session through fake sockets and a fake clock, with no network. setUp records
 * every dial, what was sent on it and every state reported; the tests then play the machine's part
 * by calling the recorded handlers. Together they fix the rules for redialling, joining a known
 * shell, refusals, who may type, pasting, and output that arrives before there is a view.
 */
import type { SocketHandlers } from '../platform/streams/socket'
import type { TermDial } from './connection'
import { createTerminalSession, type TerminalState, type TerminalTarget } from './terminalSession'

// The waits between redials run up to 15 seconds; with a fake clock the tests step to the exact
// millisecond.
beforeEach(() => {
  jest.useFakeTimers()
})
afterEach(() => {
  jest.useRealTimers()
})

/**
 * One dial as the session made it: the plan it asked for, the handlers it gave, and what it did
 * with the socket.
 */
interface Dialled {
  plan: TermDial & { thread?: string }
  /**
   * Required lets the tests call any handler without checking for it; open casts to match.
   */
  handlers: Required<SocketHandlers>
  sent: string[]
  isClosed: boolean
}

function setUp(target: Partial<TerminalTarget> = {}) {
  const dialled: Dialled[] = []
  const states: TerminalState[] = []
  // Numbers the names handed out, so a test can tell a kept name from a newly requested one.
  let ids = 0
  const session = createTerminalSession(
    { cmd: 'shell', sid: '', resume: '', ...target },
    {
      open(plan, handlers) {
        const one: Dialled = {
          plan,
          handlers: handlers as Required<SocketHandlers>,
          sent: [],
          isClosed: false,
        }
        dialled.push(one)
        return {
          send: (data) => void one.sent.push(typeof data === 'string' ? data : Buffer.from(data).toString()),
          close: () => {
            one.isClosed = true
          },
        }
      },
      newThreadId: () => `thread-${++ids}`,
      // Returns the function that cancels the wait. It rests on setTimeout, so jest's timer count
      // shows whether a redial is still planned.
      after(ms, run) {
        const timer = setTimeout(run, ms)
        return () => clearTimeout(timer)
      },
    },
    (state) => states.push(state),
  )
  // The first dial happens here, so every test starts with one socket that has not opened yet.
  session.dial()
  return {
    session,
    dialled,
    // A function, because each redial adds a socket and a stored one would soon be the replaced
    // one.
    latest: () => dialled.at(-1)!,
    state: () => states.at(-1)!,
    hello: (more = {}) =>
      dialled.at(-1)!.handlers.onText(JSON.stringify({ type: 'hello', sid: 's', ...more })),
    // 1006 is the WebSocket code for a connection that ended without a close frame.
    drop: () => dialled.at(-1)!.handlers.onClose(1006, ''),
  }
}

test('after eight redials in a row the connection is lost; Reconnect starts a full series again', () => {
  const { session, dialled, latest, state, hello, drop } = setUp()
  latest().handlers.onOpen()
  hello()
  for (let series = 0; series < 2; series += 1) {
    // The wait doubles from 500 ms to 8 seconds and then stays at 15.
    for (const wait of [500, 1000, 2000, 4000, 8000, 15_000, 15_000, 15_000]) {
      const before = dialled.length
      drop()
      expect(state().status).toBe('reconnecting')
      // One millisecond early there must be no new dial; the next step brings exactly one.
      jest.advanceTimersByTime(wait - 1)
      expect(dialled).toHaveLength(before)
      jest.advanceTimersByTime(1)
      expect(dialled).toHaveLength(before + 1)
      latest().handlers.onOpen()
      // One millisecond short of the 5 seconds that would start the count anew.
      jest.advanceTimersByTime(4999)
    }
    // The ninth drop in a row gets no further redial.
    drop()
    expect(state()).toMatchObject({ status: 'closed', closedReason: '' })
    jest.runAllTimers()
    session.reconnect()
    expect(state().status).toBe('connecting')
  }
})

test.each([
  ['5 seconds open', () => jest.advanceTimersByTime(5000)],
  ['a hello', (hello: () => void) => hello()],
])('%s starts the count of redials anew', (_, settle) => {
  const { dialled, latest, hello, drop } = setUp({ sid: 's' })
  // Twelve drops are more than one series of eight allows, so passing proves that the count
  // restarts each time.
  for (let drops = 0; drops < 12; drops += 1) {
    latest().handlers.onOpen()
    settle(hello)
    drop()
    // The shortest wait is enough every time. With the first dial counted, round 0 ends with two
    // sockets.
    jest.advanceTimersByTime(500)
    expect(dialled).toHaveLength(drops + 2)
  }
})

test('a new conversation keeps its name until the machine knows it; then the terminal is joined', () => {
  const { session, latest, state, hello, drop } = setUp({ cmd: 'claude' })
  expect(latest().plan).toMatchObject({ sid: '', attach: false, thread: 'thread-1' })
  // Dropped before any hello, so there is no shell id to join yet and the session closes instead
  // of redialling.
  drop()
  expect(state().status).toBe('closed')
  session.reconnect()
  // The same name again, not thread-2: a second attempt must not start a second conversation.
  expect(latest().plan.thread).toBe('thread-1')
  latest().handlers.onOpen()
  hello({ thread: 'thread-1', resumed: true })
  expect(state()).toMatchObject({ sid: 's', threadId: 'thread-1', isResumed: true })
  drop()
  jest.advanceTimersByTime(500)
  // Now that the id is known the plan attaches to that shell, asks to watch first and no longer
  // names a thread.
  expect(latest().plan).toEqual({ sid: 's', resume: '', attach: true, watchFirst: true })
})

// Each case breaks one condition for a new name: another program, a conversation to resume, or a
// shell that already exists.
test.each([{ cmd: 'codex' }, { cmd: 'claude', resume: 'last' }, { cmd: 'claude', sid: 's' }] as const)(
  'no conversation is named for %j',
  (target) => {
    expect(setUp(target).latest().plan).not.toHaveProperty('thread')
  },
)

test('a refusal is told in its word until the next socket opens', () => {
  const { session, latest, state } = setUp()
  latest().handlers.onOpen()
  // The code is empty, so the word 'signIn' comes from the status 401.
  latest().handlers.onText('{"type":"closed","code":"","status":401}')
  latest().handlers.onClose(4401, 'unauthorized')
  expect(state()).toMatchObject({ status: 'closed', refused: 'signIn', closedReason: 'unauthorized' })
  // Dialling alone does not clear the refusal; only the opened socket does.
  session.reconnect()
  expect(state().refused).toBe('signIn')
  latest().handlers.onOpen()
  expect(state()).toMatchObject({ status: 'open', refused: null, closedReason: '' })
})

test('nothing of a replaced socket counts, and none outlives the screen', () => {
  const { session, dialled, latest, state, hello, drop } = setUp({ sid: 's' })
  latest().handlers.onOpen()
  session.reconnect()
  const [old] = dialled
  expect(old!.isClosed).toBe(true)
  // Late events from the replaced socket: its hello must not change the sid, nor its close the
  // status.
  old!.handlers.onText('{"type":"hello","sid":"other"}')
  old!.handlers.onClose(4000, 'replaced')
  expect(state()).toMatchObject({ status: 'connecting', sid: 's' })

  latest().handlers.onOpen()
  hello()
  // Leaves a redial waiting, which hangUp then has to cancel.
  drop()
  session.hangUp()
  expect(jest.getTimerCount()).toBe(0)
  expect(dialled).toHaveLength(2)
})

test('a watcher takes the wheel, and only an open terminal is typed into', () => {
  const { session, latest, state, drop } = setUp({ sid: 's' })
  // The size is remembered and sent once the socket opens, while text typed and the wheel asked
  // for before that are dropped.
  session.resize(80, 24)
  session.type('lost')
  session.take()
  expect(latest().sent).toEqual([])
  latest().handlers.onOpen()
  latest().handlers.onText('{"type":"wheel","holder":false}')
  expect(state().isWatching).toBe(true)
  session.take()
  expect(session.type('')).toBe(false)
  // Refused because somebody else holds the wheel; asking for it is not enough until the machine
  // answers.
  expect(session.type('ls\r')).toBe(false)
  expect(latest().sent).toEqual(['{"cols":80,"rows":24}', '{"type":"take"}'])
  latest().handlers.onText('{"type":"wheel","holder":true}')
  expect(state().isWatching).toBe(false)
  // Nobody holds the wheel here, so typing is allowed without taking it first.
  latest().handlers.onText('{"type":"wheel","holder":false,"free":true}')
  expect(session.type('x')).toBe(true)
  drop()
  expect(state().isWatching).toBe(false)
  expect(session.type('lost')).toBe(false)
  // The size, the take and the 'x'; nothing typied after the drop was added.
  expect(latest().sent).toHaveLength(3)
})

test('a line stays in its field until a terminal that is joined again has spoken', () => {
  const { session, latest, hello, drop } = setUp()
  latest().handlers.onOpen()
  // A new shell may be typed into as soon as its socket opens.
  expect(session.type('new\r')).toBe(true)
  hello()
  drop()
  jest.advanceTimersByTime(500)
  latest().handlers.onOpen()
  // This socket joins an existing shell, and whether this side may type is unknown until the first
  // message.
  expect(session.type('ls\r')).toBe(false)
  latest().handlers.onText('{"type":"wheel","holder":true}')
  expect(session.type('ls\r')).toBe(true)
  expect(latest().sent).toEqual(['ls\r'])
})

test('several lines are pasted only into a program that has asked for it', () => {
  const { session, latest } = setUp({ sid: 's' })
  // Has a Windows line end, a blank line and a final newline, to show what becomes of each.
  const draft = 'make\r\n\nmake install\n'
  const open = (output: string) => {
    latest().handlers.onOpen()
    latest().handlers.onBytes(Buffer.from(output))
  }
  open('$ ')
  const shown: string[] = []
  const insert = (text: string) => session.insert(text, (line) => shown.push(line))
  // Without paste mode the draft is not sent but handed to the callback as one line. A single line
  // is sent without its newline, so it does not run by itself.
  expect([insert(draft), insert('ls\n'), shown]).toEqual([true, true, ['make make install']])
  // The escape sequence with which a program turns on bracketed paste.
  open('\x1b[?2004h$ ')
  expect(insert(draft)).toBe(true)
  // Line ends are unified, the blank line stays, the final newline goes, and the text is wrapped
  // in the paste markers.
  expect(latest().sent).toEqual(['ls', '\x1b[200~make\n\nmake install\x1b[201~'])

  session.reconnect()
  expect(insert('ls\n')).toBe(false)
  // The new socket's output has not asked for paste mode, so what the earlier one had set must no
  // longer count.
  open('$ ')
  expect([insert(draft), shown.length]).toEqual([true, 2])
  expect(latest().sent).toEqual([])
})

test('output waits for the view, in order', () => {
  const { session, latest } = setUp()
  const shown: string[] = []
  const view = { write: (bytes: Uint8Array) => void shown.push(Buffer.from(bytes).toString()) }
  const output = (text: string) => latest().handlers.onBytes(Buffer.from(text))
  // Both arrive before there is a view and have to be held, not lost.
  output('a')
  output('b')
  session.attachView(view)
  output('c')
  session.attachView(null)
  output('d')
  expect(shown).toEqual(['a', 'b', 'c'])
  // Attaching again delivers only 'd'; what was already written is not repeated.
  session.attachView(view)
  expect(shown).toEqual(['a', 'b', 'c', 'd'])
})
