import type { AgentCliState } from '@corvane/core/machines/nodes'
import type { Translate } from '../../languages/useT'

const FIRST = ['claude', 'codex', 'gemini']

/** The agent tools of a machine by name, the best known ones first. */
export function orderAgents(agents: Readonly<Record<string, AgentCliState>>): [string, AgentCliState][] {
  const entries = Object.entries(agents)
  const place = (name: string) => (FIRST.includes(name) ? FIRST.indexOf(name) : FIRST.length)
  return entries.sort(([a], [b]) => place(a) - place(b))
}

/** What a machine tells of one agent tool, in a line. */
export function describeAgent(agent: AgentCliState, t: Translate): string {
  if (!agent.installed) return t('conn.notInstalled')
  const { authenticated, authMethod, version, runtime, note } = agent
  const signIn = authenticated
    ? `${t('conn.signedIn')} ${authMethod || t('conn.signedInYes')}`
    : t('conn.signInUnconfirmed')
  return [signIn, version, runtime, note].filter(Boolean).join(' · ')
}
