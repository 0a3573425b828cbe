import { type CardOf, type CardSection, cardId } from './cards'

export const GENERIC_MIN_SECTIONS = 2
export const GENERIC_MAX_SECTIONS = 3
const MAX_LEAD_LINES = 2

const FENCE = /^\s*(```|~~~)/
const HASH_HEADING = /^\s{0,3}#{1,4}\s(.*)$/s
const BOLD_HEADING = /^\s{0,3}\*\*([^*]{2,80})\*\*:?\s*$/
const LIST_MARKER = /^\s*(?:[-*•]|\d+[.)])\s+/

/** The text of a heading, which may be empty; undefined for any other line. */
function headingOf(line: string): string | undefined {
  const hashed = HASH_HEADING.exec(line)?.[1]?.trimEnd().replace(/#+$/, '')
  return (hashed ?? BOLD_HEADING.exec(line)?.[1])?.trim()
}

/** A short Markdown answer in two or three headed sections as a card; null for any other answer. */
export function genericCardOf(markdown: string): CardOf<'generic'> | null {
  const lead: string[] = []
  const sections: CardSection[] = []
  let open = lead
  for (const line of markdown.split(/\r\n?|\n/)) {
    if (FENCE.test(line)) return null
    const heading = headingOf(line)
    if (heading) {
      open = []
      sections.push({ heading, lines: open })
    } else if (heading === undefined) {
      const words = line.replace(LIST_MARKER, '').trim()
      if (words) open.push(words)
    }
  }
  if (sections.length < GENERIC_MIN_SECTIONS || sections.length > GENERIC_MAX_SECTIONS) return null
  if (lead.length > MAX_LEAD_LINES || sections.some(({ lines }) => lines.length === 0)) return null

  return {
    id: cardId('generic'),
    kind: 'generic',
    title: '',
    body: { ...(lead.length > 0 && { lead: lead.join(' ') }), sections },
    actions: [
      ...sections.map(({ heading }, index) => ({ id: `deeper:${index}`, label: `Deeper: ${heading}` })),
      { id: 'rephrase', label: 'Rephrase' },
    ],
  }
}
