import { parseJson } from '@corvane/core/json'
import { block, number, or, record, rows, text, where } from '@corvane/core/read'

/** A face of the person's own making: its glyphs with open and with shut eyes. */
export interface FaceLook {
  readonly open: string
  readonly shut: string
}

export interface SavedFace extends FaceLook {
  readonly id: string
  readonly createdAt: number
}

export interface FacesRecord {
  /** Newest first. */
  faces: SavedFace[]
  wornId: string | null
}

const MIN_WIDTH = 3
export const MAX_WIDTH = 5
export const FACES_LIMIT = 48
export const EMPTY_FACES: FacesRecord = { faces: [], wornId: null }

/** In code points. */
export const widthOf = (glyphs: string): number => [...glyphs].length

/** Whether a look fits on the mascot. */
export function validLook({ open, shut }: FaceLook): boolean {
  const width = widthOf(open)
  return width >= MIN_WIDTH && width <= MAX_WIDTH && !/\s/.test(open) && widthOf(shut) === width
}

const storedFaces = block({
  faces: rows(where(record({ id: text, open: text, shut: text, createdAt: or(number, 0) }), validLook)),
  wornId: or(text, null),
})

export function parseFaces(stored: string | null): FacesRecord {
  const { faces, wornId } = storedFaces(parseJson(stored ?? ''))
  return wearFace({ faces: faces.slice(0, FACES_LIMIT), wornId }, wornId)
}

/** The very same record for a look that does not fit or is saved already. */
export function addFace(saved: FacesRecord, { open, shut }: FaceLook, createdAt: number): FacesRecord {
  if (!validLook({ open, shut }) || saved.faces.some((face) => face.open === open)) return saved
  const face = { id: `f${createdAt.toString(36)}`, open, shut, createdAt }
  return { faces: [face, ...saved.faces].slice(0, FACES_LIMIT), wornId: saved.wornId }
}

export const removeFace = ({ faces, wornId }: FacesRecord, id: string): FacesRecord => ({
  faces: faces.filter((face) => face.id !== id),
  wornId: wornId === id ? null : wornId,
})

export const wearFace = ({ faces }: FacesRecord, id: string | null): FacesRecord => ({
  faces,
  wornId: faces.some((face) => face.id === id) ? id : null,
})

export function wornLook({ faces, wornId }: FacesRecord): FaceLook | null {
  const worn = faces.find(({ id }) => id === wornId)
  return worn ? { open: worn.open, shut: worn.shut } : null
}
