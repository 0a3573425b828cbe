import { readJson, text } from '../read'
import { MARK_CANS, MARK_ID_RE, type MarkCan, type MarkNote, type MarkNotes, notesInIdOrder } from './marks'

/** Relative to the project root. */
export const MARKS_FILE = '.corvane/marks.yaml'

/** In the order in which they are written. */
const KEYS = ['what', 'when', 'can', 'surface', 'sel'] as const

const HEAD = /^([^\s:#][^:]*):(.*)$/s
const FIELD = /^\s+([a-z]+):(.*)$/s

const HEADER = `# Corvane marks: human notes on marked places. BOKO reads them.
# id:
#   what: what this is   when: when it is worth showing
# A note changes what/when of a code mark; can and surface stay with the code.
`

const isBetween = (value: string, open: string, close = open) =>
  value.length >= 2 && value.startsWith(open) && value.endsWith(close)

function scalarOf(written: string): string {
  const value = written.trim()
  if (isBetween(value, '"')) return readJson(value, text) ?? value.slice(1, -1)
  return isBetween(value, "'") ? value.slice(1, -1).replaceAll("''", "'") : value
}

const isCan = (word: string): word is MarkCan => MARK_CANS.some((can) => can === word)

/** Puts a field into the note, or tells why not. */
function takeField(note: MarkNote, name: string, value: string): string | null {
  const key = KEYS.find((known) => known === name)
  if (!key) return `unknown key "${name}" (${KEYS.join(', ')})`
  if (key !== 'can') {
    note[key] = scalarOf(value)
    return null
  }
  const words = (isBetween(value, '[', ']') ? value.slice(1, -1) : value)
    .split(',')
    .map(scalarOf)
    .filter(Boolean)
  if (!words.every(isCan)) return `can must be a list of ${MARK_CANS.join(', ')}`
  note.can = [...new Set(words)]
  return null
}

/** Reads the file's small subset of YAML. A bad line gives one error and costs that line alone. */
export function parseMarksYaml(yaml: string): { notes: Map<string, MarkNote>; errors: string[] } {
  const notes = new Map<string, MarkNote>()
  let open: MarkNote | null = null

  function takeHead(id: string, value: string): string | null {
    // The fields under a refused head must not land in the block before it.
    open = null
    if (!MARK_ID_RE.test(id)) return `"${id}" is not a mark id (area.thing, lowercase)`
    if (value) return `"${id}" must open a block, not carry a value`
    open = notes.get(id) ?? {}
    notes.set(id, open)
    return null
  }

  function takeLine(line: string): string | null {
    if (/^\s*(#|$)/.test(line)) return null
    const [, id, rest = ''] = HEAD.exec(line) ?? []
    if (id) return takeHead(id.trim(), rest.trim())
    const [, key, value = ''] = FIELD.exec(line) ?? []
    return key && open ? takeField(open, key, value.trim()) : `cannot read "${line.trim()}"`
  }

  const errors = yaml.split(/\r\n?|\n/).flatMap((line, index) => {
    const problem = takeLine(line)
    return problem ? `line ${index + 1}: ${problem}` : []
  })
  return { notes, errors }
}

function fieldLine(key: string, value: string | MarkCan[] | undefined): string {
  // An empty list is written too: without it the mark would be read back as one that allows "read".
  if (Array.isArray(value)) return `  ${key}: [${value.join(', ')}]\n`
  return value ? `  ${key}: ${JSON.stringify(value.replace(/\r\n?/g, '\n'))}\n` : ''
}

export function serializeMarksYaml(notes: MarkNotes): string {
  const blocks = notesInIdOrder(notes)
    .filter(([, note]) => KEYS.some((key) => note[key]?.length))
    .map(([id, note]) => `\n${id}:\n${KEYS.map((key) => fieldLine(key, note[key])).join('')}`)
  return HEADER + blocks.join('')
}
