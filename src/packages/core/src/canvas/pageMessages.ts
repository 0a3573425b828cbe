import { parseJson } from '../json'
import { either, flag, number, oneOf, type Read, record, text, where } from '../read'

// What passes between an app and the shared canvas page that it shows.

const MESSAGE_MAX_CHARS = 4096
const ERROR_MAX_CHARS = 2000

export const CANVAS_VOICE_PHASES = [
  'off',
  'connecting',
  'listening',
  'processing',
  'speaking',
  'interrupted',
  'error',
] as const

const voiceState = record({
  type: oneOf('crv:mobile-canvas-voice'),
  active: flag,
  phase: oneOf(...CANVAS_VOICE_PHASES),
  level: where(number, (level) => level >= 0 && level <= 1),
  error: either(
    oneOf(null),
    where(text, (error) => error.length <= ERROR_MAX_CHARS),
  ),
})
export type CanvasVoiceState = Read<typeof voiceState>

export const parseCanvasVoiceState = (value: unknown): CanvasVoiceState | null => voiceState(value) ?? null

export const isAtOrigin = (address: string, origin: string): boolean =>
  URL.canParse(address) && new URL(address).origin === origin

/** The state in a web view's message, which the page at `address` sent. */
export function nativeCanvasVoiceMessage(
  message: string,
  address: string,
  origin: string,
): CanvasVoiceState | null {
  if (!isAtOrigin(address, origin) || message.length > MESSAGE_MAX_CHARS) return null
  return parseCanvasVoiceState(parseJson(message))
}

/** The state in a window message, for a page that has the canvas in a frame whose window is `source`. */
export function canvasVoiceMessage(
  event: { source: unknown; origin: string; data: unknown },
  source: unknown,
  origin: string,
): CanvasVoiceState | null {
  return source && event.source === source && event.origin === origin
    ? parseCanvasVoiceState(event.data)
    : null
}

/** The page defines the actions. */
export const mobileCanvasCommand = (action: unknown) => ({ type: 'crv:mobile-canvas-command', action })

/** A script that hands the page a command, as a message from its own window would. */
export function mobileCanvasCommandScript(action: unknown): string {
  const data = JSON.stringify(mobileCanvasCommand(action))
  return `window.dispatchEvent(new MessageEvent('message', { data: ${data}, source: window, origin: window.location.origin })); true;`
}
