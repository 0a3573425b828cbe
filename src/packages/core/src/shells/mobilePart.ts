/*
 * Reads the phone part of a shell document from unchecked JSON. Problems go into the caller's
 * `Checker` and reading goes on, so one pass finds the faults of the tools and the tiles together.
 * The tools of the part are references, which is why the toolpad has to be read first to supply
 * `declared`. A returned part may be incomplete; it is fit for use only if the checker holds no
 * problems.
 */
import { type Fields, isFields, withoutGaps } from '../json'
import { type Checker, keyOf, plain } from './checker'
import {
  type MobilePart,
  type PultTile,
  SHELL_LIMITS,
  TILE_KINDS,
  TILE_SIZES,
  type TileContent,
} from './shellDoc'

const ACTION_MAX = 96
const SOURCE_MAX = 48
const PLACEHOLDER_MAX = 120

/**
 * `plain` is needed because the value may be any JSON, even an object that `String` cannot
 * convert.
 */
const notATool = (value: unknown) => `"${plain(value)}" is not a tool of this toolpad`

/** `declared` holds the ids of the toolpad's tools. Any object gives a part, also one with problems. */
export function parseMobilePart(
  value: unknown,
  declared: ReadonlySet<string>,
  check: Checker,
): MobilePart | undefined {
  if (!isFields(value)) return check.note('mobile', 'must be an object with tools and tiles')

  // A set drops repeats without a note and keeps the first position: `['b', 'b']` gives `['b']`.
  const tools = new Set<string>()
  for (const [index, id] of check.list('mobile.tools', value.tools).entries()) {
    if (typeof id === 'string' && declared.has(id)) tools.add(id)
    else check.note(`mobile.tools[${index}]`, notATool(id))
  }

  const sentTiles = check.list('mobile.tiles', value.tiles)
  // Too many tiles is one note; the surplus tiles are still read, so their own problems show too.
  if (sentTiles.length > SHELL_LIMITS.tiles)
    check.note('mobile.tiles', `more than ${SHELL_LIMITS.tiles} tiles`)
  const tiles: PultTile[] = []
  check.eachObject('mobile.tiles', sentTiles, (entry, path) => {
    const id = keyOf(entry.id)
    // Compared with the tiles kept so far. A tile of unknown kind is not kept, so a later tile may
    // have its id without being called a repeat.
    if (!id) check.note(`${path}.id`, 'required')
    else if (tiles.some((tile) => tile.id === id)) check.note(`${path}.id`, `"${id}" is listed twice`)
    const kind = check.choice(`${path}.kind`, entry.kind, TILE_KINDS)
    // Only an action must have a label. An unknown kind takes the optional path, so it adds no
    // second complaint about a missing label.
    const label = check[kind === 'action' ? 'requiredText' : 'optionalText'](
      `${path}.label`,
      entry.label,
      SHELL_LIMITS.nameMax,
    )
    const icon = check.optionalText(`${path}.icon`, entry.icon, SHELL_LIMITS.iconMax)
    const size = check.optionalChoice(`${path}.size`, entry.size, TILE_SIZES)
    // A repeated id is still added, as its note already refuses the document.
    if (id && kind)
      tiles.push(withoutGaps({ id, label, icon, size, ...contentOf(kind, entry, path, declared, check) }))
  })

  // Counts what was kept: a part that names only undeclared tools gets this note besides those for
  // the tools.
  if (tools.size + tiles.length === 0) check.note('mobile', 'needs at least one tool or one tile')
  return { tools: [...tools], tiles }
}

function contentOf(
  kind: PultTile['kind'],
  entry: Fields,
  path: string,
  declared: ReadonlySet<string>,
  check: Checker,
): TileContent {
  switch (kind) {
    case 'action': {
      const tool = check.optionalText(`${path}.tool`, entry.tool, ACTION_MAX)
      const command = check.optionalText(`${path}.command`, entry.command, ACTION_MAX)
      // One of the two is enough, and both may be given; only the tool can be checked against the
      // toolpad.
      if (!tool && !command) check.note(path, 'an action tile needs a tool or a command')
      if (tool && !declared.has(tool)) check.note(`${path}.tool`, notATool(tool))
      return { kind, tool, command }
    }
    case 'status':
      // The empty text just satisfies the type; it occurs only when a problem has been noted.
      return { kind, source: check.requiredText(`${path}.source`, entry.source, SOURCE_MAX) ?? '' }
    case 'boko':
      return {
        kind,
        placeholder: check.optionalText(`${path}.placeholder`, entry.placeholder, PLACEHOLDER_MAX),
      }
    case 'machine':
      return { kind }
  }
}
