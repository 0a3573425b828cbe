import { create } from 'zustand'
import type { Film } from '../platform/media/videoCamera'

export interface FilmRequest {
  lens: 'front' | 'back'
  /** It will be shown as a circle. */
  round?: boolean
  /** The largest file that its receiver takes. */
  maxBytes: number
}

export interface Filming extends FilmRequest {
  hasSound: boolean
  end(film: Film | null): void
}

export const FILM_SECONDS = 60

/** What the open camera records for; null while it is closed. */
export const useFilming = create<Filming | null>(() => null)

/** The most that the sound takes, in bits a second. */
const SOUND_BITS = 192_000
/** Of the size: the rest is for the file's own tables, and for an encoder that overshoots. */
const USED_SHARE = 0.85

/** The bit rate of the picture at which a video of full length fits. */
export const pictureBitRate = (maxBytes: number): number =>
  Math.floor((maxBytes * 8 * USED_SHARE) / FILM_SECONDS - SOUND_BITS)
