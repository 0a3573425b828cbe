import { withoutGaps } from '../json'
import {
  filled,
  flag,
  isTrue,
  mapped,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  readJson,
  record,
  text,
} from '../read'
import { cleanPreview } from './preview'

/** The smallest terminal that counts as real. */
export const TERM_MIN_COLS = 16
export const TERM_MIN_ROWS = 4

/** Asks for the wheel: the right to type. */
export const TERM_TAKE_FRAME = '{"type":"take"}'

const size = { cols: maybe(number), rows: maybe(number) }

/** A frame tells a size only when it is a real one, in whole cells. */
function withRealSize<Frame extends { cols?: number; rows?: number }>(frame: Frame): Frame {
  const { cols = 0, rows = 0 } = frame
  if (Number.isInteger(cols) && Number.isInteger(rows) && termSizeIsReal(cols, rows)) return frame
  return withoutGaps({ ...frame, cols: undefined, rows: undefined })
}

/** The terminal is open. */
const hello = mapped(
  record({
    type: oneOf('hello'),
    sid: filled,
    cmd: or(filled, 'shell'),
    resumed: isTrue,
    thread: maybe(filled),
    first: maybe(oneOf(true)),
    ...size,
  }),
  withRealSize,
)
export type TermHello = Read<typeof hello>

/** The wheel has changed hands. */
const wheel = mapped(
  record({
    type: oneOf('wheel'),
    /** This client holds the wheel. */
    holder: flag,
    /** Nobody does. */
    free: maybe(oneOf(true)),
    ...size,
  }),
  ({ free, ...frame }) => withRealSize({ ...frame, ...(free && !frame.holder && { free }) }),
)
export type TermWheel = Read<typeof wheel>

const refused = record({ type: oneOf('refused'), code: filled, message: or(text, ''), thread: maybe(filled) })
export type TermRefused = Read<typeof refused>

const closed = record({ type: oneOf('closed'), code: text, status: or(number, 0) })
export type TermClosed = Read<typeof closed>

/** The terminal has ended; the frame says what is left of it. */
const gone = record({
  type: oneOf('gone'),
  sid: filled,
  cmd: maybe(text),
  reason: or(text, ''),
  code: maybe(number),
  ended: maybe(text),
  bytes: maybe(number),
  cwd: maybe(filled),
  preview: maybe(cleanPreview),
  thread: maybe(filled),
  agent: maybe(oneOf('claude', 'codex')),
})
export type TermGone = Read<typeof gone>

export const parseTermHello = (frame: string): TermHello | null => readJson(frame, hello)

export const parseTermWheel = (frame: string): TermWheel | null => readJson(frame, wheel)

export const parseTermRefused = (frame: string): TermRefused | null => readJson(frame, refused)

/** Reads a closed frame, and only one that is written exactly as runners write it. */
export const parseTermClosed = (frame: string): TermClosed | null =>
  frame.startsWith('{"type":"closed"') ? readJson(frame, closed) : null

export const parseTermGone = (frame: string): TermGone | null => readJson(frame, gone)

export function termSizeIsReal(cols: number, rows: number): boolean {
  return Number.isFinite(cols) && Number.isFinite(rows) && cols >= TERM_MIN_COLS && rows >= TERM_MIN_ROWS
}

/** The text frame that resizes the terminal. */
export function termResizeFrame(cols: number, rows: number): string {
  return JSON.stringify({ cols, rows })
}

/** The binary frame that types a text into the terminal. */
export function encodeTermInput(typed: string): Uint8Array {
  return new TextEncoder().encode(typed)
}
