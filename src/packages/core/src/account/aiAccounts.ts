import type { NodeRecord } from '../machines/nodes'

/** A way to reach a model: the person's own key, or a tool that is signed in on one of their machines. */
export interface AiAccount {
  key: string
  provider: string
  title: string
  /** A key's name, which may be empty; a tool's machine. */
  label: string
  /** These three only for one of several accounts of a tool. */
  account?: string
  accountLabel?: string
  accountId?: string
  reach: 'person' | 'machine'
  machine?: { id: string; name: string; online: boolean }
  ready: boolean
}

const KEY_MAKERS = new Map([
  ['anthropic', 'Anthropic'],
  ['openai', 'OpenAI'],
  ['google', 'Google'],
  ['xai', 'xAI'],
])

const TOOL_TITLES = { claude: 'Claude', codex: 'Codex', gemini: 'Gemini', grok: 'Grok' }

/** Reads the label of a vault item, such as "AI key (openai) · work". */
export function aiKeyFromLabel(label: string | null | undefined): { provider: string; name: string } | null {
  const [, provider, name = ''] =
    /^AI key \(([a-z0-9_-]+)\)(?: ·(?: (.*))?)?$/.exec(label?.trim() ?? '') ?? []
  return provider ? { provider, name: name.trim() } : null
}

function keyAccount(label: string | null | undefined, position: number): AiAccount[] {
  const found = aiKeyFromLabel(label)
  if (!found) return []
  const { provider, name } = found
  const title = `${KEY_MAKERS.get(provider) ?? provider} key`
  return [{ key: `k:${provider}:${position}`, provider, title, label: name, reach: 'person', ready: true }]
}

function toolAccounts({ id, name, online, providers }: NodeRecord): AiAccount[] {
  const machine = { id, name: name || id, online }
  return Object.entries(TOOL_TITLES).flatMap(([provider, title]) => {
    const tool = providers?.[provider]
    if (!tool?.installed) return []
    const key = `m:${id}:${provider}`
    const entry: AiAccount = {
      key,
      provider,
      title,
      label: machine.name,
      reach: 'machine',
      machine,
      ready: tool.authenticated === true,
    }
    if (!tool.accounts?.length) return [entry]
    return tool.accounts.map((account) => ({
      ...entry,
      key: `${key}:${account.id}`,
      account: account.label,
      accountLabel: account.label,
      accountId: account.id,
      ready: account.authenticated,
    }))
  })
}

/** The keys among the vault's labels, then the tools of the approved machines. */
export const personAiAccounts = (
  devices: readonly NodeRecord[],
  labels: readonly (string | null | undefined)[],
): AiAccount[] => [
  ...labels.flatMap(keyAccount),
  ...devices.filter(({ status = 'approved' }) => status === 'approved').flatMap(toolAccounts),
]

export function accountReach(
  { reach, ready, machine, title }: AiAccount,
  thisMachineId?: string | null,
): { usable: boolean; words: string } {
  if (reach === 'person' || !machine) return { usable: true, words: 'your own key, works on every device' }
  if (!ready) return { usable: false, words: `installed on ${machine.name}, sign in to ${title} there` }
  if (machine.id === thisMachineId) return { usable: true, words: 'on this computer' }
  return machine.online
    ? { usable: true, words: `lives on ${machine.name}, used through it` }
    : { usable: false, words: `lives on ${machine.name}, which is offline now` }
}

export type AccountRoute =
  | { kind: 'own-key'; provider: string; key: string }
  | { kind: 'local' | 'relay'; provider: string; machineId: string; accountId?: string }
  | {
      kind: 'unavailable'
      reason: 'sign-in-required' | 'host-missing' | 'account-id-missing' | 'host-offline'
    }

export function planAccountRoute(account: AiAccount, thisMachineId?: string | null): AccountRoute {
  const { provider, key, machine } = account
  if (!account.ready) return { kind: 'unavailable', reason: 'sign-in-required' }
  if (account.reach === 'person') return { kind: 'own-key', provider, key }
  if (!machine?.id) return { kind: 'unavailable', reason: 'host-missing' }
  const accountId = account.accountId?.trim()
  // Without its id, the request would go to whichever account the tool takes by default.
  if ((account.account || account.accountLabel) && !accountId)
    return { kind: 'unavailable', reason: 'account-id-missing' }
  const kind = machine.id === thisMachineId ? 'local' : 'relay'
  if (kind === 'relay' && !machine.online) return { kind: 'unavailable', reason: 'host-offline' }
  return { kind, provider, machineId: machine.id, ...(accountId && { accountId }) }
}
