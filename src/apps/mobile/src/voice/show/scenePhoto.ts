/*
 * Gets one photo from the camera or the library and checks it before it may be sent. Refusals,
 * cancelling and unfit photos come back as values of `ScenePick`; a picker that fails still
 * rejects, which the caller must handle.
 */
import { assetToImage } from '../../chat/attachments'
import { ensurePermission } from '../../permissions/permissions'
import { pickMedia } from '../../platform/media/pickers'
import { sceneImageFit } from './sceneRules'

export const PHOTO_QUALITY = 0.6

export interface ScenePhoto {
  mime: string
  /** Base64 text. */
  data: string
  uri: string
  width: number
  height: number
}

type SceneProblem = 'camera_permission' | 'image_type' | 'image_unreadable' | 'image_too_big'

export type ScenePick =
  { kind: 'photo'; photo: ScenePhoto } | { kind: 'cancelled' } | { kind: 'problem'; problem: SceneProblem }

export async function pickScenePhoto(from: 'camera' | 'library'): Promise<ScenePick> {
  // Only the camera needs this permission; the library goes straight to the picker.
  if (from === 'camera' && !(await ensurePermission('camera')))
    return { kind: 'problem', problem: 'camera_permission' }
  const [asset] = await pickMedia({ from, quality: PHOTO_QUALITY, base64: true })
  if (!asset) return { kind: 'cancelled' }
  const image = assetToImage(asset)
  // A string is the name of the problem, an object the converted image.
  if (typeof image === 'string') return { kind: 'problem', problem: image }
  // Counts base64 characters, not bytes of the file: 5,242,880 still pass.
  const problem = sceneImageFit(image.data.length)
  if (problem) return { kind: 'problem', problem }
  const { uri, width, height } = asset
  return { kind: 'photo', photo: { mime: image.mime, data: image.data, uri, width, height } }
}
