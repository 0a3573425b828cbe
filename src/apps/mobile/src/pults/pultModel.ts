/*
 * Turns shell documents into what the phone can show: the account's pults, their rows of tiles and
 * the target of each press. An action tile leads to a tool of its document or to a command, and
 * the route tables turn these into a route. A web link becomes a `url` target, and what has no
 * match ends as `desktop`. Nothing here navigates; the screen acts on the target it gets back.
 */
import { field, rows } from '@corvane/core/read'
import { parseShellDoc } from '@corvane/core/shells/parseShellDoc'
import { mobileTools, type PultTile, type ShellDoc, type ToolpadTool } from '@corvane/core/shells/shellDoc'

/** Where a tile or a chip leads; "desktop" is what exists only on the computer. */
export type PultTarget = { kind: 'route'; href: string } | { kind: 'url'; url: string } | { kind: 'desktop' }

export type TileOf<Kind extends PultTile['kind']> = Extract<PultTile, { kind: Kind }>

/**
 * The keys serve as the tool ids, their order and the phone's own tool list. Each needs an entry
 * in `TOOL_ROUTES`, or its chip would only show the notice about the computer.
 */
const PHONE_TOOLS = { 'door:chats': 'Chats', 'door:agents': 'Agents', shell: 'Terminal', board: 'Board' }

/** The pult that every person has. */
export const PHONE_PULT: ShellDoc = {
  corvane: 'shell',
  version: 2,
  id: 'phone',
  name: 'Phone',
  icon: 'phone',
  desc: 'BOKO, the machine, runs and what is waiting',
  targets: 'mobile',
  toolpad: {
    tools: Object.entries(PHONE_TOOLS).map(([id, name]) => ({
      id,
      kind: 'builtin',
      name,
      group: null,
      pinned: false,
    })),
    groups: [],
    order: Object.keys(PHONE_TOOLS),
  },
  plugins: [],
  mobile: {
    tools: Object.keys(PHONE_TOOLS),
    tiles: [
      { id: 'ask', label: 'Ask BOKO', size: 'm', kind: 'boko', placeholder: 'What should I do next?' },
      { id: 'machine', size: 's', kind: 'machine' },
      { id: 'runs', label: 'Runs', size: 's', kind: 'status', source: 'runs' },
      { id: 'waiting', label: 'Waiting for you', size: 's', kind: 'status', source: 'notifications' },
      { id: 'agents', label: 'Agents', size: 's', kind: 'action', tool: 'door:agents' },
      { id: 'terminal', label: 'Terminal', size: 'm', kind: 'action', tool: 'shell' },
    ],
  },
}

/**
 * A Map answers only for its own keys: `constructor` gives undefined here, where a plain object
 * would give an inherited function.
 */
export const TOOL_ROUTES: ReadonlyMap<string, string> = new Map([
  ['door:chats', '/'],
  ['door:agents', '/tasks'],
  ['door:computers', '/machines'],
  ['door:space', '/space'],
  ['door:work', '/tasks'],
  ['door:projects', '/files'],
  ['door:code', '/files'],
  ['board', '/board'],
  ['canvas', '/space'],
  ['shell', '/runs'],
  ['run', '/runs'],
  ['search', '/switch'],
  ['myboko', '/'],
  ['boko-focus', '/'],
  ['capture', '/capture'],
  ['qa', '/zavivedod'],
])

/**
 * Asked only for an action tile that names no tool.
 */
export const COMMAND_ROUTES: ReadonlyMap<string, string> = new Map([
  ['new-task', '/new-task'],
  ['task.new', '/new-task'],
  ['terminal', '/runs'],
  ['open-terminal', '/runs'],
  ['zavivedod', '/zavivedod'],
  ['machines', '/machines'],
  ['todo', '/todo'],
  ['calendar', '/calendar'],
])

/**
 * Undefined marks a document that is to be left out of the list, so one unsound shell does not
 * cost the person the others.
 */
function pultOf(sent: unknown): ShellDoc | undefined {
  const read = parseShellDoc(sent)
  // The reader keeps a phone part only where it is meant for the phone, and refuses an empty one.
  return read.ok && read.value.mobile ? read.value : undefined
}

/** The pults among the account's shell documents. */
export const pultShells = field('shells', rows(pultOf))

export const pultTools = mobileTools

const routeOrDesktop = (href?: string): PultTarget => (href ? { kind: 'route', href } : { kind: 'desktop' })

export function toolTarget({ kind, id, url = '' }: ToolpadTool): PultTarget {
  if (kind === 'link' && /^https?:\/\//.test(url)) return { kind: 'url', url }
  return routeOrDesktop(kind === 'builtin' ? TOOL_ROUTES.get(id) : undefined)
}

export function actionTarget(doc: ShellDoc, tile: TileOf<'action'>): PultTarget {
  if (!tile.tool) return routeOrDesktop(COMMAND_ROUTES.get(tile.command ?? ''))
  const tool = doc.toolpad.tools.find(({ id }) => id === tile.tool)
  return tool ? toolTarget(tool) : { kind: 'desktop' }
}

/**
 * A tile without a size counts as small.
 */
const isSmall = ({ size = 's' }: PultTile) => size === 's'

/** Two small tiles that follow each other share a row; every other tile has its own. */
export function tileRows(tiles: readonly PultTile[]): PultTile[][] {
  const laid: PultTile[][] = []
  for (const tile of tiles) {
    const last = laid.at(-1)
    // The length check keeps a third small tile out: s, s, s become rows of 2 and 1. The size
    // check keeps a small tile from joining a large one: l, s, s become rows of 1 and 2.
    if (isSmall(tile) && last?.length === 1 && last.every(isSmall)) last.push(tile)
    else laid.push([tile])
  }
  return laid
}
