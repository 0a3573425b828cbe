// The first screen needs little of the app. These parts come once it has been drawn.

let begin: () => void
const drawn = new Promise<void>((resolve) => {
  begin = resolve
})

/**
 * A page in the background draws no frame; the app goes on loading there all the same. A slow device must have
 * drawn its first frame by then.
 */
const FRAME_LIMIT_MS = 1000

/** Call it when the first screen stands: its frame is drawn before anything else is loaded. */
export function firstScreenStands(): void {
  requestAnimationFrame(() => setTimeout(begin, 0))
  setTimeout(begin, FRAME_LIMIT_MS)
}

export const loadHome = () => drawn.then(() => import('./HomeTabs'))
export const loadMounted = () => drawn.then(() => import('./mounted'))
