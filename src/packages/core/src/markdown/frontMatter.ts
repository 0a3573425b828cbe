/*
 * Splits a leading block between `---` and a closing `---` or `...` into properties and the body
 * behind it. The lines are read once from top to bottom, and the last property collects the
 * indented lines under it. A line that fits nowhere, a missing end or a block without properties
 * gives null.
 */
import { withLineFeeds } from './lines'
import type { FrontMatterProp } from './tree'

export interface FrontMatter {
  props: FrontMatterProp[]
  body: string
}

const PROPERTY = /^([A-Za-z_][\w.-]*)\s*:(?:\s|$)/
const LIST_LINE = /^\s+-\s/
const BLOCK_SCALAR = /^[>|][-+]?$/

function unquoted(text: string): string {
  const value = text.trim()
  // The length check keeps a lone quote mark from counting as its own closing.
  const quoted = value.length >= 2 && (value[0] === '"' || value[0] === "'") && value.endsWith(value[0])
  return quoted ? value.slice(1, -1) : value
}

/** Whether front matter stands at the start of the text, or may yet if the text goes on. */
export const opensFrontmatter = (text: string): boolean => /^\uFEFF?---[\r\n]/.test(text)

export function splitFrontmatter(text: string): FrontMatter | null {
  if (!opensFrontmatter(text)) return null
  const lines = withLineFeeds(text).split('\n')
  const props: FrontMatterProp[] = []
  for (let at = 1; at < lines.length; at++) {
    const line = lines[at]!
    const trimmed = line.trim()
    if (trimmed === '---' || trimmed === '...') {
      return props.length ? { props, body: lines.slice(at + 1).join('\n') } : null
    }
    if (trimmed === '' || trimmed[0] === '#') continue
    const property = PROPERTY.exec(line)
    if (property) {
      props.push({ key: property[1]!, value: unquoted(line.slice(property[0].length)) })
      continue
    }
    const last = props.at(-1)
    if (!last || !/^\s/.test(line)) return null
    if (LIST_LINE.test(line)) {
      const item = unquoted(trimmed.slice(1))
      last.value = last.value ? `${last.value}, ${item}` : item
    } else {
      // With `desc: |` over `one` and `two`, `one` replaces the `|`, then `two` joins behind a
      // space: `one two`.
      const isEmpty = last.value.length <= 2 && (last.value === '' || BLOCK_SCALAR.test(last.value))
      last.value = isEmpty ? trimmed : `${last.value} ${trimmed}`
    }
  }
  return null
}
