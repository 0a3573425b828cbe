import type { ThreadRow } from '../agents/threads'
import { links } from '../controls/frame/links'

const AGENTS = ['claude', 'codex']

/** Where a thread of a machine is opened: a conversation as a task, a shell in its terminal. */
export function threadHref(node: string, thread: ThreadRow, title?: string): string {
  const { chat, id, workspaceId: ws, agent, shellSid } = thread
  if (chat) return links.task({ kind: 'session', node, ws, sid: id, agent, title })
  return links.term({ node, ws, cmd: AGENTS.includes(agent) ? agent : 'shell', sid: shellSid || id })
}

/** A conversation and the shell that it runs in may share their id. */
export const threadKey = ({ workspaceId, chat, id }: ThreadRow): string =>
  `${chat ? 'chat' : 'shell'} ${workspaceId} ${id}`
