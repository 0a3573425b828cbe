/** The largest photo that the service takes, in characters of base64 text. */
export const MAX_SCENE_B64 = 5_242_880
export const SCENE_MAX_EDGE = 1280

/** Null when a photo with this much base64 text may be sent. */
export function sceneImageFit(length: number): 'image_unreadable' | 'image_too_big' | null {
  if (length <= 0) return 'image_unreadable'
  return length > MAX_SCENE_B64 ? 'image_too_big' : null
}

/** The size at which a photo's longer side is `edge`; null when it is no larger than that. */
export function downscaleTarget(
  width: number,
  height: number,
  edge = SCENE_MAX_EDGE,
): { width: number; height: number } | null {
  const longer = Math.max(width, height)
  if (!(width > 0 && height > 0) || longer <= edge) return null
  const scaled = (side: number) => Math.max(Math.round((side * edge) / longer), 1)
  return { width: scaled(width), height: scaled(height) }
}

/** The language of a phrase, by its letters. */
export function pickLanguage(phrase: string, interfaceLanguage: string): string {
  if (/[\u0400-\u04ff]/.test(phrase)) return 'ru'
  return interfaceLanguage === 'ru' && /[a-z]/i.test(phrase) ? 'en' : interfaceLanguage
}
