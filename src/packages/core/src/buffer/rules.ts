import { fieldsOf, isFields, parseJson } from '../json'
import { oneOf, or, text } from '../read'
import { clip } from '../text/wording'
import {
  BUFFER_SOURCES,
  type BufferBellEvent,
  type BufferItem,
  type BufferKind,
  type BufferView,
} from './contract'

/** Entries of each list. */
export const BUFFER_LIMIT = 50
/** In characters. */
export const BUFFER_TEXT_LIMIT = 8000
export const BUFFER_DEVICE_LIMIT = 60
const LINK_LIMIT = 2048

function mergeEntries(old: BufferItem[], more: BufferItem[] = []): BufferItem[] {
  const byId = new Map([...old, ...more].map((entry) => [entry.id, entry]))
  return [...byId.values()].sort((a, b) => b.at - a.at || (a.id < b.id ? 1 : -1)).slice(0, BUFFER_LIMIT)
}

/** Both views in one, newest first; of two entries with one id, that of `more` stays. */
export const mergeBuffer = (view: BufferView, more: Partial<BufferView>): BufferView => ({
  items: mergeEntries(view.items, more.items),
  events: mergeEntries(view.events, more.events),
})

const SIDES = { mobile: 'phone', agent: 'agent', web: 'computer', desktop: 'computer' }

export const bufferWho = ({ source, device }: Pick<BufferItem, 'source' | 'device'>): string =>
  device ? `${SIDES[source]} · ${device}` : SIDES[source]

export function bufferAge(at: number, now: number): string {
  const seconds = Math.round((now - at) / 1000)
  if (seconds < 45) return 'now'
  if (seconds < 3600) return `${Math.round(seconds / 60)} min`
  if (seconds < 86_400) return `${Math.round(seconds / 3600)} h`
  return `${Math.round(seconds / 86_400)} d`
}

const oneLine = (words: string) => words.replace(/\s+/g, ' ').trim()

export const bufferPreview = (words: string, max = 140): string => clip(oneLine(words), max)

/** Whether the text is one web address and nothing else. */
export function isLink(words: string): boolean {
  const address = words.trim()
  if (address.length > LINK_LIMIT || /\s/.test(address) || !URL.canParse(address)) return false
  const { protocol, hostname } = new URL(address)
  return (protocol === 'https:' || protocol === 'http:') && hostname !== ''
}

const sourceOf = or(oneOf(...BUFFER_SOURCES), 'web')

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is taken out
const CONTROLS = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\u007f]/g

/** What the service keeps of a write of any shape; null when it holds no text. */
export function cleanBufferInput(input: unknown): Omit<BufferItem, 'id' | 'at'> | null {
  if (!isFields(input)) return null
  const words = (text(input.text) ?? '').replace(CONTROLS, '').slice(0, BUFFER_TEXT_LIMIT)
  if (!words.trim()) return null
  const kind = input.kind === 'event' ? 'event' : isLink(words) ? 'link' : 'text'
  return {
    kind,
    text: kind === 'link' ? words.trim() : words,
    source: sourceOf(input.source),
    device: oneLine(text(input.device) ?? '').slice(0, BUFFER_DEVICE_LIMIT) || null,
  }
}

/** Reads the news that the buffer has changed from a frame of the person's event stream; null for any other frame. */
export function parseBufferEvent(frame: unknown): BufferBellEvent | null {
  const { type, event } = fieldsOf(typeof frame === 'string' ? parseJson(frame) : frame)
  const { kind, id, source } = fieldsOf(event)
  if (type !== 'user-event' || kind !== 'buffer') return null
  return { kind, id: text(id) ?? '', source: sourceOf(source) }
}

export const laneOf = (kind: BufferKind): 'event' | 'item' => (kind === 'event' ? 'event' : 'item')
