// What a single line is. Texts come from outside and have any length, so no pattern here may backtrack.

export const withLineFeeds = (text: string): string =>
  text.includes('\r') ? text.replace(/\r\n?/g, '\n') : text

export const isBlank = (line: string): boolean => line.trim() === ''

export const indentOf = (line: string): number => line.length - line.trimStart().length

/** Of a trimmed line: the marker and the info word. */
export const FENCE = /^(```|~~~)\s*([\w+-]*)$/

/** The indent and the mark of a list item, with the white space behind it. */
export const ITEM = /^(\s*)([-*+]|\d+[.)])\s+/

export const HEADING = /^(#{1,6})\s+/

export const isIndented = (line: string): boolean => line[0] === '\t' || line.startsWith('    ')

export const isRule = (line: string): boolean =>
  /^\s{0,3}(?:-\s*-\s*-[-\s]*|\*\s*\*\s*\*[*\s]*|_\s*_\s*_[_\s]*)$/.test(line)

/** Without the "#" that may close a heading. */
export function withoutClosingRun(line: string): string {
  const text = line.trimEnd()
  let start = text.length
  while (text[start - 1] === '#') start--
  if (start === text.length) return line
  const before = text.slice(0, start).trimEnd()
  return before.length < start ? before : line
}
