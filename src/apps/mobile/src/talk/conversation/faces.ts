/*
 * Gives each reaction face the translation key of its meaning; the Record type lets no face go
 * without one.
 */
import type { ReactionFace } from '@corvane/core/talk/reactionFaces'
import type { StringKey } from '../../languages/useT'

export const FACE_MEANING: Record<ReactionFace, StringKey> = {
  happy: 'talk.face.happy',
  talk: 'talk.face.talk',
  think: 'talk.face.think',
  puzzled: 'talk.face.puzzled',
  wink: 'talk.face.wink',
  point: 'talk.face.point',
  calm: 'talk.face.calm',
  sleep: 'talk.face.sleep',
}
