import type { NodeRecord } from '@corvane/core/machines/nodes'

type MachineDoor = 'shell' | 'claude' | 'codex'

type Workspaces = readonly { id: string }[] | undefined

/** What can be opened in a terminal: a shell, and the agents that are signed in. */
export const machineDoors = (providers: NodeRecord['providers']): MachineDoor[] => [
  'shell',
  ...(['claude', 'codex'] as const).filter((agent) => providers?.[agent]?.authenticated === true),
]

/** The chosen workspace while it is listed, else the first; empty for the whole machine. */
export const doorWorkspace = (workspaces: Workspaces, chosen: string | null): string =>
  (workspaces?.find(({ id }) => id === chosen) ?? workspaces?.[0])?.id ?? ''

export const showsWorkspacePicker = (workspaces: Workspaces): boolean => (workspaces?.length ?? 0) > 1
