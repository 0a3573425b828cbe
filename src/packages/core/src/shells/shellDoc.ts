// A shell is a person's own arrangement of the work window. Its phone part is a pult.

export const SHELL_DOC_FORMAT = 'shell'
export const SHELL_DOC_VERSION = 2

/** `docBytes` and `shellsPerAccount` are for the side that stores documents; the reader enforces the others. */
export const SHELL_LIMITS = {
  idMax: 32,
  nameMax: 40,
  descMax: 200,
  iconMax: 32,
  tools: 64,
  groups: 16,
  plugins: 32,
  tiles: 24,
  docBytes: 65_536,
  shellsPerAccount: 50,
} as const

export const TOOL_KINDS = ['builtin', 'link', 'worker', 'app'] as const
export const SIDE_PANELS = [
  'files',
  'docs',
  'projects',
  'git',
  'library',
  'services',
  'scroll',
  'shell',
  'qa',
  'agents',
  'search',
  'terminals',
] as const
export const DOCK_TABS = ['chat', 'terminal', 'vim'] as const
export const SHELL_TARGETS = ['desktop', 'mobile', 'both'] as const
export const RESERVED_SHELL_IDS: readonly string[] = ['plugins', 'base', 'ide', 'design', 'office', 'new']
export const TILE_KINDS = ['action', 'status', 'boko', 'machine'] as const
export const TILE_SIZES = ['s', 'm', 'l'] as const
/** The sources that an editor offers; the reader accepts any. */
export const STATUS_SOURCES = ['machine', 'focus', 'runs', 'agi', 'notifications', 'calendar'] as const

export interface ToolpadTool {
  id: string
  kind: (typeof TOOL_KINDS)[number]
  name: string
  /** Of a link or a worker. */
  url?: string
  group: string | null
  pinned: boolean
  glyph?: string
  icon?: string
}

export interface ToolpadGroup {
  id: string
  name: string
  collapsed: boolean
}

export interface Toolpad {
  tools: ToolpadTool[]
  groups: ToolpadGroup[]
  /** The top level: ids of tools and groups, and "div" for a divider. */
  order: string[]
}

export interface ShellDock {
  tabs: (typeof DOCK_TABS)[number][]
  open: boolean
  active?: (typeof DOCK_TABS)[number]
}

export type TileContent =
  | { kind: 'action'; tool?: string; command?: string }
  | { kind: 'status'; source: string }
  | { kind: 'boko'; placeholder?: string }
  | { kind: 'machine' }

export type PultTile = {
  id: string
  label?: string
  icon?: string
  /** Small unless given. */
  size?: (typeof TILE_SIZES)[number]
} & TileContent

export interface MobilePart {
  /** Ids of the toolpad's tools. */
  tools: string[]
  tiles: PultTile[]
}

export interface ShellDoc {
  corvane: typeof SHELL_DOC_FORMAT
  version: typeof SHELL_DOC_VERSION
  id: string
  name: string
  icon?: string
  desc?: string
  extends?: string
  targets: (typeof SHELL_TARGETS)[number]
  toolpad: Toolpad
  panel?: (typeof SIDE_PANELS)[number] | null
  dock?: ShellDock
  home?: string
  plugins: string[]
  mobile?: MobilePart
  theme?: string
  /** Free for the side that stores the document. */
  meta?: Record<string, unknown>
  updatedAt?: number
}

export function shellSlug(name: string): string {
  const slug = name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-/, '')
    .slice(0, SHELL_LIMITS.idMax)
    .replace(/-$/, '')
  return RESERVED_SHELL_IDS.includes(slug) ? `my-${slug}` : slug || 'shell'
}

/** An empty shell. It is not checked until it is next read. */
export const newShellDoc = (name: string, id = shellSlug(name)): ShellDoc => ({
  corvane: SHELL_DOC_FORMAT,
  version: SHELL_DOC_VERSION,
  id,
  name: name.trim() || id,
  targets: 'desktop',
  toolpad: { tools: [], groups: [], order: [] },
  dock: { tabs: [...DOCK_TABS], open: true, active: 'chat' },
  plugins: [],
})

/** The tools that the phone part names, in its order. */
export function mobileTools({ targets, mobile, toolpad }: ShellDoc): ToolpadTool[] {
  if (targets === 'desktop' || !mobile) return []
  return mobile.tools.flatMap((id) => toolpad.tools.find((tool) => tool.id === id) ?? [])
}
