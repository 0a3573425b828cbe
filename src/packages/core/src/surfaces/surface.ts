import { type Fields, isFields } from '../json'
import { fields, filled, list, maybe, number, or, type Read, record, rows, text } from '../read'
import { ROOM_CODE_ALPHABET } from '../talk/limits'

export const BRICK_KINDS = ['text', 'list', 'button', 'call.people'] as const

/** Without its dash. */
export const SURFACE_CODE_LENGTH = 8
const DASH_AFTER = SURFACE_CODE_LENGTH / 2

export interface SurfaceBrick {
  /** One that this version does not know stays in the layout. */
  kind: string
  props?: Fields
  source?: string
}

/** A small page that somebody built out of bricks and shares by its code. */
export interface Surface {
  id: string
  code: string
  name: string
  icon: string
  layout: SurfaceBrick[]
  /** Its place among the person's installed surfaces. */
  ord?: number
}

const installed = record(
  {
    id: filled,
    code: or(text, ''),
    name: or(text, ''),
    icon: or(text, ''),
    layout: rows(record({ kind: or(text, ''), props: maybe(fields), source: maybe(text) })),
    ord: or(number, 0),
  },
  { keepRest: true },
)
export type InstalledSurface = Read<typeof installed>

/** Forgiving, unlike `parseSurface`: a flaw in a surface must not take it out of the person's list. */
export const installedSurfaces = list(installed)

/** What is shown of a surface before it is installed. */
export const surfacePreview = record({
  code: filled,
  name: or(text, ''),
  icon: or(text, ''),
  bricks: or(number, 0),
})
export type SurfacePreview = Read<typeof surfacePreview>

export const isKnownBrick = (kind: string): boolean => BRICK_KINDS.some((known) => known === kind)

/** A code as typed, in its normal form: "QRST 7K9M" is "qrst-7k9m". */
export function normalizeCode(typed: string): string {
  const signs = [...typed.toLowerCase()].filter((sign) => ROOM_CODE_ALPHABET.includes(sign)).join('')
  return signs.length > DASH_AFTER ? `${signs.slice(0, DASH_AFTER)}-${signs.slice(DASH_AFTER)}` : signs
}

const trimmed = (value: unknown) => text(value)?.trim() ?? ''
const refuse = (why: string) => ({ ok: false as const, reason: `surface: ${why}` })

/** Checks a surface that somebody made, and gives it trimmed. */
export function parseSurface(value: unknown): { ok: true; surface: Surface } | { ok: false; reason: string } {
  if (!isFields(value)) return refuse('not an object')
  const head = {
    id: trimmed(value.id),
    name: trimmed(value.name),
    icon: trimmed(value.icon),
    code: normalizeCode(trimmed(value.code)),
  }
  const missing = Object.entries(head).find(([, given]) => !given)
  if (missing) return refuse(`${missing[0]} is empty`)
  if (!Array.isArray(value.layout)) return refuse('layout is not an array')

  const layout: SurfaceBrick[] = []
  for (const [index, entry] of value.layout.entries()) {
    if (!isFields(entry)) return refuse(`layout[${index}] is not an object`)
    const kind = trimmed(entry.kind)
    if (!kind) return refuse(`layout[${index}] has no kind`)
    const source = trimmed(entry.source)
    layout.push({ kind, ...(isFields(entry.props) && { props: entry.props }), ...(source && { source }) })
  }
  return { ok: true, surface: { ...head, layout } }
}

export interface SurfaceSlot {
  key: string
  brick: SurfaceBrick
  /** This version has no brick of its kind, and cannot draw it. */
  unknown: boolean
}

export const planSurface = (layout: readonly SurfaceBrick[], known = isKnownBrick): SurfaceSlot[] =>
  layout.map((brick, index) => ({ key: `${index}:${brick.kind}`, brick, unknown: !known(brick.kind) }))
