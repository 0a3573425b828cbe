/*
 * Lets the person choose, photograph or film an original and returns it as a note attachment, or
 * null when nothing was chosen. The composer asks needsCamera first, so that the permission is
 * settled before pickOriginal opens a camera.
 */
import { film } from '../../filming/film'
import { pickDocument, pickMedia } from '../../platform/media/pickers'
import { DOCUMENT_TYPES, NOTE_LIMIT, type NoteAttachment } from '../noteFiles'

/** The ways to an original, but for the voice. */
export type Way = 'document' | 'page' | 'photo' | 'circle' | 'video'

export const needsCamera = (way: Way): boolean => way !== 'document' && way !== 'photo'

/** A temporary file; null when the person cancels. */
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
  // A film of type video/mp4 is named video-, the time in milliseconds, then .mp4. Only the round
  // one carries circle, which uploadNote turns into the presentation field.
  if (way === 'circle' || way === 'video') {
    const round = way === 'circle'
    const video = await film({ lens: round ? 'front' : 'back', round, maxBytes: NOTE_LIMIT })
    if (!video) return null
    return {
      ...video,
      name: `video-${Date.now()}.${video.mime.slice('video/'.length)}`,
      ...(round && { circle: true }),
    }
  }
  // Only the first asset is used; an empty list leaves it undefined and ends in null.
  const [asset] = await pickMedia(way === 'page' ? { from: 'camera', lens: 'back' } : { from: 'library' })
  if (!asset) return null
  return {
    uri: asset.uri,
    name: asset.fileName ?? `photo-${Date.now()}.jpg`,
    mime: asset.mimeType ?? 'image/jpeg',
  }
}
