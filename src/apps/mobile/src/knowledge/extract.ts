import type { Steps } from '../platform/slices'
import { type KnowledgeSection, markdownSectionsSteps } from './text/chunks'
import { decodeTextSteps } from './text/decode'
import { parseEpubSteps } from './text/epub'

export function kindOf(name: string, mimeType?: string | null): 'epub' | 'pdf' | 'md' | 'txt' | null {
  const extension = name.toLowerCase().split('.').at(-1)
  if (extension === 'epub' || mimeType === 'application/epub+zip') return 'epub'
  if (extension === 'pdf' || mimeType === 'application/pdf') return 'pdf'
  if (extension === 'md' || extension === 'markdown' || mimeType === 'text/markdown') return 'md'
  if (extension === 'txt' || extension === 'text' || mimeType?.startsWith('text/')) return 'txt'
  return null
}

const SLICE = 32_768

/** What no text holds. Not the controls from 0x80 on: older Russian texts have their quotes and dashes there. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for
const NOISE = /[\0-\x08\x0e-\x1f\ufffd]/g

/** A protected book and a text of two-byte characters decode to noise, in which nothing would ever be found. */
function* refuseNoise(sections: readonly KnowledgeSection[]): Steps<void> {
  let length = 0
  let noise = 0
  for (const { text } of sections) {
    length += text.length
    for (let at = 0; at < text.length; at += SLICE) {
      noise += text.slice(at, at + SLICE).match(NOISE)?.length ?? 0
      yield
    }
  }
  if (noise > Math.max(2, length / 50)) throw new Error('not a text')
}

/** Only a book can know its title. */
export function* extractSteps(kind: 'epub' | 'md' | 'txt', bytes: Uint8Array) {
  const extracted = yield* readSteps(kind, bytes)
  yield* refuseNoise(extracted.sections)
  return extracted
}

function* readSteps(
  kind: 'epub' | 'md' | 'txt',
  bytes: Uint8Array,
): Steps<{ title: string; sections: KnowledgeSection[] }> {
  if (kind === 'epub') return yield* parseEpubSteps(bytes)
  const text = yield* decodeTextSteps(bytes)
  return { title: '', sections: kind === 'md' ? yield* markdownSectionsSteps(text) : [{ title: '', text }] }
}
