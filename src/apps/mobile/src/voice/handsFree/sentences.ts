/** Takes the finished sentences out of a text that still grows; the next piece is appended to `rest`. */
export function takeSentences(text: string): { sentences: string[]; rest: string } {
  const pieces: string[] = []
  let from = 0
  // Only the last of several signs: a small model may write thousands of them, and each would be read on from.
  for (const { index } of text.matchAll(/[.!?…](?=\s|$)/g)) {
    const to = index + 1
    pieces.push(text.slice(from, to))
    from = to
  }
  const lineEnd = text.indexOf('\n', from)
  if (lineEnd >= 0) {
    pieces.push(text.slice(from, lineEnd))
    from = lineEnd + 1
  }
  return {
    sentences: pieces.map((piece) => piece.trim()).filter(Boolean),
    rest: text.slice(from).trimStart(),
  }
}

/** A text without what is noise when it is read aloud: code blocks, Markdown's marks and links. */
export const speakable = (text: string): string =>
  text
    .replace(/```[^`]*(?:`(?!``)[^`]*)*```/g, ' ')
    .replace(/`([^`]*)`/g, '$1')
    .replace(/[*_#>]+/g, '')
    .replace(/https?:\/\/\S*/g, '')
    .replace(/\s+/g, ' ')
    .trim()
