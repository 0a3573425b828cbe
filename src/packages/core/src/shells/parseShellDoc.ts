/*
 * Turns unchecked JSON into a `ShellDoc`, or into a list of everything wrong with it. The format
 * and version are tested first and end the reading at once; after that one `Checker` passes
 * through the readers of all fields and collects their notes. Values that failed are replaced by
 * harmless ones so that reading can go on, and the final look at the problems keeps them from
 * getting out. `upgradeShellDoc` rewrites a version 1 document as version 2 and sends it through
 * the same checks.
 */
import { isFields, withoutGaps } from '../json'
import { fields, number } from '../read'
import { Checker, got, plain } from './checker'
import { parseMobilePart } from './mobilePart'
import {
  DOCK_TABS,
  RESERVED_SHELL_IDS,
  SHELL_DOC_FORMAT,
  SHELL_DOC_VERSION,
  SHELL_LIMITS,
  SHELL_TARGETS,
  type ShellDoc,
  type ShellDock,
  SIDE_PANELS,
  shellSlug,
} from './shellDoc'
import { parseToolpad } from './toolpad'

/** A document is accepted whole, or refused with all its problems; each begins with the path of its field. */
export type ParseAnswer<T = ShellDoc> = { ok: true; value: T } | { ok: false; problems: string[] }

/**
 * One character, or a first and a last one with up to 30 between them, which makes 32 at most. A
 * dash can stand only inside.
 */
const SHELL_ID = /^[a-z0-9]([a-z0-9-]{0,30}[a-z0-9])?$/
/** The longest name that points at something else: `extends`, `home` or `theme`. */
const REFERENCE_MAX = 64

export const refused = (...problems: string[]): ParseAnswer<never> => ({ ok: false, problems })

export function parseShellDoc(sent: unknown): ParseAnswer {
  if (!isFields(sent)) return refused('the document is not a JSON object')
  if (sent.corvane !== SHELL_DOC_FORMAT)
    return refused('corvane: must be "shell" (this is not a Corvane shell file)')
  // Nothing below makes sense for another version, so this returns instead of adding a note.
  if (sent.version !== SHELL_DOC_VERSION)
    return refused(
      `version: ${plain(sent.version)} is not read here; this build reads version 2 (and 1 through upgradeShellDoc)`,
    )

  // The calls below run in the order in which problems are reported; moving one changes the list
  // that callers get.
  const check = new Checker()
  const id = parseId(sent.id, check)
  const name = check.requiredText('name', sent.name, SHELL_LIMITS.nameMax) ?? ''
  const icon = check.optionalText('icon', sent.icon, SHELL_LIMITS.iconMax)
  const desc = check.optionalText('desc', sent.desc, SHELL_LIMITS.descMax)
  const parent = check.optionalText('extends', sent.extends, REFERENCE_MAX)
  // An unknown target is noted and read as desktop, so it does not also cause a complaint about a
  // missing phone part.
  const targets = check.optionalChoice('targets', sent.targets, SHELL_TARGETS) ?? 'desktop'
  const toolpad = parseToolpad(sent.toolpad, check)
  // Null is a value of its own here and is kept, whereas `optionalChoice` would refuse it.
  const panel = sent.panel === null ? null : check.optionalChoice('panel', sent.panel, SIDE_PANELS)
  // Only an absent dock is passed over; null is a problem, unlike for `mobile`.
  const dock = sent.dock === undefined ? undefined : parseDock(sent.dock, check)
  const home = check.optionalText('home', sent.home, REFERENCE_MAX)
  const plugins = parsePlugins(sent.plugins, check)
  // Taken from the tools that were read, not those sent, so a tool that was turned down cannot be
  // named by the phone part.
  const toolIds = new Set(toolpad.tools.map((tool) => tool.id))
  // Checked for every target, even for desktop, where the result is left out of the document.
  const mobile = sent.mobile == null ? undefined : parseMobilePart(sent.mobile, toolIds, check)
  // Also reached when `mobile` was sent but is no object, which then gives two notes.
  if (targets !== 'desktop' && !mobile) check.note('mobile', `required when targets is ${targets}`)
  const theme = check.optionalText('theme', sent.theme, REFERENCE_MAX)
  const meta = fields(sent.meta)
  if (sent.meta !== undefined && !meta) check.note('meta', 'must be an object')
  const updatedAt = number(sent.updatedAt)
  if (sent.updatedAt !== undefined && updatedAt === undefined) check.note('updatedAt', 'must be a number')

  if (check.problems.length > 0) return { ok: false, problems: check.problems }
  // The literal fixes the order of the keys in the result, whatever order they came in. Optional
  // fields that are undefined are left out; unknown fields of the sent document are not copied.
  const value = withoutGaps<ShellDoc>({
    corvane: SHELL_DOC_FORMAT,
    version: SHELL_DOC_VERSION,
    id,
    name,
    icon,
    desc,
    extends: parent,
    targets,
    toolpad,
    panel,
    dock,
    home,
    plugins,
    mobile: targets === 'desktop' ? undefined : mobile,
    theme,
    meta,
    updatedAt,
  })
  return { ok: true, value }
}

