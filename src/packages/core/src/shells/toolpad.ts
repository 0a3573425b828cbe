/*
 * Turns an unknown value into a toolpad of groups, tools and one display order, and reports each
 * problem as a note on the checker. Groups are read first, because a tool may only point to a
 * group that was kept, and the order comes last, because its keys are checked against the ids that
 * both passes declared. An entry that cannot be kept is dropped and the rest is still read.
 */
import { type Fields, isFields, withoutGaps } from '../json'
import { type Checker, keyOf, plain } from './checker'
import { SHELL_LIMITS, TOOL_KINDS, type Toolpad, type ToolpadGroup, type ToolpadTool } from './shellDoc'

const URL_MAX = 2048
const GLYPH_MAX = 2
const DIVIDER = 'div'

/** Tools and groups share one set of ids. Only an entry that is kept takes its id. */
export function parseToolpad(value: unknown, check: Checker): Toolpad {
  const groups: ToolpadGroup[] = []
  const tools: ToolpadTool[] = []
  if (!isFields(value)) {
    check.note('toolpad', 'must be an object with tools, groups and order')
    return { tools, groups, order: [] }
  }
  const sentTools = check.list('toolpad.tools', value.tools ?? null)
  const sentGroups = check.list('toolpad.groups', value.groups)
  const sentOrder = check.list('toolpad.order', value.order)
  if (sentTools.length > SHELL_LIMITS.tools)
    check.note('toolpad.tools', `more than ${SHELL_LIMITS.tools} tools`)
  if (sentGroups.length > SHELL_LIMITS.groups)
    check.note('toolpad.groups', `more than ${SHELL_LIMITS.groups} groups`)

  const declared = new Set<string>()
  // A repeated id is noted but still returned, so its entry stays. The id is not declared here,
  // because the entry may yet be dropped.
  function idOf(entry: Fields, path: string): string | undefined {
    const id = keyOf(entry.id)
    if (!id) check.note(`${path}.id`, 'required, letters, digits and . _ : / @ -')
    else if (declared.has(id)) check.note(`${path}.id`, `"${id}" is listed twice`)
    return id
  }

  check.eachObject('toolpad.groups', sentGroups, (entry, path) => {
    const id = idOf(entry, path)
    // A group without a usable name is kept with an empty one, so that its tools still find it.
    const name = check.requiredText(`${path}.name`, entry.name, SHELL_LIMITS.nameMax) ?? ''
    const collapsed = check.flag(`${path}.collapsed`, entry.collapsed) ?? false
    // Only now, so that a group without an id has its other fields checked too.
    if (!id) return
    declared.add(id)
    groups.push({ id, name, collapsed })
  })

  check.eachObject('toolpad.tools', sentTools, (entry, path) => {
    const tool = parseTool(idOf(entry, path), entry, path, groups, check)
    if (!tool) return
    declared.add(tool.id)
    tools.push(tool)
  })

  const order = parseOrder(sentOrder, declared, check)
  // Whatever the order leaves out goes to the end, groups before ungrouped tools. With group g,
  // tool a in g, ungrouped tool b and the order ['b'], the result is ['b', 'g'].
  const loose = [...groups, ...tools.filter(({ group }) => group === null)].map(({ id }) => id)
  return { tools, groups, order: [...order, ...loose.filter((id) => !order.includes(id))] }
}

function parseTool(
  id: string | undefined,
  entry: Fields,
  path: string,
  groups: ToolpadGroup[],
  check: Checker,
): ToolpadTool | null {
  const kind = check.choice(`${path}.kind`, entry.kind, TOOL_KINDS)
  const name = check.requiredText(`${path}.name`, entry.name, SHELL_LIMITS.nameMax)
  const url =
    kind === 'link' || kind === 'worker' ? check.requiredText(`${path}.url`, entry.url, URL_MAX) : undefined
  if (url && !/^https?:\/\//i.test(url)) check.note(`${path}.url`, 'must start with http:// or https://')
  if (kind === 'app' && id && !id.startsWith('app:'))
    check.note(`${path}.id`, 'an app tool is addressed app:<pluginId>')
  // An unknown group leaves the tool ungrouped, and parseToolpad then places it in the order by
  // itself.
  const group = groups.find((one) => one.id === entry.group)?.id ?? null
  if (entry.group != null && !group)
    check.note(`${path}.group`, `"${plain(entry.group)}" is not a group of this toolpad`)
  const pinned = check.flag(`${path}.pinned`, entry.pinned) ?? false
  const glyph = check.optionalText(`${path}.glyph`, entry.glyph, GLYPH_MAX)
  const icon = check.optionalText(`${path}.icon`, entry.icon, SHELL_LIMITS.iconMax)
  // Only a missing id, kind or name drops the tool; a bad url or group is noted and the tool
  // stays.
  return id && kind && name ? withoutGaps({ id, kind, name, url, group, pinned, glyph, icon }) : null
}

function parseOrder(keys: unknown[], declared: ReadonlySet<string>, check: Checker): string[] {
  const order: string[] = []
  // Dividers may repeat, other keys may not: ['a', 'div', 'div', 'a'] gives ['a', 'div', 'div']
  // and a note for the second 'a'.
  for (const [index, key] of keys.entries()) {
    const path = `toolpad.order[${index}]`
    if (typeof key !== 'string') check.note(path, 'must be a key')
    else if (key === DIVIDER) order.push(key)
    else if (!declared.has(key)) check.note(path, `"${key}" is neither a tool nor a group`)
    else if (order.includes(key)) check.note(path, `"${key}" is listed twice`)
    else order.push(key)
  }
  return order
}
