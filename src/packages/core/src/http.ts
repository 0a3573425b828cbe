/** A base address without blanks around it and slashes at its end, so that a path can follow. */
export function baseOf(address: string): string {
  const trimmed = address.trim()
  let end = trimmed.length
  while (trimmed[end - 1] === '/') end -= 1
  return trimmed.slice(0, end)
}

/** An absolute address, or null for any other text. */
export function parseAddress(address: string): URL | null {
  try {
    return new URL(address)
  } catch {
    return null
  }
}

/** The header that carries a session token; an empty token sends none. */
export function bearer(token: string): Record<string, string> {
  return token ? { authorization: `Bearer ${token}` } : {}
}

/** One set of headers; a later part wins over an earlier one, however the names are written. */
export function joinHeaders(...parts: (HeadersInit | undefined)[]): Record<string, string> {
  const joined: Record<string, string> = {}
  for (const part of parts) {
    new Headers(part).forEach((value, name) => {
      joined[name] = value
    })
  }
  return joined
}

/**
 * One segment of a path. "." and ".." would lead to another door, also when they are percent-encoded: encoded twice,
 * they are the name of something that is not there.
 */
export const encodeSegment = (text: string): string =>
  text === '.' || text === '..' ? text.replaceAll('.', '%252E') : encodeURIComponent(text)

/** A path with each segment percent-encoded and its slashes kept. */
export function encodePath(path: string): string {
  return path.split('/').map(encodeSegment).join('/')
}

/** A path whose values are percent-encoded, each as a whole: encoded`/runs/${id}/cancel`. */
export function encoded(parts: TemplateStringsArray, ...values: (string | number)[]): string {
  return parts.reduce((path, part, index) => {
    const encode = path.includes('?') ? encodeURIComponent : encodeSegment
    return path + encode(String(values[index - 1] ?? '')) + part
  })
}

export type Query = Record<string, string | number | boolean | null | undefined>

/**
 * The form-encoded query, in the order given and with its question mark; empty when nothing is set.
 * Empty texts, false, null and undefined are left out, true is written "1", and 0 is sent.
 */
export function queryOf(values: Query = {}): string {
  const query = new URLSearchParams()
  for (const [name, value] of Object.entries(values)) {
    if (value || value === 0) query.set(name, value === true ? '1' : String(value))
  }
  const text = query.toString()
  return text && `?${text}`
}

/** A path with more values in its query, whether or not it has one already. */
export function withQuery(path: string, values?: Query): string {
  const query = queryOf(values)
  return path + (path.includes('?') ? query.replace('?', '&') : query)
}
