import { fieldsOf, withoutGaps } from '../json'
import { filled, number, text, trimmed } from '../read'

export const DOCX_MEDIA = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document'
export const ARTIFACT_MEDIA = ['text/markdown', 'text/html', 'application/pdf', DOCX_MEDIA] as const
export type ArtifactMedia = (typeof ARTIFACT_MEDIA)[number]

/** The largest document, in UTF-8 bytes, that a model may write. `validateArtifact` itself sets no limit. */
export const ARTIFACT_INLINE_LIMIT = 65536

/** A document shown beside a conversation. It has at least one of `text`, `base64` and `src`. */
export interface Artifact {
  id: string
  title: string
  media: ArtifactMedia
  text?: string
  base64?: string
  src?: string
  /** In bytes. Like `hash`, it is its maker's word and is not checked. */
  size?: number
  hash?: string
}

const FORMS: Record<ArtifactMedia, { extensions: string[]; alias?: string; binary?: true }> = {
  'text/markdown': { extensions: ['md', 'markdown'], alias: 'text/x-markdown' },
  'text/html': { extensions: ['html', 'htm'], alias: 'application/xhtml+xml' },
  'application/pdf': { extensions: ['pdf'], alias: 'application/x-pdf', binary: true },
  [DOCX_MEDIA]: { extensions: ['docx'], binary: true },
}

export const isArtifactMedia = (value: unknown): value is ArtifactMedia =>
  ARTIFACT_MEDIA.some((media) => media === value)

export const artifactMediaIsBinary = (media: ArtifactMedia): boolean => FORMS[media].binary === true

export const artifactIsInline = (artifact: Artifact): boolean =>
  artifact.text !== undefined || artifact.base64 !== undefined

/** The canonical type of a media text in any case, with or without parameters. */
export function normalizeArtifactMedia(media: string): ArtifactMedia | null {
  const bare = media.replace(/;.*/s, '').trim().toLowerCase()
  return ARTIFACT_MEDIA.find((known) => known === bare || FORMS[known].alias === bare) ?? null
}

const withoutQuery = (path: string) => path.replace(/[?#].*/s, '')
const lastSegment = (path: string) => withoutQuery(path).split('/').pop() ?? ''

export function artifactMediaForPath(path: string): ArtifactMedia | null {
  const name = lastSegment(path)
  const dot = name.lastIndexOf('.')
  if (dot < 1) return null
  const extension = name.slice(dot + 1).toLowerCase()
  return ARTIFACT_MEDIA.find((media) => FORMS[media].extensions.includes(extension)) ?? null
}

export const artifactTitleForPath = (path: string): string => lastSegment(path) || withoutQuery(path)

/** A new record of the known fields, or the message of the first problem. */
export function validateArtifact(value: unknown): Artifact | string {
  if (typeof value !== 'object' || value === null) return 'artifact: expected an object'
  const given = fieldsOf(value)
  const id = trimmed(given.id)
  if (!id) return 'artifact: id is required (a non-empty string)'
  const title = trimmed(given.title)
  if (!title) return 'artifact: title is required (a non-empty string)'
  const givenMedia = filled(given.media)
  const media = normalizeArtifactMedia(givenMedia ?? '')
  if (!media) {
    return `artifact: media '${givenMedia ?? '(empty)'}' is not supported — currently ${ARTIFACT_MEDIA.join(', ')}`
  }

  const body = { text: text(given.text), base64: text(given.base64), src: trimmed(given.src) }
  if (!body.src) {
    const hasText = body.text !== undefined
    const hasBytes = body.base64 !== undefined
    if (!hasText && !hasBytes) return 'artifact: a body is required — text, base64 or src'
    if (artifactMediaIsBinary(media) && !hasBytes) {
      return `artifact: ${FORMS[media].extensions[0]} cannot come as text — only base64 or src`
    }
    if (!artifactMediaIsBinary(media) && !hasText) return `artifact: ${media} is inlined as text, not base64`
  }
  return withoutGaps({ id, title, media, ...body, size: number(given.size), hash: trimmed(given.hash) })
}
