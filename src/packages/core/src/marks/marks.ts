import { withoutGaps } from '../json'
import { byCodeUnits } from '../text/codeUnits'

export const MARK_ATTR = 'data-crv-mark'
export const TARGET_ATTR = 'data-crv-target'
export const MARK_ID_RE = /^[a-z][a-z0-9]*(?:[.-][a-z0-9]+)*$/
export const MARK_CANS = ['read', 'open', 'click', 'fill'] as const
export type MarkCan = (typeof MARK_CANS)[number]

/** A place of the interface that the assistant may talk about and act on. */
export interface Mark {
  id: string
  /** What the place is, in a person's words. */
  what: string
  /** When it is worth showing. */
  when?: string
  can: MarkCan[]
  surface: string
  /** A selector that finds a place which the code did not mark. */
  sel?: string
  source: 'code' | 'file'
}

/** What the marks file says of one mark id. */
export type MarkNote = Partial<Omit<Mark, 'id' | 'source'>>
export type MarkNotes = ReadonlyMap<string, MarkNote>

export const notesInIdOrder = (notes: MarkNotes) => [...notes].sort(([a], [b]) => byCodeUnits(a, b))

/** The code's marks, then those that only the file has. A note rewords a code mark, but never widens what it allows. */
export function mergeMarks<CodeMark extends Omit<Mark, 'source'>>(
  codeMarks: readonly CodeMark[],
  notes: MarkNotes,
): ((CodeMark & { source: 'code' }) | Mark)[] {
  const fromCode = codeMarks.map((mark) => {
    const note = notes.get(mark.id)
    const words = withoutGaps({
      what: note?.what?.trim() || undefined,
      when: note?.when?.trim() || undefined,
    })
    return { ...mark, ...(words as Partial<CodeMark>), source: 'code' as const }
  })
  const taken = new Set(codeMarks.map(({ id }) => id))
  const fromFile = notesInIdOrder(notes).flatMap(([id, { what, when, can, surface, sel }]) =>
    !taken.has(id) && MARK_ID_RE.test(id) && sel && what
      ? withoutGaps<Mark>({
          id,
          what,
          when,
          can: can ?? ['read'],
          surface: surface || 'page',
          sel,
          source: 'file',
        })
      : [],
  )
  return [...fromCode, ...fromFile]
}

export function duplicateMarkIds(marks: readonly { id: string }[]): string[] {
  const seen = new Set<string>()
  const repeated = new Set<string>()
  for (const { id } of marks) {
    if (seen.has(id)) repeated.add(id)
    seen.add(id)
  }
  return [...repeated]
}

export const markAllows = (mark: Pick<Mark, 'can'> | null | undefined, can: MarkCan): boolean =>
  mark?.can.includes(can) ?? false

const SLUG_LENGTH = 32

const slug = (words: string) =>
  words
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, SLUG_LENGTH)

/** A proposed id; `n` numbers the places whose label has no Latin letter or digit. It may fail `MARK_ID_RE`. */
export function draftMarkId(surface: string, role: string, label: string, n = 0): string {
  const place = `${slug(surface) || 'page'}.${slug(role) || 'thing'}`
  const name = slug(label)
  return name ? `${place}.${name}` : `${place}-${n + 1}`
}

const CLICKED_ROLES = ['button', 'menuitem', 'tab', 'link', 'checkbox', 'radio', 'switch']
const FILLED_ROLES = ['textbox', 'searchbox', 'combobox']

export function canOfRole(role: string): MarkCan[] {
  if (CLICKED_ROLES.includes(role)) return ['read', 'click']
  return FILLED_ROLES.includes(role) ? ['read', 'fill'] : ['read']
}

/** `action` is the id of the interface action that presses the place. */
export type ListedMark = Pick<Mark, 'id' | 'what' | 'when' | 'can'> & { visible: boolean; action?: string }

const lineOf = ({ id, what, when, can, visible, action }: ListedMark) =>
  [
    `${id} [${visible ? 'visible' : 'not on screen'}] ${what}`,
    when && `when: ${when}`,
    `can: ${can.join(',') || 'nothing'}`,
    action && `action: ${action}`,
  ]
    .filter(Boolean)
    .join(' | ')

/** The listing that the assistant reads, with what is on screen first. */
export function describeMarks(marks: readonly ListedMark[]): string {
  const ordered = [...marks.filter(({ visible }) => visible), ...marks.filter(({ visible }) => !visible)]
  return ordered.map(lineOf).join('\n') || 'no marks on this page'
}
