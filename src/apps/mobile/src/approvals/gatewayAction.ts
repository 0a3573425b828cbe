import {
  type Ask,
  type AskVerdict,
  gatewayFields,
  isFromGateway,
  setGatewayHost,
} from '@corvane/core/approvals/asks'
import type { NodeRecord } from '@corvane/core/machines/nodes'
import { filled } from '@corvane/core/read'
import { asciiHost } from '@corvane/core/text/asciiHost'
import { isInAppPath } from '../controls/frame/links'
import type { StringKey } from '../languages/strings'
import { settings } from '../platform/settings'

export { GATEWAY_HOST, GATEWAY_PREFIX } from '@corvane/core/approvals/asks'
export {
  spelledOut as visibleText,
  spelledOutWords as visibleWords,
} from '@corvane/core/approvals/hiddenText'

if (settings.gatewayHost) setGatewayHost(settings.gatewayHost)

export const WORDS_MAX = 4000

/** What an agent wants to do through the gateway, as facts for the person to read. */
export interface GatewayAction {
  kind: string
  action?: string
  deviceId?: string
  project?: string
  session?: string
  folder?: string
  agent?: string
  /** What will run or be written. */
  run?: string
  extra: { key: string; value: string }[]
}

const RUN_FIELDS = ['command', 'input', 'content', 'preview']
const NAMED_FIELDS = ['kind', 'action', 'deviceId', 'repoId', 'project', 'sid', 'cwd', 'agent', ...RUN_FIELDS]

function textOf(value: unknown): string | undefined {
  if (value === undefined || value === null || value === '') return undefined
  return typeof value === 'string' ? value : JSON.stringify(value)
}

export function readGatewayAction(body: string | null | undefined): GatewayAction | null {
  const sent = gatewayFields(body)
  const kind = filled(sent?.kind)
  if (!sent || !kind) return null
  const factsOf = (keys: string[]) =>
    keys.flatMap((key) => {
      const value = textOf(sent[key])
      return value === undefined ? [] : [{ key, value }]
    })
  const [run, ...alsoRun] = factsOf(RUN_FIELDS)
  return {
    kind,
    action: textOf(sent.action),
    deviceId: textOf(sent.deviceId),
    project: textOf(sent.repoId) ?? textOf(sent.project),
    session: textOf(sent.sid),
    folder: textOf(sent.cwd),
    agent: textOf(sent.agent),
    run: run?.value,
    extra: [
      ...factsOf(kind === 'machine_containers' ? ['action'] : []),
      ...alsoRun,
      ...factsOf(Object.keys(sent).filter((key) => !NAMED_FIELDS.includes(key))),
    ],
  }
}

const VERBS = new Map<string, StringKey>([
  ['terminal', 'ht.do.type'],
  ['machine_run', 'ht.do.run'],
  ['machine_stop', 'ht.do.stop'],
  ['node_approve', 'ht.do.pair'],
  ['approve_node', 'ht.do.pair'],
  ['machine_containers', 'ht.do.containers'],
  ['skill_write', 'ht.do.skill'],
])

export const gatewayVerbKey = ({ kind, action }: Pick<GatewayAction, 'kind' | 'action'>): StringKey =>
  kind === 'terminal' && action === 'close' ? 'ht.do.close' : (VERBS.get(kind) ?? 'ht.do.other')

export function machineLabel(
  deviceId: string | undefined,
  machines: readonly Pick<NodeRecord, 'id' | 'name'>[] | undefined,
  cloudLabel: string,
): string | null {
  if (!deviceId) return null
  if (deviceId === 'cloud') return cloudLabel
  return machines?.find(({ id }) => id === deviceId)?.name?.trim() || deviceId
}

/** A guarded action is approved only from the card that shows all of it, and with the digest of what it showed. */
export function approveRule(ask: Ask, compact = false): { canApprove: boolean; expectedDigest?: string } {
  const digest = ask.humanLoop?.payloadDigest
  if (!digest) return { canApprove: !isFromGateway(ask) }
  return compact ? { canApprove: false } : { canApprove: true, expectedDigest: digest }
}

/**
 * Other characters may be invisible, reverse the text or look like a slash. No name is longer than 253 characters, to
 * which a port may come.
 */
const PLAIN_HOST = /^[\p{L}\p{M}\p{N}.:[\]_-]{1,259}$/u

export type StepTarget = { kind: 'route'; path: string } | { kind: 'url'; url: string; host: string }

/** Where the link of a step leads, with the host that it opens. Null for an address that could pass for another. */
export function stepTarget(href = ''): StepTarget | null {
  if (isInAppPath(href)) return { kind: 'route', path: href }
  if (!/^https:\/\/[^/?#\\\s]/.test(href) || !URL.canParse(href)) return null
  const { href: url, host, username, password } = new URL(href)
  if (username || password || !PLAIN_HOST.test(host)) return null
  // Letters of another alphabet can look like Latin ones. Browsers write such a host in ASCII, the phone's URL does not.
  return { kind: 'url', url, host: asciiHost(host) }
}

/** Whether typed words are only a comment beside the verdict. */
export const commentOnly = (ask: Ask): boolean => Boolean(ask.step) || isFromGateway(ask)

export const wordsAnswer = (ask: Ask, words: string): boolean => !commentOnly(ask) && words.trim() !== ''

export const withWords = (verdict: AskVerdict, words: string): AskVerdict =>
  words.trim() ? { ...verdict, answer: words.trim() } : verdict
