import type { IPty } from '@lydell/node-pty'
import type { WebSocket } from 'ws'
import { hearMessages } from '../messages'
import { plainText, wholeLength } from './escapes'
import { OutputLog } from './outputLog'
import { type Program, programName, shellEnvironment } from './programs'
import { startProgram } from './pty'

/** The least size that counts as a real terminal, and the most that a program is asked to draw. */
const MIN_COLS = 16
const MIN_ROWS = 4
const MAX_SIDE = 1000

const SCROLLBACK_BYTES = 256 * 1024
/** Output is read in portions of this size, and no portion comes sooner than this after the one before. */
const PORTION = 128 * 1024
const PORTION_MS = 40
const ECHO_MS = 4

const PING_MS = 30_000
const MISSED_PINGS = 3
const KILL_AFTER_MS = 2000
const AGENT_QUIET_MS = 3000

/** Resets a terminal, so that replayed output does not stand below what it showed before. */
const RESET = '\u001bc'

interface Size {
  cols: number
  rows: number
}

interface Guest {
  socket: WebSocket
  wantsWheel: boolean
  /** The size of its own view, which applies while it holds the wheel. */
  size: Size | null
  /** The position in the output up to which it was sent. */
  position: number
  isSending: boolean
}

/** What a client asked for in the address of its terminal. */
interface Seat {
  wantsHello: boolean
  wantsWheel: boolean
  /** Joins without taking the wheel. */
  watches: boolean
}

interface ShellOptions {
  sid: string
  cmd: string
  program: Program
  folder: string
  now: () => number
  /** How long it waits for someone to come back. */
  lingerMs: number
  onEnd: () => void
}

/** One program in a pseudo-terminal. Any number of sockets watch it; the one that holds the wheel types. */
export class Shell {
  readonly ended: Promise<void>
  lastOutput: number

  private readonly pty: IPty
  private readonly output = new OutputLog(SCROLLBACK_BYTES)
  private readonly guests = new Set<Guest>()
  private holder: Guest | null = null
  private wasJoined = false
  private isOver = false
  private isClosing = false

  private pending = ''
  /** How much of `pending` is the start of a sequence that waits for its end. */
  private unfinished = 0
  private isPaused = false
  private portionAt = 0
  private portionTimer: NodeJS.Timeout | null = null
  private lingerTimer: NodeJS.Timeout | null = null

  constructor(private readonly options: ShellOptions) {
    const { program, folder, now } = options
    this.lastOutput = now()
    this.pty = startProgram(program.file, program.args, {
      cols: 80,
      rows: 24,
      cwd: folder,
      env: shellEnvironment(process.env),
    })
    this.pty.onData((text) => this.read(text))
    this.ended = new Promise((resolve) => {
      this.pty.onExit(({ exitCode }) => {
        this.finish(exitCode)
        resolve()
      })
    })
  }

  get sid(): string {
    return this.options.sid
  }

  get cmd(): string {
    return this.options.cmd
  }

  get isAttached(): boolean {
    return this.guests.size > 0
  }

  /** What runs in front: the shell itself while it waits for a command. */
  get title(): string {
    return programName(this.pty.process)
  }

  get isBusy(): boolean {
    if (this.cmd !== 'shell') return this.options.now() - this.lastOutput < AGENT_QUIET_MS
    return this.title !== programName(this.options.program.file)
  }

  get preview(): string {
    return plainText(this.output.tail(1000)).trim().slice(-200)
  }

  join(socket: WebSocket, seat: Seat): void {
    const isResumed = this.wasJoined
    this.wasJoined = true
    const guest: Guest = { socket, wantsWheel: seat.wantsWheel, size: null, position: 0, isSending: false }
    this.guests.add(guest)
    if (this.lingerTimer) clearTimeout(this.lingerTimer)
    this.lingerTimer = null

    hearMessages(socket, (data, isBinary) => {
      if (this.isOver) return
      if (isBinary) this.type(guest, data.toString())
      else this.steer(guest, data.toString())
    })
    socket.on('close', () => this.leave(guest))
    endWhenSilent(socket)

    if (seat.wantsHello) {
      const { sid, cmd, pty } = this
      const { thread } = this.options.program
      tell(socket, { type: 'hello', sid, cmd, resumed: isResumed, cols: pty.cols, rows: pty.rows, thread })
    }
    if (isResumed) socket.send(Buffer.from(RESET))
    if (seat.watches) this.tellWheel(guest)
    else this.giveWheel(guest)
    this.send(guest)
  }

  /** Ends the program and whatever runs in it. */
  end(): Promise<void> {
    if (!this.isClosing && !this.isOver) {
      this.isClosing = true
      this.pty.kill()
      const timer = setTimeout(() => this.pty.kill('SIGKILL'), KILL_AFTER_MS)
      this.ended.then(() => clearTimeout(timer))
    }
    return this.ended
  }

  private leave(guest: Guest): void {
    this.guests.delete(guest)
    if (this.holder === guest) this.giveWheel(null)
    if (!this.isAttached) this.linger()
  }

  private linger(): void {
    if (this.isOver) return
    if (this.options.lingerMs === 0) {
      this.end()
      return
    }
    this.lingerTimer = setTimeout(() => {
      if (this.isBusy) this.linger()
      else this.end()
    }, this.options.lingerMs)
  }

