/** Until when this phone was in each terminal. */
const hereUntil = new Map<string, number>()

/** Follows one connection of this phone to a terminal, whose id may become known late. */
export function createPresence() {
  let sid = ''
  return {
    enter(id: string): void {
      sid = id
      if (sid) hereUntil.set(sid, Number.POSITIVE_INFINITY)
    },
    leave(): void {
      if (sid) hereUntil.set(sid, Date.now())
    },
  }
}

/** Whether somebody who was in the terminal when its list was read may have been this phone itself. */
export const wasHere = (sid: string, readAt = 0): boolean => (hereUntil.get(sid) ?? 0) > readAt
