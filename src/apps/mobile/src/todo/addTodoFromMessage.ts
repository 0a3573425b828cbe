import type { BoardCard } from '@corvane/core/board/cards'
import { looksLikeMessage, type TaskAnswer } from '../models/taskSkill'
import type { TodoOptions } from './todoModel'

export interface TodoSkill {
  ready(): boolean
  skill(text: string, signal: AbortSignal): Promise<TaskAnswer | 'none' | null | undefined>
  add(title: string, options: TodoOptions): BoardCard | null
}

type Options = Pick<TodoOptions, 'kind'>

/**
 * The order matters: a decision or a short text is turned away before `ready` is asked.
 */
export const goesToSkill = (text: string, { kind = 'todo' }: Options, { ready }: Pick<TodoSkill, 'ready'>) =>
  kind === 'todo' && looksLikeMessage(text) && ready()

/** Adds an item. The phone's model makes a task of a long message where it can; else the text is added as typed. */
export async function addTodoFromMessage(
  text: string,
  options: Options,
  skill: TodoSkill,
  signal = new AbortController().signal,
): Promise<{ card: BoardCard | null; bySkill: boolean }> {
  const task = goesToSkill(text, options, skill) ? await ask(skill, text, signal) : null
  if (!task || task === 'none') return { card: skill.add(text, options), bySkill: false }
  // The original message stays in the body, under what the model wrote and an empty line.
  const body = [task.body, text.trim()].filter(Boolean).join('\n\n')
  return { card: skill.add(task.title, { ...options, body, checklist: task.checklist }), bySkill: true }
}

/**
 * A rejection becomes null, which the caller treats like an answer without a task, so the text is
 * still added.
 */
async function ask({ skill }: TodoSkill, text: string, signal: AbortSignal) {
  try {
    return await skill(text, signal)
  } catch {
    return null
  }
}
