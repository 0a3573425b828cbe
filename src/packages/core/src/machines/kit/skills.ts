/*
 * Reads skills in two forms: entries that a runner sends, and the header of a skill file. The
 * parser takes the lines between two fences, gathers values by key, then joins and unquotes them.
 * It knows a small line-based format and not full YAML, and what is absent leads to a note beside
 * a usable result, not to an error.
 */
import { filled, mapped, oneOf, or, type Read, record, rows, text } from '../../read'

// A skill is a file of instructions for agents, with a short header.

export const SKILL_NOTE_NO_HEADER = 'no frontmatter: the file must start with ---'
export const SKILL_NOTE_UNCLOSED = 'frontmatter is not closed with ---'
export const SKILL_NOTE_NO_NAME = 'no name in frontmatter: the folder name is used'
export const SKILL_NOTE_NO_DESCRIPTION = 'no description: an agent cannot tell when to use this skill'

/**
 * The name is the one field an entry must have. A missing id is built from the other fields, so
 * `plugin` and `review` give `plugin:review`.
 */
const skillEntry = mapped(
  record({
    from: or(oneOf('project', 'plugin', 'user'), 'project'),
    id: or(text, ''),
    name: filled,
    description: or(text, ''),
    path: or(text, ''),
    digest: or(text, ''),
    notes: rows(text),
  }),
  (skill) => ({ ...skill, id: skill.id || `${skill.from}:${skill.name}` }),
)
export type SkillEntry = Read<typeof skillEntry>

export const mapSkill = or(skillEntry, null)
export const mapSkills = rows(skillEntry)

export interface SkillHeader {
  name: string
  description: string
  notes: string[]
}

/** Unicode's white space, which the language's own trim is not: that one leaves U+0085 and takes U+FEFF. */
const SPACE = /[\t-\r \u0085\u00a0\u1680\u2000-\u200a\u2028\u2029\u202f\u205f\u3000]/
/**
 * A value such as `>-` or `|` only announces that the text follows on indented lines.
 */
const BLOCK_MARKER = /^[>|][+-]?$/

function trim(value: string): string {
  let start = 0
  let end = value.length
  while (start < end && SPACE.test(value.charAt(start))) start += 1
  while (start < end && SPACE.test(value.charAt(end - 1))) end -= 1
  return value.slice(start, end)
}

const isFence = (line: string) => trim(line) === '---'

/**
 * Indented lines go to the key above them. A line at the margin without a colon ends that key, so
 * what is indented after it is dropped; blank lines are skipped and end nothing.
 */
function valuesByKey(lines: string[]): Map<string, string[]> {
  const values = new Map<string, string[]>()
  let current: string[] | null = null
  for (const line of lines) {
    const content = trim(line)
    if (!content) continue
    const colon = line.indexOf(':')
    if (/^[ \t]/.test(line)) current?.push(content)
    else if (colon < 0) current = null
    else {
      const value = trim(line.slice(colon + 1))
      // The map holds this same array, so later indented lines still reach the value through
      // `current`. A key that comes twice keeps its last value.
      current = !value || BLOCK_MARKER.test(value) ? [] : [value]
      values.set(trim(line.slice(0, colon)), current)
    }
  }
  return values
}

function unquoted(pieces: string[] = []): string {
  const value = pieces.join(' ')
  // The length check keeps a lone quote mark from counting as both start and end.
  const isQuoted = value.length >= 2 && /^["']/.test(value) && value.endsWith(value.charAt(0))
  return isQuoted ? trim(value.slice(1, -1)) : value
}

/** Reads the header of a skill file, with a note for each thing to warn of before it is saved. */
export function parseSkillHeader(file: string, folder: string): SkillHeader {
  // The byte order mark has to go first, since `trim` keeps it and the fence would not match. The
  // `\r` of Windows line ends can stay, because `trim` removes it later.
  const [first = '', ...rest] = file.replace(/^\ufeff/, '').split('\n')
  const notes: string[] = []
  const end = rest.findIndex(isFence)
  let header: string[] = []
  if (!isFence(first)) notes.push(SKILL_NOTE_NO_HEADER)
  else if (end >= 0) header = rest.slice(0, end)
  else {
    header = rest
    notes.push(SKILL_NOTE_UNCLOSED)
  }
  const values = valuesByKey(header)
  const name = unquoted(values.get('name'))
  const description = unquoted(values.get('description'))
  if (!name) notes.push(SKILL_NOTE_NO_NAME)
  if (!description) notes.push(SKILL_NOTE_NO_DESCRIPTION)
  return { name: name || folder, description, notes }
}
