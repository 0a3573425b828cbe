import {
  block,
  filled,
  isTrue,
  number,
  oneOf,
  or,
  type Read,
  readJson,
  record,
  tagged,
  text,
} from '@corvane/core/read'
import { withDeadline } from '../../service/deadline'

const words = or(text, '')
const optional = or(filled, null)
const count = or(number, 0)

export const timings = block({ heard: count, thought: count, firstSound: count, total: count })
export type Timings = Read<typeof timings>

/** One line of a spoken answer. `voice` is audio as base64 text. */
const voiceEvent = tagged('t', {
  scene: record({ text: words, language: optional }),
  heard: record({ text: words, language: optional, ms: count }),
  /** Sounds at once, while the answer is being made. */
  filler: record({ key: words, cached: isTrue, text: words, voice: optional, voiceType: optional }),
  /** A piece of the answer. Pieces may come in any order. */
  say: record({ index: count, text: words, voice: optional, voiceType: optional }),
  done: record({
    kind: or(oneOf('scene', 'thought', 'canned', 'heard', 'taught'), 'thought'),
    ms: timings,
    cachedClips: count,
    /** The key of the prepared clip that was played. */
    canned: optional,
    demo: isTrue,
  }),
  error: record({ message: words }),
})
export type VoiceEvent = Read<typeof voiceEvent>
export type SayEvent = Extract<VoiceEvent, { t: 'say' }>
export type DoneEvent = Extract<VoiceEvent, { t: 'done' }>
export type OnVoiceEvent = (event: VoiceEvent) => void

export const parseVoiceEvent = (line: string): VoiceEvent | null => readJson(line.trim(), voiceEvent)

export function splitLines(rest: string, chunk: string): { lines: string[]; rest: string } {
  // Only the new chunk is searched for line ends: a line with audio spans many chunks.
  const lines = chunk.split('\n')
  lines[0] = rest + lines[0]
  const unfinished = lines.pop() ?? ''
  return { lines: lines.filter((line) => line.trim()), rest: unfinished }
}

function deliver(lines: string[], onEvent: OnVoiceEvent): void {
  for (const line of lines) {
    const event = parseVoiceEvent(line)
    if (event) onEvent(event)
  }
}

export const readVoiceText = (whole: string, onEvent: OnVoiceEvent): void =>
  deliver(whole.split('\n'), onEvent)

/** So long may the service say nothing before an answer counts as lost. */
export const SILENCE_LIMIT_MS = 60_000

/** Hands on each event as soon as its line is complete, also those that had arrived before an abort. */
export async function readVoiceStream(
  answer: Response,
  onEvent: OnVoiceEvent,
  signal?: AbortSignal,
): Promise<void> {
  const reader = answer.body?.getReader?.()
  if (!reader) return readVoiceText(await answer.text(), onEvent)
  const cancel = () => void reader.cancel().catch(() => undefined)
  if (signal?.aborted) return cancel()
  signal?.addEventListener('abort', cancel)
  const decoder = new TextDecoder()
  let rest = ''
  try {
    while (!signal?.aborted) {
      const { done, value } = await withDeadline(() => reader.read(), SILENCE_LIMIT_MS)
      if (done) break
      const split = splitLines(rest, decoder.decode(value, { stream: true }))
      rest = split.rest
      deliver(split.lines, onEvent)
    }
  } catch (failure) {
    cancel()
    throw failure
  } finally {
    signal?.removeEventListener('abort', cancel)
  }
  deliver([rest + decoder.decode()], onEvent)
}
