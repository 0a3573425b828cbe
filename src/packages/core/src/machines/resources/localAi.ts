import type { Transport } from '../../bridge'
import { clamp } from '../../clamp'
import { baseOf, encoded } from '../../http'
import { fieldsOf } from '../../json'
import { type Answer, peer } from '../../peer'
import { asSent, field, filled, type Read, record, rows } from '../../read'
import { Refusal, refusalCode } from '../../refusal'
import { CONFIRMED } from './resourcePeer'

export const LOCAL_AI_SUGGESTED_MODELS: readonly string[] = [
  'qwen2.5-coder:7b',
  'qwen2.5-coder:14b',
  'llama3.1:8b',
]

export class LocalAiError extends Refusal {
  override name = 'LocalAiError'
  /** The files that the refusal is about, as sent. */
  readonly paths = this.body.paths

  constructor(answer: Answer) {
    super(answer.said || `runner ${answer.status}`, {
      ...answer,
      code: refusalCode(answer),
    })
  }
}

/** As the runner sends it. `seq` grows with each event. */
export interface LocalAiTask {
  id: string
  events?: { seq: number }[] | null
}

/** What the runner is about to do, and what that will change. */
const prompt = record({ action: filled, effect: filled })
export type LocalAiPrompt = Read<typeof prompt>

/** A task with its next page of events. */
export function mergeTask<Task extends LocalAiTask>(previous: Task | null | undefined, next: Task): Task {
  if (!previous || previous.id !== next.id) return next
  const seen = previous.events ?? []
  const lastSeq = seen.at(-1)?.seq ?? 0
  return { ...next, events: [...seen, ...(next.events ?? []).filter(({ seq }) => seq > lastSeq)] }
}

export function describeToolCall(call: { name?: string; args?: unknown; arguments?: unknown }): string {
  const { path, query, command } = fieldsOf(call.args ?? call.arguments)
  const subject = filled(path) ?? filled(query) ?? filled(command)
  const name = call.name ?? ''
  return subject ? `${name} ${subject}` : name
}

/** From 0 to 1; null while it cannot be told. */
export function progressFraction(
  progress?: { completed?: number; total?: number; done?: boolean } | null,
): number | null {
  if (progress?.total) return clamp((progress.completed ?? 0) / progress.total, 0, 1)
  return progress?.done === true ? 1 : null
}

const taskDoor = (id: string, door = '') => encoded`/tasks/${id}` + door

/** The model runtime of a machine and its tasks. Starting, stopping and applying each have a preview to show first. */
export function localAiSource(base: string, token = '', transport?: Transport) {
  const { json, answer } = peer({
    base: `${baseOf(base)}/local-ai`,
    token,
    transport,
    headers: { accept: 'application/json' },
    refused: (got) => new LocalAiError(got),
  })

  async function preview(path: string): Promise<LocalAiPrompt> {
    const got = await answer('POST', path, { body: {} })
    const asked = got.status === 409 && got.code === 'needs_confirmation' && prompt(got.body)
    if (!asked) throw new LocalAiError(got)
    return asked
  }

  return {
    runtime: () => json('GET', '/runtime'),
    previewStart: () => preview('/runtime/start'),
    start: (options: object = {}) => json('POST', '/runtime/start', { body: { ...options, confirm: true } }),
    previewStop: () => preview('/runtime/stop'),
    stop: () => json('POST', '/runtime/stop', CONFIRMED),
    setModel: (model: string) => json('POST', '/runtime/model', { body: { model } }),
    pullModel: (model: string) => json('POST', '/models/pull', { body: { model } }),
    tools: () => json('GET', '/tools'),
    tasks: () => json('GET', '/tasks', { read: field('tasks', rows(asSent<LocalAiTask>)) }),
    startTask: (task: object) => json('POST', '/tasks', { body: task, read: asSent<LocalAiTask> }),
    /** The task with its events after that sequence number. */
    task: (id: string, after = 0) =>
      json('GET', taskDoor(id), { query: { after }, read: asSent<LocalAiTask> }),
    cancel: (id: string) => json('POST', taskDoor(id, '/cancel'), { body: {} }),
    previewApply: (id: string) => preview(taskDoor(id, '/apply')),
    apply: (id: string) => json('POST', taskDoor(id, '/apply'), CONFIRMED),
    reject: (id: string) => json('POST', taskDoor(id, '/reject'), { body: {} }),
  }
}
