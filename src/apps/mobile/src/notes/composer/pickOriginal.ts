import { type MediaRequest, pickDocument, pickMedia } from '../../platform/media/pickers'
import { DOCUMENT_TYPES, type NoteAttachment } from '../noteFiles'

const CLIP: MediaRequest = { from: 'camera', kinds: ['videos'], quality: 0.5, maxSeconds: 60 }

const REQUESTS = {
  page: { from: 'camera', lens: 'back' },
  photo: { from: 'library' },
  circle: { ...CLIP, lens: 'front' },
  video: { ...CLIP, lens: 'back' },
} satisfies Record<string, MediaRequest>

/** The ways to an original that go through a picker of the system. */
export type Way = 'document' | keyof typeof REQUESTS

export const needsCamera = (way: Way): boolean => way !== 'document' && REQUESTS[way].from === 'camera'

/** The picker's temporary file; null when the person cancels. */
export async function pickOriginal(way: Way): Promise<NoteAttachment | null> {
  if (way === 'document') {
    const file = await pickDocument([...DOCUMENT_TYPES, 'image/*', 'audio/*', 'video/*'])
    return (
      file && {
        uri: file.uri,
        name: file.name,
        mime: file.mimeType ?? 'application/octet-stream',
        blob: file.blob,
      }
    )
  }
  const [asset] = await pickMedia(REQUESTS[way])
  if (!asset) return null
  const isVideo = way === 'circle' || way === 'video'
  return {
    uri: asset.uri,
    name: asset.fileName ?? (isVideo ? `video-${Date.now()}.mp4` : `photo-${Date.now()}.jpg`),
    mime: asset.mimeType ?? (isVideo ? 'video/mp4' : 'image/jpeg'),
    ...(way === 'circle' && { circle: true }),
  }
}
