/** Where a part stands in a text with lines of its own; -1 when it does not. */
const placeOf = (text: string, part: string) => `\n${text}\n`.indexOf(`\n${part}\n`)

/** The text with more below it, unless that stands there already. */
export const withText = (text: string, more: string): string =>
  placeOf(text, more) < 0 ? [text.trimEnd(), more].filter(Boolean).join('\n') : text

/** What is left of a text once a part of it is saved. */
export function withoutText(text: string, saved: string): string {
  const place = placeOf(text, saved)
  // The person may have written on right behind it.
  if (place < 0 && !text.startsWith(saved)) return text
  const start = Math.max(place, 0)
  return [text.slice(0, start).trimEnd(), text.slice(start + saved.length).trimStart()]
    .filter(Boolean)
    .join('\n')
}
