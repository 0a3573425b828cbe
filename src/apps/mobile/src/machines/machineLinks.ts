import type { ThreadRow } from '../agents/threads'
import { links } from '../controls/frame/links'

const AGENTS = ['claude', 'codex']

/** Where a thread of a machine is opened: a conversation as a task, a shell in its terminal. */
export function threadHref(node: string, { chat, id, workspaceId: ws, agent, shellSid }: ThreadRow): string {
  if (chat) return links.task({ kind: 'session', node, ws, sid: id, agent })
  return links.term({ node, ws, cmd: AGENTS.includes(agent) ? agent : 'shell', sid: shellSid ?? id })
}
