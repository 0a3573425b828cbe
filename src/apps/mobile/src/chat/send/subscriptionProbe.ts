import { fleetSource } from '@corvane/core/agents/runs'
import { companionStatus } from '@corvane/core/machines/companion'
import { workspaceReader } from '@corvane/core/machines/workspaces'
import { isAbort } from '@corvane/core/peer'
import { oneOf } from '@corvane/core/read'
import { type NodeProvider, PROVIDER_NAMES, WHERE_PROVIDERS } from '../../chatTarget/chatModels'
import { providerReady } from '../../chatTarget/resolveWhere'
import { getDataPort } from '../../data/port/currentPort'
import { relayBase, relayFetch, relayToken } from '../../data/relay'
import { withDeadline } from '../../service/deadline'
import { onOwnerChange, ownerScope } from '../../session/ownerScope'
import { runOnMachine, type SubscriptionTalk } from './subscriptionTalk'

const READY_FOR_MS = 60_000

/** The name of each tool in the names of a runner's drivers, and in those of its output formats. */
const STEMS: Record<NodeProvider, string> = {
  claude: 'claude',
  codex: 'codex',
  gemini: 'google',
  grok: 'grok',
}

export interface NotReady {
  reason:
    | 'no_machine'
    | 'offline'
    | 'asleep'
    | 'work_machine'
    | 'no_workspace'
    | 'ambiguous_workspace'
    | 'no_cli'
  nodeId: string | null
  canWake: boolean
}

export type SubscriptionProbe = { reason: 'ok'; talk: SubscriptionTalk } | NotReady

export interface ProbeOptions {
  /** Without one, the machine's local agent or the first tool that is ready. */
  provider?: NodeProvider
  model?: string
  workspaceId?: string | null
}

let ready: { key: string; at: number; talk: SubscriptionTalk } | null = null

export function forgetSubscriptionProbe(): void {
  ready = null
}

onOwnerChange(forgetSubscriptionProbe)

/** Whether a machine can answer the chat now, and why not. Never rejects; a yes holds for a minute. */
export async function probeSubscription(
  nodeId: string | null | undefined,
  options: ProbeOptions = {},
): Promise<SubscriptionProbe> {
  if (!nodeId) return { reason: 'no_machine', nodeId: null, canWake: false }
  const key = [nodeId, options.provider ?? 'auto', options.model ?? '', options.workspaceId ?? ''].join(':')
  if (ready?.key === key && Date.now() - ready.at < READY_FOR_MS) return { reason: 'ok', talk: ready.talk }

  const mine = ownerScope()
  const found = await probe(nodeId, options)
  const forget = () => {
    if (ready?.key === key) ready = null
  }
  if (found.reason !== 'ok') {
    forget()
    return found
  }
  const talk = forgetOnFailure(found.talk, forget)
  if (!mine.ended) ready = { key, at: Date.now(), talk }
  return { reason: 'ok', talk }
}

/** After a failed run the next message probes again; an abort says nothing about the machine. */
const forgetOnFailure = ({ label, run }: SubscriptionTalk, forget: () => void): SubscriptionTalk => ({
  label,
  run: (...question) =>
    run(...question).catch((error) => {
      if (!isAbort(error)) forget()
      throw error
    }),
})

export async function subscriptionTalk(
  nodeId: string | null | undefined,
  options?: ProbeOptions,
): Promise<SubscriptionTalk | null> {
  const found = await probeSubscription(nodeId, options)
  return found.reason === 'ok' ? found.talk : null
}

const answerOf = <T>(request: () => Promise<T>) => withDeadline(request).catch(() => null)

/** What AI tools the machine has: null when it cannot say, "late" when it has not answered in time. */
const toolsOf = (base: string) =>
  withDeadline(() => companionStatus(base, relayToken(), {}, relayFetch)).catch((failure) =>
    failure?.message === 'connection_timeout' ? ('late' as const) : null,
  )

async function listed(nodeId: string) {
  const listing = await answerOf(() => getDataPort().nodes.list())
  return listing?.devices.find(({ id }) => id === nodeId)
}

async function probe(
  nodeId: string,
  { provider, model, workspaceId }: ProbeOptions,
): Promise<SubscriptionProbe> {
  const base = relayBase(nodeId)
  const no = (reason: NotReady['reason'], canWake = false): NotReady => ({ reason, nodeId, canWake })
  const [companion, workspaces, node] = await Promise.all([
    toolsOf(base),
    answerOf(() => workspaceReader(base, relayToken(), relayFetch).listWorkspaces()),
    listed(nodeId),
  ])
  if (!workspaces) {
    // The list may date from before the machine went silent: ask once more.
    const now = await listed(nodeId)
    if (!now || now.online) return no('offline')
    return no(now.state === 'asleep' ? 'asleep' : 'offline', now.canWake === true)
  }
  if (!node) return no('offline')
  if (node.privacy === 'work') return no('work_machine')
  if (workspaces.length === 0) return no('no_workspace')
  const [workspace, another] = workspaceId ? workspaces.filter(({ id }) => id === workspaceId) : workspaces
  if (!workspace || (another && !workspaceId)) return no('ambiguous_workspace')

  // Too slow an answer does not mean that the tool is missing.
  if (companion === 'late') return no('offline')

  const plan = {
    runs: () => fleetSource(base, relayToken(), relayFetch),
    nodeId,
    workspaceId: workspace.id,
    model,
  }
  if (!provider && companion?.localAgent) {
    const run = runOnMachine({ ...plan, driver: 'opencode-local-chat', dialect: 'opencode' })
    return { reason: 'ok', talk: { label: 'OpenCode + Ollama · this Mac · no cloud quota', run } }
  }
  const providers = companion?.agents
  const tool = (provider ? [provider] : WHERE_PROVIDERS).find((one) => providerReady({ providers }, one))
  if (!tool) return no('no_cli')
  const stem = STEMS[tool]
  const run = runOnMachine({ ...plan, driver: `${stem}-chat`, olderDriver: `${stem}-cli`, dialect: stem })
  return { reason: 'ok', talk: { label: subscriptionLabel(tool, providers?.[tool]?.authMethod, model), run } }
}

/**
 * Such as "Claude Code · sonnet · subscription". When the first argument names no tool, it is the way of signing in to
 * Claude Code, and the second the model.
 */
export function subscriptionLabel(provider?: string, authMethod?: string, model?: string): string {
  const tool = oneOf(...WHERE_PROVIDERS)(provider ?? 'claude')
  if (!tool) return subscriptionLabel('claude', provider, authMethod)
  const paidBy = authMethod && (/api[_-]?key/i.test(authMethod) ? 'API key' : 'subscription')
  return [PROVIDER_NAMES[tool], model, paidBy].filter(Boolean).join(' · ')
}
