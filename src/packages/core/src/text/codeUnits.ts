/** Orders texts by their UTF-16 code units: the same on every device, whatever its language. */
export const byCodeUnits = (a: string, b: string): number => (a < b ? -1 : a > b ? 1 : 0)

/** Orders records by their texts in the same way; a later text decides where the earlier ones are equal. */
export const byTexts =
  <T>(textsOf: (entry: T) => string[]) =>
  (one: T, other: T): number => {
    const others = textsOf(other)
    return textsOf(one).reduce((order, own, index) => order || byCodeUnits(own, others[index] ?? ''), 0)
  }
