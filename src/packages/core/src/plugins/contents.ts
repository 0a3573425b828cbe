/*
 * Turns a parsed plugin package into the things a host can show: views as packages of their own,
 * shells as checked documents, tool sets as plain objects, and a short phrase that sums them up.
 * The package itself is left unchanged. `pluginBrings` counts the lists as they stand, so it also
 * counts file names and views without a body, which the other functions pass over or report.
 */
import { type Fields, fieldsOf, isFields } from '../json'
import { type ParseAnswer, parseShellDoc } from '../shells/parseShellDoc'
import type { ShellDoc } from '../shells/shellDoc'
import type { PluginPackage } from './pluginPackage'
import { filledLook } from './rules'

// What an accepted package brings.

export interface PluginBrings {
  /** The plugin has a panel of its own. */
  panel: boolean
  toolsets: number
  shells: number
  views: number
}

const surfaceOf = ({ manifest }: PluginPackage) => fieldsOf(manifest.provides).surface

/**
 * The id is written last, so a `plugin` that the document brought in its own meta cannot win.
 */
const markedBy = ({ manifest }: PluginPackage, meta: unknown) => ({ ...fieldsOf(meta), plugin: manifest.id })

export const viewPluginId = (pluginId: string, viewId: string): string => `${pluginId}.${viewId}`

/** Each view that has a body, as a plugin of its own. */
export function viewPackages(plugin: PluginPackage): PluginPackage[] {
  const { corvane, version, manifest, contributes } = plugin
  // A view opens where its plugin's surface does, and in the panel when the plugin names no place.
  const where = fieldsOf(surfaceOf(plugin)).where ?? 'panel'
  // The plugin's manifest is spread first, so its other fields carry over while id, name and
  // surface become the view's: view `v` titled V of `acme.notes` gives `acme.notes.v` and "Notes:
  // V".
  return (contributes?.views ?? [])
    .filter((view) => view.body)
    .map(({ id, title, body, ui, icon, glyph }) => ({
      corvane,
      version,
      manifest: {
        ...manifest,
        id: viewPluginId(manifest.id, id),
        name: `${manifest.name}: ${title}`,
        provides: { surface: { title, ...(icon && { icon }), where } },
      },
      body,
      ...(ui && { ui }),
      commands: [],
      ...((icon || glyph) && { toolpad: filledLook({ icon, glyph }) }),
    }))
}

/** The contributed shells, each marked as the plugin's. */
export function pluginShells(plugin: PluginPackage): ParseAnswer<ShellDoc[]> {
  // One bad entry refuses all shells, but the loop goes on so that the answer names every problem.
  const shells: ShellDoc[] = []
  const problems: string[] = []
  plugin.contributes?.shells?.forEach((entry, index) => {
    const path = `contributes.shells[${index}]`
    if (typeof entry === 'string') {
      problems.push(`${path}: the file ${entry} was not read`)
      return
    }
    const parsed = parseShellDoc(entry)
    if (parsed.ok) {
      const { updatedAt: _, ...shell } = parsed.value
      shells.push({ ...shell, meta: markedBy(plugin, shell.meta) })
    } else for (const problem of parsed.problems) problems.push(`${path}.${problem}`)
  })
  return problems.length > 0 ? { ok: false, problems } : { ok: true, value: shells }
}

/** The contributed tool sets, each marked as the plugin's. Those that are still file names are passed over. */
export const pluginToolSets = (plugin: PluginPackage): Fields[] =>
  (plugin.contributes?.toolsets ?? [])
    .filter(isFields)
    .map((set) => ({ ...set, meta: markedBy(plugin, set.meta) }))

export function pluginBrings(plugin: PluginPackage): PluginBrings {
  const { toolsets = [], shells = [], views = [] } = plugin.contributes ?? {}
  return {
    panel: Boolean(surfaceOf(plugin)),
    toolsets: toolsets.length,
    shells: shells.length,
    views: views.length,
  }
}

const some = (count: number, noun: string) =>
  count === 0 ? [] : [count === 1 ? `a ${noun}` : `${count} ${noun}s`]

export function bringsWords({ panel, toolsets, shells, views }: PluginBrings): string {
  const things = [...some(toolsets, 'tool pad'), ...some(shells, 'shell'), ...some(views, 'view')]
  // The last thing is taken off to stand after "and": a tool pad, a shell and a view give "a tool
  // pad, a shell" plus "and a view". The panel is mentioned only when there is nothing else.
  const last = things.pop()
  if (!last) return panel ? 'its own panel' : 'nothing to show yet'
  return things.length > 0 ? `${things.join(', ')} and ${last}` : last
}
