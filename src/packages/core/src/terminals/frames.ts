import { fieldsOf, numberOf, parseJson, textOf, withoutGaps } from '../json'
import { cleanPreview } from './preview'

/** The smallest terminal that counts as real. */
export const TERM_MIN_COLS = 16
export const TERM_MIN_ROWS = 4

/** Asks for the wheel: the right to type. */
export const TERM_TAKE_FRAME = '{"type":"take"}'

interface TermSize {
  cols?: number
  rows?: number
}

/** The terminal is open. */
export interface TermHello extends TermSize {
  type: 'hello'
  sid: string
  cmd: string
  resumed: boolean
  thread?: string
  first?: true
}

/** The wheel has changed hands. */
export interface TermWheel extends TermSize {
  type: 'wheel'
  /** This client holds the wheel. */
  holder: boolean
  free?: true
}

export interface TermRefused {
  type: 'refused'
  code: string
  message: string
  thread?: string
}

export interface TermClosed {
  type: 'closed'
  code: string
  status: number
}

/** The terminal has ended; the frame says what is left of it. */
export interface TermGone {
  type: 'gone'
  sid: string
  cmd?: string
  reason: string
  code?: number
  ended?: string
  bytes?: number
  cwd?: string
  preview?: string
  thread?: string
  agent?: 'claude' | 'codex'
}

/** The fields of a text frame of this type, or null when it is another or none. */
function readFrame(text: string, type: string) {
  const frame = fieldsOf(parseJson(text))
  return frame.type === type ? frame : null
}

function sizeOf(cols: unknown, rows: unknown): TermSize {
  const isSize =
    Number.isInteger(cols) && Number.isInteger(rows) && termSizeIsReal(Number(cols), Number(rows))
  return isSize ? { cols: Number(cols), rows: Number(rows) } : {}
}

export function parseTermHello(text: string): TermHello | null {
  const frame = readFrame(text, 'hello')
  const sid = textOf(frame?.sid)
  if (!frame || !sid) return null
  return withoutGaps({
    type: 'hello',
    sid,
    cmd: textOf(frame.cmd) ?? 'shell',
    resumed: frame.resumed === true,
    thread: textOf(frame.thread),
    first: frame.first === true ? frame.first : undefined,
    ...sizeOf(frame.cols, frame.rows),
  })
}

export function parseTermWheel(text: string): TermWheel | null {
  const frame = readFrame(text, 'wheel')
  if (typeof frame?.holder !== 'boolean') return null
  return withoutGaps({
    type: 'wheel',
    holder: frame.holder,
    free: frame.free === true && !frame.holder ? true : undefined,
    ...sizeOf(frame.cols, frame.rows),
  })
}

export function parseTermRefused(text: string): TermRefused | null {
  const frame = readFrame(text, 'refused')
  const code = textOf(frame?.code)
  if (!frame || !code) return null
  return withoutGaps({
    type: 'refused',
    code,
    message: textOf(frame.message) ?? '',
    thread: textOf(frame.thread),
  })
}

/** Reads a closed frame, and only one that is written exactly as runners write it. */
export function parseTermClosed(text: string): TermClosed | null {
  const frame = text.startsWith('{"type":"closed"') ? readFrame(text, 'closed') : null
  if (typeof frame?.code !== 'string') return null
  return { type: 'closed', code: frame.code, status: numberOf(frame.status) ?? 0 }
}

export function parseTermGone(text: string): TermGone | null {
  const frame = readFrame(text, 'gone')
  const sid = textOf(frame?.sid)
  if (!frame || !sid) return null
  return withoutGaps({
    type: 'gone',
    sid,
    cmd: frame.cmd as string | undefined,
    reason: textOf(frame.reason) ?? '',
    code: numberOf(frame.code),
    ended: typeof frame.ended === 'string' ? frame.ended : undefined,
    bytes: numberOf(frame.bytes),
    cwd: textOf(frame.cwd),
    preview: cleanPreview(frame.preview),
    thread: textOf(frame.thread),
    agent: frame.agent === 'claude' || frame.agent === 'codex' ? frame.agent : undefined,
  })
}

export function termSizeIsReal(cols: number, rows: number): boolean {
  return Number.isFinite(cols) && Number.isFinite(rows) && cols >= TERM_MIN_COLS && rows >= TERM_MIN_ROWS
}

/** The text frame that resizes the terminal. */
export function termResizeFrame(cols: number, rows: number): string {
  return JSON.stringify({ cols, rows })
}

/** The binary frame that types a text into the terminal. */
export function encodeTermInput(text: string): Uint8Array {
  return new TextEncoder().encode(text)
}
