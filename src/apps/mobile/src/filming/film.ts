import { create } from 'zustand'
import { currentPath } from '../controls/frame/currentPath'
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

/** Only who films needs the camera's library. */
export const loadFilmingScreen = () => import('./FilmingScreen')

/**
 * Opens the camera over the whole app and gives the video, or null when the person closes it without one. The
 * system's own camera app knows no limit of size, and its videos are soon too large to send.
 */
export async function film(request: FilmRequest): Promise<Film | null> {
  const path = currentPath()
  const hasSound = await ensurePermission('microphone')
  // Here a failure reaches the caller, which can tell of it; in a browser without a network it would end the app.
  await loadFilmingScreen()
  if (path !== currentPath() || useFilming.getState()) return null
  return new Promise((resolve) => {
    const end = (result: Film | null) => {
      useFilming.setState(null, true)
      resolve(result)
    }
    useFilming.setState({ ...request, hasSound, end }, true)
  })
}

/** The most that the sound takes, in bits a second. */
const SOUND_BITS = 192_000
/** Of the size: the rest is for the file's own tables, and for an encoder that overshoots. */
const USED_SHARE = 0.85

/** The bit rate of the picture at which a video of full length fits. */
export const pictureBitRate = (maxBytes: number): number =>
  Math.floor((maxBytes * 8 * USED_SHARE) / FILM_SECONDS - SOUND_BITS)
