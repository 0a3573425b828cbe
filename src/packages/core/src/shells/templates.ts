/*
 * Builds new shell documents from a handful of ready-made arrangements. `shellFromTemplate` starts
 * from an empty desktop shell and lays the fields of the chosen template over it, so a template
 * gives only what differs. The descriptions for a chooser and the contents are kept apart and are
 * joined only by the template id. Group and tool ids are written as plain texts in several places
 * of a template and have to agree.
 */
import {
  SHELL_DOC_FORMAT,
  SHELL_DOC_VERSION,
  type ShellDoc,
  type ToolpadGroup,
  type ToolpadTool,
} from './shellDoc'

/**
 * Of these fields only `icon` passes into a new shell; its name and id come from the caller.
 */
export interface ShellTemplate {
  id: string
  name: string
  desc: string
  icon: string
}

/**
 * An id here needs a case of the same spelling in `contentsOf`, or it gives an empty shell, as
 * `blank` does.
 */
export const SHELL_TEMPLATES: readonly ShellTemplate[] = [
  { id: 'blank', name: 'Blank', desc: 'An empty toolpad: add every tool yourself', icon: 'layers' },
  {
    id: 'starter',
    name: 'Starter',
    desc: 'Code, chats and agents, the doors people reach for first',
    icon: 'layers',
  },
  {
    id: 'deep-code',
    name: 'Deep code',
    desc: 'Code and projects, files open, terminal and Vim in the dock',
    icon: 'code',
  },
  {
    id: 'calls',
    name: 'Calls',
    desc: 'Chats, the board and BOKO at hand, a phone pult included',
    icon: 'phone',
  },
  {
    id: 'watch-agents',
    name: 'Watch agents',
    desc: 'Agents and the canvas in one pill, the board and machines',
    icon: 'bolt',
  },
]

/**
 * With a group, the tool is reached through that group's entry in `order`; without one, its own id
 * has to be listed there.
 */
const tool = (id: string, name: string, group: string | null = null): ToolpadTool => ({
  id,
  kind: 'builtin',
  name,
  group,
  pinned: false,
})
const group = (id: string, name: string): ToolpadGroup => ({ id, name, collapsed: false })

const codeTool = () => tool('door:code', 'Code, Git, Delivery')
/**
 * Both tools point at the group `talk`, so a template that uses them must declare a group with
 * that id.
 */
const talkTools = () => [tool('door:chats', 'Chats', 'talk'), tool('door:agents', 'Agents', 'talk')]

/** Made anew for each shell, so that editing one never changes the next. */
function contentsOf(template: string): Partial<ShellDoc> {
  switch (template) {
    case 'starter':
      // `order` has two entries for three tools, because `talk` stands for the two in it. No dock
      // is given, so the document has none.
      return {
        toolpad: {
          tools: [codeTool(), ...talkTools()],
          groups: [group('talk', 'Talk')],
          order: ['door:code', 'talk'],
        },
        panel: 'projects',
      }
    case 'deep-code':
      return {
        toolpad: {
          tools: [codeTool(), tool('door:projects', 'Projects')],
          groups: [],
          order: ['door:code', 'door:projects'],
        },
        panel: 'files',
        dock: { tabs: ['terminal', 'vim'], open: true, active: 'terminal' },
      }
    case 'calls':
      // `targets` replaces the desktop default; without it the reader would drop the phone part.
      // Tools named under `mobile` must be among those of the toolpad, as `door:chats` and `board`
      // are.
      return {
        targets: 'both',
        toolpad: {
          tools: [...talkTools(), tool('board', 'Board')],
          groups: [group('talk', 'Talk')],
          order: ['talk', 'div', 'board'],
        },
        panel: 'agents',
        dock: { tabs: ['chat', 'terminal'], open: true, active: 'chat' },
        mobile: {
          tools: ['door:chats', 'board'],
          tiles: [
            { id: 'ask', kind: 'boko', label: 'Ask BOKO', placeholder: 'What should I say next?', size: 'm' },
            { id: 'machine', kind: 'machine', size: 's' },
            { id: 'focus', kind: 'status', label: 'Focus', source: 'focus', size: 's' },
          ],
        },
      }
    case 'watch-agents':
      // The dock starts closed, with `terminal` as the tab that is active once it opens.
      return {
        toolpad: {
          tools: [
            tool('door:agents', 'Agents', 'watch'),
            tool('canvas', 'Canvas', 'watch'),
            tool('board', 'Board'),
            tool('door:computers', 'Machines'),
          ],
          groups: [group('watch', 'Watch')],
          order: ['watch', 'div', 'board', 'door:computers'],
        },
        panel: 'agents',
        dock: { tabs: ['terminal', 'chat'], open: false, active: 'terminal' },
      }
    default:
      // Nothing is laid over the base, so the empty toolpad and the desktop target stay.
      return {}
  }
}

/** A template that is not known gives a blank shell. It is not checked until it is next read. */
export const shellFromTemplate = (template: string, name: string, id: string): ShellDoc => ({
  corvane: SHELL_DOC_FORMAT,
  version: SHELL_DOC_VERSION,
  id,
  name,
  icon: SHELL_TEMPLATES.find((known) => known.id === template)?.icon ?? 'layers',
  targets: 'desktop',
  toolpad: { tools: [], groups: [], order: [] },
  plugins: [],
  ...contentsOf(template),
})