  private type(guest: Guest, text: string): void {
    // While nobody holds the wheel, typing takes it.
    if (!this.holder) this.giveWheel(guest)
    if (this.holder === guest) this.pty.write(text)
  }

  private steer(guest: Guest, text: string): void {
    const frame = readFrame(text)
    if (frame === 'take') this.giveWheel(guest)
    else if (frame) {
      guest.size = frame
      if (this.holder === guest) this.resize(frame)
    }
  }

  private giveWheel(guest: Guest | null): void {
    if (this.holder === guest) return
    this.holder = guest
    if (guest?.size) this.resize(guest.size)
    for (const one of this.guests) this.tellWheel(one)
    this.breathe()
  }

  private resize({ cols, rows }: Size): void {
    if (this.isOver || (this.pty.cols === cols && this.pty.rows === rows)) return
    try {
      this.pty.resize(cols, rows)
    } catch {
      // The terminal closes a moment before its program counts as ended.
      return
    }
    for (const one of this.guests) if (one !== this.holder) this.tellWheel(one)
  }

  private tellWheel(guest: Guest): void {
    if (!guest.wantsWheel) return
    const { cols, rows } = this.pty
    const isFree = this.holder === null
    tell(guest.socket, {
      type: 'wheel',
      holder: guest === this.holder,
      ...(isFree && { free: true }),
      cols,
      rows,
    })
  }

  private read(text: string): void {
    this.pending += text
    if (this.isFull) this.pause()
    this.expectPortion()
  }

  private get isFull(): boolean {
    return Buffer.byteLength(this.pending) >= PORTION
  }

  private pause(): void {
    this.isPaused = true
    this.pty.pause()
  }

  private expectPortion(): void {
    if (this.portionTimer) return
    const wait = Math.max(ECHO_MS, this.portionAt + PORTION_MS - performance.now())
    this.portionTimer = setTimeout(() => this.passPortion(), wait)
  }

  private passPortion(): void {
    this.portionTimer = null
    this.portionAt = performance.now()
    const isStuck = this.pending.length === this.unfinished
    const length = isStuck ? this.pending.length : wholeLength(this.pending)
    this.keep(this.pending.slice(0, length))
    this.pending = this.pending.slice(length)
    this.unfinished = this.pending.length
    if (this.pending) this.expectPortion()
    for (const guest of this.guests) this.send(guest)
    // Only recent output is kept, so the program waits until the guest at the wheel has caught up.
    if (this.holder?.isSending) this.pause()
    else this.breathe()
  }

  private keep(text: string): void {
    if (!text) return
    this.output.append(Buffer.from(text))
    this.lastOutput = this.options.now()
  }

  /** Sends what a guest has not seen; one who cannot keep up finds only the recent output at the next turn. */
  private send(guest: Guest): void {
    if (guest.isSending || guest.position === this.output.end) return
    const bytes = this.output.since(guest.position)
    guest.position = this.output.end
    guest.isSending = true
    guest.socket.send(bytes, () => {
      guest.isSending = false
      this.send(guest)
      this.breathe()
    })
  }

  /** Lets a paused program go on, once the one at the wheel has everything so far. */
  private breathe(): void {
    if (!this.isPaused || this.isOver || this.isFull) return
    if (this.holder && (this.holder.isSending || this.holder.position < this.output.end)) return
    this.isPaused = false
    this.pty.resume()
  }

  private finish(exitCode: number): void {
    this.isOver = true
    for (const timer of [this.portionTimer, this.lingerTimer]) if (timer) clearTimeout(timer)
    this.keep(this.pending)
    const reason = this.isClosing
      ? 'the shell was closed'
      : `the shell ended${exitCode ? ` with ${exitCode}` : ''}`
    for (const { socket, position } of this.guests) {
      if (position < this.output.end) socket.send(this.output.since(position))
      tell(socket, { type: 'gone', sid: this.sid, cmd: this.cmd, reason, code: exitCode })
      // Clients do not reconnect after a close that has a reason.
      socket.close(1000, reason)
    }
    this.options.onEnd()
  }
}

function tell(socket: WebSocket, frame: Record<string, unknown> & { type: string }): void {
  socket.send(JSON.stringify(frame))
}

function readFrame(text: string): 'take' | Size | null {
  let frame: unknown
  try {
    frame = JSON.parse(text)
  } catch {
    return null
  }
  if (frame === null || typeof frame !== 'object') return null
  const { type, cols, rows } = frame as Record<string, unknown>
  if (type === 'take') return 'take'
  const isReal =
    Number.isInteger(cols) && Number.isInteger(rows) && Number(cols) >= MIN_COLS && Number(rows) >= MIN_ROWS
  return isReal ? { cols: Math.min(Number(cols), MAX_SIDE), rows: Math.min(Number(rows), MAX_SIDE) } : null
}

/** A phone that lost its network does not say so: its socket is dropped when nothing comes back for a while. */
function endWhenSilent(socket: WebSocket): void {
  let missed = 0
  const isAlive = () => {
    missed = 0
  }
  socket.on('pong', isAlive)
  socket.on('message', isAlive)
  const timer = setInterval(() => {
    missed += 1
    if (missed > MISSED_PINGS) socket.terminate()
    else socket.ping()
  }, PING_MS)
  socket.on('close', () => clearInterval(timer))
}
