/** At most `limit` characters; the last one is "…" where some were cut. */
export const clip = (text: string, limit: number): string =>
  text.length > limit ? `${text.slice(0, limit - 1)}…` : text

export const firstLine = (text: string): string => text.split('\n', 1)[0]!.trim()

/** A number with its English noun: "1 agent", "3 agents". */
export const plural = (count: number, noun: string): string => `${count} ${noun}${count === 1 ? '' : 's'}`
