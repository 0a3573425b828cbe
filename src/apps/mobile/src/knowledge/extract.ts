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

/** Only a book can know its title. */
export function* extractSteps(
  kind: 'epub' | 'md' | 'txt',
  bytes: Uint8Array,
): Steps<{ title: string; sections: KnowledgeSection[] }> {
  if (kind === 'epub') return yield* parseEpubSteps(bytes)
  const text = yield* decodeTextSteps(bytes)
  return { title: '', sections: kind === 'md' ? yield* markdownSectionsSteps(text) : [{ title: '', text }] }
}
