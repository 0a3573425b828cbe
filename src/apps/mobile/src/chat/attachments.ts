import type { ChatMessage } from '../data/port/dataPort'
import type { ChatTurn } from './chatTurns'

/** The most base64 characters of one picture. */
export const MAX_IMAGE_B64 = 5 * 1024 * 1024
export const MAX_IMAGES = 4

const TYPES = new Map([
  ['png', 'image/png'],
  ['jpg', 'image/jpeg'],
  ['jpeg', 'image/jpeg'],
  ['webp', 'image/webp'],
  ['gif', 'image/gif'],
])

export interface ChatImage {
  mime: string
  /** Base64, without a "data:" prefix. */
  data: string
  /** For the thumbnail; never sent. */
  uri: string
}

export type ImageProblem = 'image_type' | 'image_unreadable' | 'image_too_big'

/** What the picture picker gives. */
export interface ImageAsset {
  uri: string
  base64?: string | null
  fileName?: string | null
  mimeType?: string | null
}

export function assetToImage({ uri, base64, fileName, mimeType }: ImageAsset): ChatImage | ImageProblem {
  const head = /^data:([^;,]+);base64,/.exec(uri)
  const data = base64 || (head ? uri.slice(head[0].length) : '')
  const name = (fileName || uri).split('?', 1)[0] ?? ''
  const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase()
  const mime = (mimeType || head?.[1] || TYPES.get(extension) || '')
    .toLowerCase()
    .replace('image/jpg', 'image/jpeg')
  if (![...TYPES.values()].includes(mime)) return 'image_type'
  if (!data) return 'image_unreadable'
  return data.length > MAX_IMAGE_B64 ? 'image_too_big' : { mime, data, uri }
}

/** Only the cloud assistant sees pictures. */
export function imageRoute(target: string): 'refuse_phone' | 'refuse_node' | 'cloud' {
  if (target === 'phone') return 'refuse_phone'
  return target === 'node' ? 'refuse_node' : 'cloud'
}

const REFUSALS = {
  refuse_phone: 'images_not_on_phone',
  refuse_node: 'images_not_on_machine',
  cloud: null,
} as const

export const imageRefusal = (target: string, count: number) =>
  count > 0 ? REFUSALS[imageRoute(target)] : null

export function userContent(text: string, images: readonly ChatImage[]): ChatMessage['content'] {
  if (images.length === 0) return text
  const pictures = images.map(({ mime, data }) => ({ type: 'image' as const, mime, data }))
  return text ? [{ type: 'text', text }, ...pictures] : pictures
}

type RetryPlan = { kind: 'reattach'; text: string; images: number } | { kind: 'send'; text: string }

/** How to try a turn of the person again: its pictures were not kept, so they must be attached anew. */
export function retryPlan(turn: ChatTurn | null | undefined): RetryPlan | null {
  if (turn?.who !== 'you') return null
  if (turn.images) return { kind: 'reattach', text: turn.h, images: turn.images }
  return turn.h.trim() ? { kind: 'send', text: turn.h } : null
}

export function appendDictation(draft: string, dictated: string): string {
  const said = dictated.trim()
  if (!said) return draft
  return draft.trim() ? `${draft.trimEnd()} ${said}` : said
}

type Note = string | null | undefined

/**
 * The note under the composer once the dictation's error has changed from `lastError` to `error`. When an error is
 * over, the note goes only if it showed that error.
 */
export function dictationNote(note: Note, lastError: Note, error: Note): string | null {
  if (error) return error
  return lastError && note === lastError ? null : (note ?? null)
}
