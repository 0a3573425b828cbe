/*
 * Checks an unknown value as a plugin package and builds a fresh one from the fields it knows. A
 * wrong format or version ends the reading at once. After that the parts are read one by one into
 * a shared `Checker`, and each reader gives back a stand-by value on bad input so that the next
 * can go on. The package is built only if no problem was noted, so these values never get out.
 */
import { type Fields, fieldsOf, isFields, withoutGaps } from '../json'
import { fields, filled, text } from '../read'
import { Checker, plain } from '../shells/checker'
import { type ParseAnswer, refused } from '../shells/parseShellDoc'
import {
  CUT_AT,
  PLUGIN_LIMITS,
  PLUGIN_PACKAGE_FORMAT,
  PLUGIN_PACKAGE_VERSION,
  type PluginCode,
  type PluginCommand,
  type PluginPackage,
} from './pluginPackage'
import { readContributes } from './readContributes'
import { boundedList, checkBody, filledLook, isRelativeFile, lookOf, NEXT_TO_PACKAGE } from './rules'

/** With `requireBody` the package must hold all its code and documents, and may not name files in their place. */
export function parsePluginPackage(
  sent: unknown,
  { requireBody = false }: { requireBody?: boolean } = {},
): ParseAnswer<PluginPackage> {
  if (!isFields(sent)) return refused('the package is not a JSON object')
  // The format comes before the version, because the version number means nothing for another kind
  // of document.
  if (sent.corvane !== PLUGIN_PACKAGE_FORMAT)
    return refused('corvane: must be "plugin" (this is not a Corvane plugin package)')
  if (sent.version !== PLUGIN_PACKAGE_VERSION)
    return refused(`version: ${plain(sent.version)} is not read here; this build reads version 1`)

  const check = new Checker()
  // The manifest must be read before the commands, whose ids are checked against its id.
  const manifest = readManifest(sent.manifest, check)
  const code = readCode(sent, requireBody, check)
  const commands = readCommands(sent.commands, manifest.id, check)
  const toolpad = fields(sent.toolpad)
  if (sent.toolpad !== undefined && !toolpad) check.note('toolpad', 'must be an object')
  const contributes = readContributes(sent.contributes, requireBody, check.problems)

  if (check.problems.length > 0) return { ok: false, problems: check.problems }
  const value = withoutGaps<PluginPackage>({
    corvane: PLUGIN_PACKAGE_FORMAT,
    version: PLUGIN_PACKAGE_VERSION,
    manifest,
    ...code,
    commands,
    toolpad: toolpad && filledLook(lookOf(toolpad)),
    contributes,
  })
  return { ok: true, value }
}

function readManifest(value: unknown, check: Checker): PluginPackage['manifest'] {
  const sent = fieldsOf(value)
  const id = text(sent.id) ?? ''
  const name = text(sent.name) ?? ''
  if (isFields(value)) {
    // Gets the id as sent, not the text fallback, so that the message can say "got undefined".
    check.pluginId('manifest.id', sent.id)
    if (!name.trim()) check.note('manifest.name', 'required')
  } else check.note('manifest', 'must be an object (the Apps & Plugins manifest)')
  // Fields that are not known here stay in the manifest, unlike those at the top of the package.
  return { ...sent, id, name }
}

function readCode(sent: Fields, requireBody: boolean, check: Checker): PluginCode {
  const body = filled(sent.body)
  // Trimmed and then tested for content, so an entry of one blank is noted twice: as no file name
  // and, without a body, as missing code.
  const entry = filled(text(sent.entry)?.trim())
  // Unlike body and entry, an empty `ui` is kept.
  const ui = text(sent.ui)
  if (sent.body !== undefined && typeof sent.body !== 'string') check.note('body', 'must be a string')
  if (sent.entry !== undefined && !entry) check.note('entry', 'must be a file name')
  if (entry && !isRelativeFile(entry))
    check.note('entry', `${NEXT_TO_PACKAGE} (no scheme, no leading slash, no ..)`)
  if (!body && !entry) check.note('body or entry', 'the plugin needs code')
  checkBody('body', body, requireBody, check)
  if (sent.ui !== undefined && ui === undefined) check.note('ui', 'must be a string')
  return { body, entry, ui }
}

function readCommands(value: unknown, pluginId: string, check: Checker): PluginCommand[] {
  const commands: PluginCommand[] = []
  // Without a list to go through, the result stays empty; commands may also be missing altogether.
  boundedList('commands', value, PLUGIN_LIMITS.commands, check)?.forEach((entry, index) => {
    const id = text(fieldsOf(entry).id)
    const title = text(fieldsOf(entry).title)?.trim()
    // Without an id in the manifest the prefix is not checked, since that lack is a problem of its
    // own. Titles are trimmed before they are cut, so leading blanks do not use up the 60
    // characters.
    if (id === undefined || !title) check.note(`commands[${index}]`, 'needs id and title')
    else if (pluginId && !id.startsWith(`${pluginId}.`))
      check.note(`commands[${index}].id`, `must start with "${pluginId}."`)
    else commands.push({ id, title: title.slice(0, CUT_AT.commandTitle) })
  })
  return commands
}
