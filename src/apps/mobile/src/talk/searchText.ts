import { MAX_SEARCH_CHARS, SEARCH_MARK_CLOSE, SEARCH_MARK_OPEN } from '@corvane/core/talk/limits'

/** What is sent for a typed query; null when there is no word in it to look for. */
export function searchable(query: string): string | null {
  // Half an emoji cannot be written into an address.
  const cut = query
    .trim()
    .slice(0, MAX_SEARCH_CHARS)
    .replace(/[\ud800-\udbff]$/, '')
  return /[\p{L}\p{N}]/u.test(cut) ? cut : null
}

interface SnippetPart {
  text: string
  /** A word that was looked for. */
  hit: boolean
}

export function snippetParts(snippet: string): SnippetPart[] {
  return snippet
    .split(SEARCH_MARK_OPEN)
    .flatMap((opened, marks) =>
      opened.split(SEARCH_MARK_CLOSE).map((text, closes) => ({ text, hit: marks > 0 && closes === 0 })),
    )
    .filter(({ text }) => text)
}
