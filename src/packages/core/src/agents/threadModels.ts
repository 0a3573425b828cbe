import { dictionary, filled, readJson } from '../read'

/** The model that was last chosen for each thread, the oldest choice first. */
export type ThreadModels = ReadonlyMap<string, string>

export const THREAD_MODELS_CAP = 24

export function parseThreadModels(text: string | null | undefined): ThreadModels {
  const stored = readJson(text ?? '', dictionary(filled)) ?? {}
  return new Map(Object.entries(stored).filter(([thread]) => thread))
}

export const serializeThreadModels = (models: ThreadModels): string =>
  JSON.stringify(Object.fromEntries(models))

export const threadModelOf = (models: ThreadModels, thread: string): string | null =>
  models.get(thread) ?? null

/** The map with this choice as its newest. An empty model forgets the thread. */
export function rememberThreadModel(
  models: ThreadModels,
  thread: string,
  model: string,
  cap = THREAD_MODELS_CAP,
): ThreadModels {
  if (!thread) return models
  const choices = [...models].filter(([other]) => other !== thread)
  if (model) choices.push([thread, model])
  return new Map(choices.slice(-Math.max(1, cap)))
}
