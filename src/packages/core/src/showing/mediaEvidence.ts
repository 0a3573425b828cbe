export const MEDIA_VERSION = 1
/** In pixels. */
export const MEDIA_THUMB_SIDE = 320
export const MEDIA_THUMB_MAX_BYTES = 20480
export const MEDIA_NAME_RE = /^[a-z0-9-]{1,80}$/
export const MEDIA_ID_RE = /^m_[0-9a-f]{12}$/
export const EVIDENCE_SEARCH_FROM = 7

export const evidenceWords = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? []

/** The beginning that all the names share, up to and with its last dash. */
export function sharedNamePrefix(names: readonly string[]): string {
  const [first = '', ...others] = names
  if (others.length === 0) return ''
  let length = 0
  while (length < first.length && others.every((name) => name[length] === first[length])) length += 1
  const shared = first.slice(0, length)
  return shared.slice(0, shared.lastIndexOf('-') + 1)
}

/**
 * Whether every word of the query begins a word of the item. Pass a collection's `sharedNamePrefix`, so that
 * the stem of all its names does not match every item.
 */
export function matchesEvidence(
  item: { name: string; text: readonly { text: string }[] },
  query: string,
  prefix = '',
): boolean {
  const name = item.name.startsWith(prefix) ? item.name.slice(prefix.length) : item.name
  const words = evidenceWords([name, ...item.text.map((entry) => entry.text)].join(' '))
  return evidenceWords(query).every((wanted) => words.some((word) => word.startsWith(wanted)))
}
