/**
 * Finds web links in shared text, or takes the whole text as one address, then trims, parses and
 * normalises each. Text length is checked first and the number of distinct links last.
 */
export const CAPTURE_TEXT_MAX = 32_000
const LINKS_MAX = 20

const TOO_MANY = 'Share up to 20 links at a time.'
const NOT_A_LINK = 'Paste a public web link.'
const NOT_PUBLIC = 'Only public website links can be saved.'

const PUNCTUATION = '.,;!。，；！'
const OPENING = '([{'
const CLOSING = ')]}'

/** Drops what the sentence around a link has put at its end. Brackets that the address opened itself stay. */
function withoutSentenceEnd(candidate: string): string {
  const count = (sign: string) => candidate.split(sign).length - 1
  // A closing sign is spare only beyond the openers in the address: 'Tea_(drink).' loses its full
  // stop but keeps the bracket, as 1 - 1 = 0.
  const unopened = new Map([...CLOSING].map((sign, at) => [sign, count(sign) - count(OPENING.charAt(at))]))
  let end = candidate.length
  for (; end > 0; end--) {
    const last = candidate.charAt(end - 1)
    const spare = unopened.get(last) ?? 0
    if (spare > 0) unopened.set(last, spare - 1)
    else if (!PUNCTUATION.includes(last)) break
  }
  return candidate.slice(0, end)
}

function parse(candidate: string): URL {
  const address = /^[a-z][a-z\d+.-]*:/i.test(candidate) ? candidate : `https://${candidate}`
  if (!candidate || /\s/.test(candidate) || !URL.canParse(address)) throw new Error(NOT_A_LINK)
  return new URL(address)
}

/**
 * Works on the parsed host, where other spellings of an IPv4 address have already become digits
 * and dots.
 */
const isPublic = ({ protocol, username, password, hostname, port }: URL): boolean =>
  ['http:', 'https:'].includes(protocol) &&
  !username &&
  !password &&
  hostname.includes('.') &&
  !/^[\d.]+$|:|\.(local|internal|localhost)$/.test(hostname) &&
  ['', '80', '443'].includes(port)

/** The public web links of a text, normalised and each once. One bad link fails them all. */
export function captureLinks(text: string): string[] {
  if (text.length > CAPTURE_TEXT_MAX) throw new Error(TOO_MANY)
  const links = new Set<string>()
  for (const candidate of text.match(/https?:\/\/[^\s<>"'`]+/gi) ?? [text.trim()]) {
    const url = parse(withoutSentenceEnd(candidate))
    if (!isPublic(url)) throw new Error(NOT_PUBLIC)
    links.add(url.href)
  }
  // Repeats have merged by now, so they do not count towards the limit.
  if (links.size > LINKS_MAX) throw new Error(TOO_MANY)
  return [...links]
}
