import type { Fields } from '../json'

// A plugin is a small tool that runs inside a shell. Its package is the one JSON object in which it travels.

export const PLUGIN_PACKAGE_FORMAT = 'plugin'
export const PLUGIN_PACKAGE_VERSION = 1

/** `packageBytes` and `pluginsPerAccount` are for the side that stores packages; the reader enforces the others. */
export const PLUGIN_LIMITS = {
  packageBytes: 262_144,
  commands: 16,
  pluginsPerAccount: 32,
  contributes: 8,
} as const

/** Longer texts are cut to these lengths without a word. */
export const CUT_AT = { commandTitle: 60, viewTitle: 40, icon: 32, glyph: 2 } as const

export interface PluginCode {
  /** Program text that registers itself. */
  body?: string
  /** The file next to the package that holds the body. */
  entry?: string
  /** The markup that its root starts with. */
  ui?: string
}

export interface PluginLook {
  icon?: string
  glyph?: string
}

export interface PluginView extends PluginCode, PluginLook {
  id: string
  title: string
}

/** A document itself, or the name of the file next to the package that holds it. */
export type Contribution = Fields | string

export interface PluginContributes {
  toolsets?: Contribution[]
  shells?: Contribution[]
  views?: PluginView[]
}

export interface PluginCommand {
  /** Begins with the plugin's id and a dot. */
  id: string
  title: string
}

export interface PluginPackage extends PluginCode {
  corvane: typeof PLUGIN_PACKAGE_FORMAT
  version: typeof PLUGIN_PACKAGE_VERSION
  /** Its other fields are the business of the plugin's host. */
  manifest: Fields & { id: string; name: string }
  commands: PluginCommand[]
  toolpad?: PluginLook
  contributes?: PluginContributes
}
