import type { ThreadRow } from '../agents/threads'

const AGENTS = ['claude', 'codex']

const encode = encodeURIComponent

export const machineHref = (node: string): string => `/machine?node=${encode(node)}`

/** Where a thread of a machine is opened: a conversation as a task, a shell in its terminal. */
export function threadHref(node: string, { chat, id, workspaceId, agent, shellSid }: ThreadRow): string {
  const place = `node=${encode(node)}&ws=${encode(workspaceId)}`
  if (chat) return `/task?kind=session&${place}&sid=${encode(id)}&agent=${encode(agent)}`
  const command = AGENTS.includes(agent) ? agent : 'shell'
  return `/term?${place}&cmd=${command}&sid=${encode(shellSid ?? id)}`
}
