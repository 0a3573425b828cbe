import type { ChatProject, ChatRecord } from '../../chat/history'

/** Every chat, or those of one project; null stands for no project. */
export type ProjectFilter = 'all' | { projectId: string | null }

export const isIn = (filter: ProjectFilter, { projectId }: { projectId?: string | null }): boolean =>
  filter === 'all' || filter.projectId === (projectId ?? null)

export interface ChatGroup {
  /** "gone" gathers the chats of projects that no longer exist. */
  project: ChatProject | 'none' | 'gone'
  chats: ChatRecord[]
}

/** The chats that pass the filter and the search, by project; no group is empty. */
export function chatGroups(
  chats: readonly ChatRecord[],
  projects: readonly ChatProject[],
  filter: ProjectFilter,
  search: string,
): ChatGroup[] {
  const wanted = search.trim().toLowerCase()
  const byId = new Map(projects.map((project) => [project.id, project]))
  const groups = new Map(
    (['none', ...projects, 'gone'] as const).map((project) => [project, [] as ChatRecord[]]),
  )
  for (const chat of chats) {
    const project = chat.projectId ? byId.get(chat.projectId) : undefined
    if (!isIn(filter, chat) || !`${chat.title} ${project?.title ?? ''}`.toLowerCase().includes(wanted))
      continue
    groups.get(project ?? (chat.projectId ? 'gone' : 'none'))?.push(chat)
  }
  return [...groups].map(([project, chats]) => ({ project, chats })).filter((group) => group.chats.length > 0)
}

/** Where a chat runs and with what. */
export function executionWords({ execution }: ChatRecord): string[] {
  if (execution?.target === 'node') return ['node', execution.nodeProvider, execution.nodeModel]
  return execution?.target === 'cloud' ? ['cloud', execution.cloudModel] : [execution?.target ?? 'auto']
}
