export interface ScrollPlace {
  offset: number
  /** The height of the content, and of the window onto it. */
  content: number
  window: number
}

/** This near to its end, a person is still at the end of a thread. */
const NEAR_END = 80

/**
 * Whether a thread follows its end after a scroll. Only a move upwards leaves the end: content that has grown
 * faster than the thread could follow does not, nor does the jump that comes with content that has shrunk.
 */
export function followsEnd(followed: boolean, before: ScrollPlace, now: ScrollPlace): boolean {
  const left = now.content - now.window - now.offset
  const moved = now.offset - before.offset
  if (left <= 1) return true
  if (moved >= 0) return followed || (moved > 0 && left <= NEAR_END)
  const shrunk = before.content - before.window - (now.content - now.window)
  return followed && -moved <= shrunk + 1
}
