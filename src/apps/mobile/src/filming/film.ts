import { create } from 'zustand'
import { ensurePermission } from '../permissions/permissions'
import type { Film } from '../platform/media/videoCamera'

interface FilmRequest {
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

/**
 * Opens the camera over the whole app and gives the video, or null when the person closes it without one. The
 * system's own camera app knows no limit of size, and its videos are soon too large to send.
 */
export async function film(request: FilmRequest): Promise<Film | null> {
  const hasSound = await ensurePermission('microphone')
  useFilming.getState()?.end(null)
  return new Promise((resolve) => {
    const filming: Filming = {
      ...request,
      hasSound,
      end(result) {
        if (useFilming.getState() === filming) useFilming.setState(null, true)
        resolve(result)
      },
    }
    useFilming.setState(filming, true)
  })
}

/** The most that the sound takes, in bits a second. */
const SOUND_BITS = 192_000
/** Of the size: the rest is for the file's own tables, and for an encoder that overshoots. */
const USED_SHARE = 0.85

/** The bit rate of the picture at which a video of full length fits. */
export const pictureBitRate = (maxBytes: number): number =>
  Math.floor((maxBytes * 8 * USED_SHARE) / FILM_SECONDS - SOUND_BITS)