function parseId(value: unknown, check: Checker): string {
  const id = typeof value === 'string' ? value : ''
  // A value that is no string is tested as an empty text and fails here, but the note shows what
  // was really sent.
  if (!SHELL_ID.test(id)) check.note('id', `lowercase letters, digits and dashes, 1 to 32 ${got(value)}`)
  else if (RESERVED_SHELL_IDS.includes(id))
    check.note('id', `"${id}" is reserved (${RESERVED_SHELL_IDS.join(', ')})`)
  return id
}

function parseDock(value: unknown, check: Checker): ShellDock | undefined {
  if (!isFields(value) || !Array.isArray(value.tabs))
    return check.note('dock', 'must be an object with a tabs list')
  // An unknown tab is noted and skipped. Repeats are dropped silently: `['vim', 'vim']` gives
  // `['vim']`.
  const tabs = [
    ...new Set(value.tabs.flatMap((tab, index) => check.choice(`dock.tabs[${index}]`, tab, DOCK_TABS) ?? [])),
  ]
  if (tabs.length === 0) check.note('dock.tabs', `at least one tab (${DOCK_TABS.join(', ')})`)
  // A dock is open unless it says otherwise.
  const open = check.flag('dock.open', value.open) ?? true
  const active = check.optionalChoice('dock.active', value.active, DOCK_TABS)
  // A valid tab name is not enough: with the tabs `['chat']`, an active `vim` is refused.
  if (active && !tabs.includes(active)) check.note('dock.active', `"${active}" is not one of dock.tabs`)
  return withoutGaps({ tabs, open, active })
}

function parsePlugins(value: unknown, check: Checker): string[] {
  const sent = check.list('plugins', value, 'must be a list of plugin ids')
  if (sent.length > SHELL_LIMITS.plugins) check.note('plugins', `more than ${SHELL_LIMITS.plugins}`)
  const plugins = new Set<string>()
  // The index is that of the sent list, so a note points at the right entry even after repeats.
  for (const [index, id] of sent.entries()) {
    const known = check.pluginId(`plugins[${index}]`, id)
    if (known) plugins.add(known)
  }
  return [...plugins]
}

/** Reads a document of either version, as a JSON text or a value. Of version 1 only the rail is carried over. */
export function upgradeShellDoc(
  input: unknown,
  options: { id?: string | null; name?: string | null } = {},
): ParseAnswer {
  let sent = input
  try {
    // Only a text is parsed; any other value is taken as already parsed.
    if (typeof input === 'string') sent = JSON.parse(input)
  } catch (error) {
    return refused(`not valid JSON: ${(error as Error).message}`)
  }
  // All but a version 1 shell goes on unchanged, so version 2 is read and anything else is refused
  // in one place. The options have no effect on this path.
  if (!isFields(sent) || sent.corvane !== SHELL_DOC_FORMAT || sent.version !== 1) return parseShellDoc(sent)
  // The name of the old document is not looked at; a blank option counts as none.
  const name = options.name?.trim() || 'Imported shell'
  // An empty id is not replaced, only an absent or null one, and is then refused by the reader.
  const id = options.id ?? shellSlug(name)
  // Without `targets` the result is a desktop shell. A missing or malformed rail is reported under
  // `toolpad`, the name of the field it is moved to.
  return parseShellDoc({
    corvane: SHELL_DOC_FORMAT,
    version: SHELL_DOC_VERSION,
    id,
    name,
    toolpad: sent.rail,
  })
}
