/** The longest wait: a page in the background draws no frame, but has to load too. */
const FRAME_LIMIT_MS = 1000

let release: () => void
const drawn = new Promise<void>((resolve) => {
  release = resolve
})

let reportMounted: () => void
let mounted: Promise<void>

/** Android may close the app's window and open another one while the app goes on running. */
function awaitScreen(): void {
  mounted = new Promise((resolve) => {
    reportMounted = resolve
  })
}
awaitScreen()

/** Call it when the first screen is mounted, and the result when it is gone. */
export function firstScreenMounted(): () => void {
  reportMounted()
  requestAnimationFrame(() => setTimeout(release, 0))
  return awaitScreen
}

/** Resolves when the app has drawn its first frame. */
export function afterFirstFrame(): Promise<void> {
  const limit = setTimeout(release, FRAME_LIMIT_MS)
  return drawn.then(() => clearTimeout(limit))
}

/**
 * Resolves when the first screen is drawn and another one can be opened. It has no limit: until the fonts are there,
 * there is no stack.
 */
export const afterFirstScreen = (): Promise<void> => mounted.then(afterNextFrame)

/** Resolves when what is about to be drawn has been. */
export const afterNextFrame = (): Promise<void> =>
  new Promise((resolve) => {
    const limit = setTimeout(resolve, FRAME_LIMIT_MS)
    requestAnimationFrame(() => {
      clearTimeout(limit)
      setTimeout(resolve, 0)
    })
  })
