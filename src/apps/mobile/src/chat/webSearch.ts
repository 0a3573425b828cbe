import type { WebSearchAnswer } from '../data/port/dataPort'

const REQUESTS = [
  /^\s*(?:найди|поищи|проверь|посмотри)\s+(?:во?\s+(?:интернете|сети)\s+)?(.+)/i,
  /^\s*(?:search|look\s+up|find|check)\s+(?:(?:the\s+)?(?:web|internet)\s+(?:for\s+)?)?(.+)/i,
]

/** What a message asks to look up on the web; null when it asks for nothing of the kind. */
export function webSearchQuery(text: string): string | null {
  const queries = REQUESTS.map((request) => request.exec(text)?.[1]?.trim() ?? '')
  return queries.find((query) => query.length >= 2)?.slice(0, 200) ?? null
}

/** The results, for the phone model's system text. */
export function searchContext({ provider, results }: WebSearchAnswer): string {
  return [
    `Live web search results from ${provider}.`,
    'Use only these results for current facts. If they are insufficient, say so. Cite sources as [1], [2], etc.',
    ...results
      .slice(0, 6)
      .map(
        ({ title, url, snippet }, index) =>
          `[${index + 1}] ${title}\nURL: ${url}\n${snippet.replace(/\s+/g, ' ').trim().slice(0, 700)}`,
      ),
  ].join('\n\n')
}

/** The results as Markdown links, to follow the answer. */
export function sourceFooter({ provider, results }: WebSearchAnswer): string {
  if (results.length === 0) return ''
  // Titles and addresses come from the web: none may end its link early, or start another.
  const links = results.slice(0, 4).map(({ title, url }) => {
    const address = url.replace(/\s/g, encodeURIComponent).replaceAll('(', '%28').replaceAll(')', '%29')
    return `- [${title.replace(/[[\]\r\n]/g, '')}](${address})`
  })
  return `\n\nSources (${provider}):\n${links.join('\n')}`
}
