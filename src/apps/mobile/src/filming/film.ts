import { currentPath } from '../controls/frame/currentPath'
import { ensurePermission } from '../permissions/permissions'
import type { Film } from '../platform/media/videoCamera'
import { type FilmRequest, useFilming } from './filming'

/** Loaded with the first film, since it brings the camera's library with it. */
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
