import { type NodeRecord, nodeStatus } from '@corvane/core/machines/nodes'
import type { ThreadRow } from '../agents/threads'
import type { Ask } from '../approvals/asks'
import type { StringKey } from '../languages/strings'

export type Presence = 'online' | 'asleep' | 'offline'
export type MachineState = Presence | 'pending' | 'revoked'

/** Whether a machine can be reached, approved or not. */
export function nodePresence({ online, state }: Pick<NodeRecord, 'online' | 'state'>): Presence {
  if (online) return 'online'
  return state === 'asleep' ? 'asleep' : 'offline'
}

const PRESENCE_KEYS = {
  online: 'conn.online',
  asleep: 'conn.asleep',
  offline: 'conn.notOnAir',
} as const satisfies Record<Presence, StringKey>

export const presenceKey = (node: Pick<NodeRecord, 'online' | 'state'>): StringKey =>
  PRESENCE_KEYS[nodePresence(node)]

/** The word for a machine's presence, or for why it is not let in. */
export function standingKey(node: Pick<NodeRecord, 'online' | 'state' | 'status'>): StringKey {
  const status = nodeStatus(node)
  return status === 'approved' ? presenceKey(node) : `conn.${status}`
}

/** Whether a machine waits to be let in or was shut out, else its presence. An unknown status counts as let in. */
export function machineState(node: Pick<NodeRecord, 'online' | 'state' | 'status'>): MachineState {
  if (node.status === 'pending' || node.status === 'revoked') return node.status
  return nodePresence(node)
}

/** The states in display order, with their words. */
const STATES = new Map<string, { en: string; ru: string }>([
  ['online', { en: 'online', ru: 'в сети' }],
  ['asleep', { en: 'asleep', ru: 'спит' }],
  ['offline', { en: 'offline', ru: 'не в сети' }],
  ['pending', { en: 'waiting for your yes', ru: 'ждёт подтверждения' }],
  ['revoked', { en: 'access revoked', ru: 'доступ отозван' }],
] satisfies [MachineState, { en: string; ru: string }][])

const ORDER = [...STATES.keys()]

/** The word for a state; nothing for any other text. */
export const stateWord = (state: string, russian: boolean): string | undefined =>
  STATES.get(state)?.[russian ? 'ru' : 'en']

/** The machines as lists show them: the selected one, then by state, then by name. */
export function sortMachines(
  nodes: readonly NodeRecord[],
  selectedId: string | null | undefined,
): NodeRecord[] {
  const place = (node: NodeRecord) => (node.id === selectedId ? -1 : ORDER.indexOf(machineState(node)))
  const label = ({ name, id }: NodeRecord) => name ?? id
  // On the phone `localeCompare` makes a collator for each pair.
  const { compare } = new Intl.Collator()
  return [...nodes].sort((a, b) => place(a) - place(b) || compare(label(a), label(b)))
}

const hostOf = (name: string | undefined) => name?.toLowerCase().replace(/\.local$/, '') ?? ''

/** How many asks wait on each machine, by its id; those of no listed machine are counted under null. */
export function asksByMachine(
  asks: readonly Pick<Ask, 'origin'>[],
  nodes: readonly Pick<NodeRecord, 'id' | 'name'>[],
): Map<string | null, number> {
  const counts = new Map<string | null, number>()
  for (const { origin } of asks) {
    const host = hostOf(origin?.host)
    const node = host && nodes.find(({ id, name }) => hostOf(id) === host || hostOf(name) === host)
    const id = node ? node.id : null
    counts.set(id, (counts.get(id) ?? 0) + 1)
  }
  return counts
}

const SESSIONS_TOLD = 8
const LABEL_LENGTH = 60

const PROMPT = {
  en: {
    head: (name: string, word = '') =>
      `Tell me about the machine ${name} (${word}): what is running there now and what is waiting for me?`,
    sessions: (list: string) => `Sessions the phone sees: ${list}.`,
    noSessions: 'No sessions are running there now.',
    waiting: (count: number) => `Agent questions waiting for an answer: ${count}.`,
    busy: 'working',
    live: 'open',
    idle: 'idle',
  },
  ru: {
    head: (name: string, word = '') =>
      `Расскажи про машину ${name} (${word}): что на ней сейчас идёт и что ждёт меня?`,
    sessions: (list: string) => `Сессии, которые видит телефон: ${list}.`,
    noSessions: 'Сессий на ней сейчас нет.',
    waiting: (count: number) => `Вопросов агентов ждут ответа: ${count}.`,
    busy: 'работает',
    live: 'открыта',
    idle: 'ждёт',
  },
}

/** What the person asks the mascot about a machine, with what the phone knows of it. */
export function askBokoAbout(
  name: string,
  state: MachineState,
  russian: boolean,
  { sessions, waiting }: { sessions?: readonly ThreadRow[]; waiting?: number } = {},
): string {
  const say = PROMPT[russian ? 'ru' : 'en']
  const tell = ({ title, project, agent, busy, live }: ThreadRow) => {
    const label = [...(title || project || agent)].slice(0, LABEL_LENGTH).join('')
    return `«${label}» (${agent}, ${busy ? say.busy : live ? say.live : say.idle})`
  }
  const facts: string[] = []
  if (state === 'online' && sessions) {
    const list = sessions.slice(0, SESSIONS_TOLD).map(tell).join(', ')
    facts.push(list ? say.sessions(list) : say.noSessions)
  }
  if (waiting) facts.push(say.waiting(waiting))
  const head = say.head(name, stateWord(state, russian))
  return facts.length ? `${head}\n${facts.join(' ')}` : head
}
