import { type ChatTurn, saysSomething } from './chatTurns'
import type { ChatHistory, ChatRecord } from './history'

const byId = <T extends { id: string }>(items: readonly T[]) => new Map(items.map((one) => [one.id, one]))

const isSameList = (a: readonly unknown[], b: readonly unknown[]) =>
  a.length === b.length && a.every((one, index) => one === b[index])

/** Chats and projects never change in place, so it is enough to compare which objects they are. */
export const isSameHistory = (a: ChatHistory, b: ChatHistory): boolean =>
  a.activeId === b.activeId && isSameList(a.chats, b.chats) && isSameList(a.projects, b.projects)

/**
 * What is stored, with the changes that this tab made between `before` and `now`: another tab may have written since.
 * Nothing ever deletes a chat, a project or a turn with words, so whichever side has one, it stays.
 */
export function withChanges(before: ChatHistory, now: ChatHistory, stored: ChatHistory): ChatHistory {
  if (isSameHistory(before, now)) return stored
  if (stored === before) return now
  const old = byId(before.chats)
  const there = byId(stored.chats)
  const changed = now.chats.filter((chat) => chat !== old.get(chat.id) || !there.has(chat.id))
  const isChanged = byId(changed)
  const known = byId(now.projects)
  return {
    chats: [
      ...changed.map((chat) => merged(old.get(chat.id), chat, there.get(chat.id))),
      ...stored.chats.filter(({ id }) => !isChanged.has(id)),
    ],
    activeId: now.activeId,
    projects: [...stored.projects.filter(({ id }) => !known.has(id)), ...now.projects],
  }
}

function merged(before: ChatRecord | undefined, now: ChatRecord, stored: ChatRecord | undefined): ChatRecord {
  if (!stored || stored === before) return now
  const pick = <K extends keyof ChatRecord>(field: K): ChatRecord[K] =>
    before && JSON.stringify(now[field]) === JSON.stringify(before[field]) ? stored[field] : now[field]
  return {
    id: now.id,
    title: pick('title'),
    projectId: pick('projectId'),
    draft: pick('draft'),
    archived: pick('archived'),
    execution: pick('execution'),
    // biome-ignore lint/complexity/useMathMinMax: these times are texts
    updatedAt: now.updatedAt > stored.updatedAt ? now.updatedAt : stored.updatedAt,
    thread: mergedThread(before?.thread ?? [], now.thread, stored.thread),
  }
}

function mergedThread(before: ChatTurn[], now: ChatTurn[], stored: ChatTurn[]): ChatTurn[] {
  const old = byId(before)
  const own = byId(now)
  const there = byId(stored)
  const thread = stored
    // An answer without words is one that the other tab still waits for, and will write itself.
    .filter((turn) => own.has(turn.id) || saysSomething(turn))
    .map((turn) => {
      const mine = own.get(turn.id)
      return mine && mine !== old.get(turn.id) ? mine : turn
    })
  for (const [at, turn] of now.entries()) {
    if (there.has(turn.id)) continue
    // An answer stays with its question.
    const question = turn.who === 'mic' ? thread.findIndex(({ id }) => id === now[at - 1]?.id) : -1
    thread.splice(question < 0 ? thread.length : question + 1, 0, turn)
  }
  return thread
}
