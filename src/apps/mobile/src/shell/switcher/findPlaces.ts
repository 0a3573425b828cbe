interface Findable {
  readonly label: string
  readonly keywords?: readonly string[]
}

/** How well one lower-case term fits an item; 0 when it does not. */
function scoreOf(item: Findable, term: string): number {
  const label = item.label.toLowerCase()
  if (label.startsWith(term)) return 4
  if (label.split(/[\s·—-]+/).some((word) => word.startsWith(term))) return 3
  if (label.includes(term)) return 2
  const keyword = item.keywords?.map((word) => word.toLowerCase()).find((word) => word.includes(term))
  if (keyword === undefined) return 0
  return keyword.startsWith(term) ? 1.5 : 1
}

/** The items that match every term of the query, best first; all of them, in order, for a blank query. */
export function filterSurfaces<Item extends Findable>(
  items: readonly Item[],
  query: string,
): readonly Item[] {
  const terms = query.toLowerCase().split(/\s+/).filter(Boolean)
  if (terms.length === 0) return items
  return items
    .map((item) => {
      const scores = terms.map((term) => scoreOf(item, term))
      return { item, score: scores.includes(0) ? 0 : scores.reduce((sum, score) => sum + score, 0) }
    })
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .map(({ item }) => item)
}
