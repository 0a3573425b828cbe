interface Point {
  pageX: number
  pageY: number
}

/** A finger that moved further was scrolling. */
const TAP_SLOP = 12
/** A navigation that starts later than this after a tap was not set off by it. */
const TAP_FRESH_MS = 1000

/**
 * Android's web view does not say how a navigation began, so the touches on it are watched. One tap accounts for
 * one navigation: the redirect that follows is the page's own.
 */
export function tapWitness(now: () => number = () => Date.now()) {
  let start: Point | null = null
  let tappedAt: number | null = null
  return {
    down({ pageX, pageY }: Point): void {
      start = { pageX, pageY }
    },
    up({ pageX, pageY }: Point): void {
      const isTap = start !== null && Math.hypot(pageX - start.pageX, pageY - start.pageY) <= TAP_SLOP
      tappedAt = isTap ? now() : null
    },
    takeTap(): boolean {
      const isFresh = tappedAt !== null && now() - tappedAt <= TAP_FRESH_MS
      tappedAt = null
      return isFresh
    },
  }
}
