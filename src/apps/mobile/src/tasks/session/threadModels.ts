import type { TaskAgent } from '@corvane/core/agents/runChains'
import {
  parseThreadModels,
  rememberThreadModel,
  serializeThreadModels,
  type ThreadModels,
  threadModelOf,
} from '@corvane/core/agents/threadModels'
import { secureStore } from '../../platform/storage/secureStore'
import { storedRecord } from '../../platform/storage/storedRecord'

export interface ModelOption {
  id: string
  label: string
}

export const THREAD_AGENT_MODELS: Record<TaskAgent, ModelOption[]> = {
  claude: [
    { id: 'claude-sonnet-5', label: 'Sonnet 5' },
    { id: 'claude-haiku-4-5', label: 'Haiku 4.5' },
    { id: 'claude-opus-5', label: 'Opus 5' },
    { id: 'claude-fable-5-1', label: 'Fable 5.1' },
  ],
  codex: [
    { id: 'gpt-5.6-sol', label: 'GPT-5.6 Sol' },
    { id: 'gpt-5.6-luna', label: 'GPT-5.6 Luna' },
  ],
}

/** The conversation's own model, the agent's models, and the chosen one when it is none of them. */
export const threadModelOptions = (
  models: readonly ModelOption[],
  sameLabel: string,
  current = '',
): ModelOption[] =>
  [{ id: '', label: sameLabel }, ...models, { id: current, label: current }].filter(
    (option, index, all) => all.findIndex(({ id }) => id === option.id) === index,
  )

const NONE: ThreadModels = new Map()

const stored = storedRecord({
  store: secureStore,
  key: 'corvane.thread.models',
  format: 'text',
  read: (text) => parseThreadModels(String(text)),
  write: serializeThreadModels,
  empty: NONE,
})

/** What was stored, with the choices of this run on top, also those that could not be written. */
let cache: Promise<ThreadModels> | null = null

function known(): Promise<ThreadModels> {
  cache ??= stored.load().catch(() => NONE)
  return cache
}

/** The model that was last chosen for a thread; empty for none. */
export async function loadThreadModel(thread: string): Promise<string> {
  await known()
  // The choice may have changed during the read.
  return threadModelOf(await known(), thread) ?? ''
}

/** An empty model forgets the thread. */
export function rememberThreadModelChoice(thread: string, model: string): void {
  const remember = (models: ThreadModels) => rememberThreadModel(models, thread, model)
  cache = known().then(remember)
  stored.update(remember).catch(() => undefined)
}

export function resetThreadModelCache(): void {
  cache = null
}
