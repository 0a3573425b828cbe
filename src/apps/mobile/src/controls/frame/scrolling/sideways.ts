import { createContext } from 'react'

interface Strip {
  scrollTo(to: { x: number; animated: boolean }): void
}

/**
 * The lines of a file, or of a table, are drawn in many strips. This keeps them at one offset, so that they scroll as
 * one block.
 */
export function createSideways() {
  const offsets = new Map<unknown, number>()
  const groupOf = new Map<Strip, unknown>()
  // Only the strip under the finger leads: the others report their moves too, and late.
  let leader: Strip | null = null

  const align = (strip: Strip | null) => {
    const group = strip && groupOf.get(strip)
    if (group && offsets.size > 0 && strip !== leader)
      strip.scrollTo({ x: offsets.get(group) ?? 0, animated: false })
  }

  return {
    align,
    join(strip: Strip, group: unknown): () => void {
      groupOf.set(strip, group)
      align(strip)
      return () => {
        groupOf.delete(strip)
        if (leader === strip) leader = null
      }
    },
    lead(strip: Strip | null): void {
      leader = strip
    },
    moved(strip: Strip | null, x: number): void {
      const group = strip && strip === leader && groupOf.get(strip)
      if (!group) return
      offsets.set(group, x)
      for (const [other, its] of groupOf) if (its === group) align(other)
    },
  }
}

/** Those of the list that is being drawn. */
export const SidewaysMoves = createContext(createSideways())
