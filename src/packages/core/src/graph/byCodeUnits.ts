/** Orders records by their texts, one after the other, and the same in every locale. */
export const byCodeUnits =
  <T>(textsOf: (entry: T) => string[]) =>
  (one: T, other: T): number => {
    const others = textsOf(other)
    for (const [index, own] of textsOf(one).entries()) {
      const theirs = others[index] ?? ''
      if (own !== theirs) return own < theirs ? -1 : 1
    }
    return 0
  }
