interface Strip {
  scrollTo(to: { x: number; animated: boolean }): void
}

/** The lines of a file are drawn in many strips. This keeps them at one offset, so that they scroll as one block. */
export function createSideways() {
  const offsets = new Map<string, number>()
  const fileOf = new Map<Strip, string>()
  // Only the strip under the finger leads: the others report their moves too, and late.
  let leader: Strip | null = null

  const align = (strip: Strip | null) => {
    const file = strip && fileOf.get(strip)
    if (file && offsets.size > 0 && strip !== leader)
      strip.scrollTo({ x: offsets.get(file) ?? 0, animated: false })
  }

  return {
    align,
    join(strip: Strip, file: string): () => void {
      fileOf.set(strip, file)
      align(strip)
      return () => {
        fileOf.delete(strip)
        if (leader === strip) leader = null
      }
    },
    lead(strip: Strip | null): void {
      leader = strip
    },
    moved(strip: Strip | null, x: number): void {
      const file = strip && strip === leader && fileOf.get(strip)
      if (!file) return
      offsets.set(file, x)
      for (const [other, its] of fileOf) if (its === file) align(other)
    },
  }
}

export type Sideways = ReturnType<typeof createSideways>
