/* biome-ignore-all lint/suspicious/noControlCharactersInRegex: terminal output is made of them */
import { appendScrollback, decodeUtf8, SCROLLBACK_CHARS, stripAnsi } from './text'

/** Output that nobody takes is read when so much of it waits. */
const WAITING_BYTES_MAX = 1024 * 1024
const WAITING_FRAMES_MAX = 1000

/** The end of a flood that is read first: as a rule it fills the scrollback. */
const END_BYTES = 128 * 1024

/** An unfinished sequence is held back up to this length. */
const HELD_BYTES_MAX = 300
// An escape sequence, or a character of several bytes, that may go on in the next frame. One unit stands for a byte.
const UNFINISHED =
  /\x1b(?:\[[\d;?]*|[()]|\][^\x07\x1b]*\x1b?)?$|[\xc2-\xdf]$|[\xe0-\xef][\x80-\xbf]?$|[\xf0-\xf4][\x80-\xbf]{0,2}$/

const BELL = 0x07
const LINE_FEED = 0x0a
const ESCAPE = 0x1b
const BRACKET = 0x5d

/** Resets the terminal; a machine sends it before it repeats the output for someone who comes back. */
const RESET = '\x1bc'

interface ReadOutput {
  text: string
  /** Nothing of what was shown before is left. */
  isReset: boolean
}

/** Turns the frames of a terminal into plain text, wherever they were cut. */
export class OutputReader {
  private waiting: Uint8Array[] = []
  private waitingBytes = 0
  private read: ReadOutput = { text: '', isReset: false }

  write(frame: Uint8Array): void {
    this.waiting.push(frame)
    this.waitingBytes += frame.length
    if (this.waitingBytes > WAITING_BYTES_MAX || this.waiting.length > WAITING_FRAMES_MAX) this.readWaiting()
  }

  /** What came since the last call; of a flood, only the end that is kept. */
  take(): ReadOutput {
    this.readWaiting()
    const taken = this.read
    this.read = { text: '', isReset: false }
    return taken
  }

  private readWaiting(): void {
    const bytes = join(this.waiting, this.waitingBytes)
    const end = bytes.length - unfinishedLength(bytes)
    // A copy: the rest of the frame can go.
    this.waiting = end < bytes.length ? [bytes.slice(end)] : []
    this.waitingBytes = bytes.length - end
    const { text, isReset } = readEnd(bytes.subarray(0, end))
    this.read = isReset
      ? { text, isReset }
      : { text: appendScrollback(this.read.text, text), isReset: this.read.isReset }
  }
}

function join(frames: readonly Uint8Array[], length: number): Uint8Array {
  if (frames.length === 1) return frames[0]!
  const bytes = new Uint8Array(length)
  let at = 0
  for (const frame of frames) {
    bytes.set(frame, at)
    at += frame.length
  }
  return bytes
}

function unfinishedLength(bytes: Uint8Array): number {
  const end = String.fromCharCode(...bytes.subarray(-HELD_BYTES_MAX))
  const at = end.search(UNFINISHED)
  return at < 0 ? 0 : end.length - at
}

/** The text of the bytes, or at least as much of its end as is kept. */
function readEnd(bytes: Uint8Array): ReadOutput {
  for (let length = END_BYTES; ; length *= 4) {
    const from = bytes.length > length ? cleanStart(bytes, bytes.length - length) : 0
    const raw = decodeUtf8(bytes.subarray(from))
    const reset = raw.lastIndexOf(RESET)
    const text = stripAnsi(reset < 0 ? raw : raw.slice(reset))
    if (from === 0 || reset >= 0 || text.length >= SCROLLBACK_CHARS) return { text, isReset: reset >= 0 }
  }
}

/** A position at or before `at` that no character and no sequence reaches across. */
function cleanStart(bytes: Uint8Array, at: number): number {
  const line = bytes.lastIndexOf(LINE_FEED, at) + 1
  // Of all sequences only operating system commands, such as the window's title, can hold a line feed.
  const sequence = bytes.lastIndexOf(ESCAPE, line)
  const isInside =
    sequence >= 0 && bytes[sequence + 1] === BRACKET && !bytes.subarray(sequence, line).includes(BELL)
  return isInside ? sequence : line
}
