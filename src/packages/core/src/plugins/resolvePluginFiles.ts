import { type Fields, isFields, parseJson } from '../json'
import { Checker } from '../shells/checker'
import type { ParseAnswer } from '../shells/parseShellDoc'
import { parsePluginPackage } from './parsePluginPackage'
import type { Contribution, PluginCode, PluginContributes, PluginPackage, PluginView } from './pluginPackage'

/** Gives the text of a file next to the package, or nothing when there is none. */
export type ReadPluginFile = (name: string) => Promise<string | null | undefined>

/** The package with the content of every file that it names. Files are read one at a time, and all are tried. */
export async function resolvePluginFiles(
  sent: unknown,
  read: ReadPluginFile,
): Promise<ParseAnswer<PluginPackage>> {
  const parsed = parsePluginPackage(sent)
  if (!parsed.ok) return parsed
  const check = new Checker()

  async function textOf(label: string, name: string): Promise<string | undefined> {
    const content = await Promise.resolve(name)
      .then(read)
      .catch(() => null)
    return content ?? check.note(label, `the file ${name} is not there`)
  }

  async function withBody<Code extends PluginCode>(label: string, code: Code): Promise<Code> {
    if (code.body || !code.entry) return code
    const body = await textOf(label, code.entry)
    return { ...code, body, entry: undefined }
  }

  async function documentIn(label: string, name: string): Promise<Fields | undefined> {
    const content = await textOf(label, name)
    if (content === undefined) return undefined
    const value = parseJson(content)
    if (isFields(value)) return value
    return check.note(label, `${name} is not ${value === undefined ? 'valid JSON' : 'a JSON object'}`)
  }

  async function documents(path: string, entries: Contribution[]): Promise<Fields[]> {
    const taken: Fields[] = []
    for (const [index, entry] of entries.entries()) {
      const found = typeof entry === 'string' ? await documentIn(`${path}[${index}]`, entry) : entry
      if (found) taken.push(found)
    }
    return taken
  }

  async function viewsWithBodies(entries: PluginView[]): Promise<PluginView[]> {
    const taken: PluginView[] = []
    for (const view of entries) taken.push(await withBody(`view ${view.id}`, view))
    return taken
  }

  const contributionsOf = async ({ views, shells, toolsets }: PluginContributes) => ({
    views: views && (await viewsWithBodies(views)),
    shells: shells && (await documents('contributes.shells', shells)),
    toolsets: toolsets && (await documents('contributes.toolsets', toolsets)),
  })

  const plugin = await withBody('entry', parsed.value)
  const contributes = plugin.contributes && (await contributionsOf(plugin.contributes))
  if (check.problems.length > 0) return { ok: false, problems: check.problems }
  return parsePluginPackage({ ...plugin, entry: undefined, contributes }, { requireBody: true })
}
