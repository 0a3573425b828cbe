import { failureText } from '@corvane/core/failureText'
import { createStore, useStore } from 'zustand'
import { http } from '../platform/http'
import type { ChatMessage } from '../platform/models/types'
import { settings } from '../platform/settings'
import { DEFAULT_LOCAL_MODEL, EMBEDDING_MODEL } from './builtInModels'
import { BUNDLED_REGISTRY } from './bundledRegistry'
import { adoptDownloadedModels, adoptRegistry, adoptStoreModels, localModel, localModels } from './catalogue'
import type { Progress } from './download'
import { downloadedModels, rememberDownload } from './downloadedModels'
import type { LocalModelSpec } from './modelSpec'
import type { ModelRegistry } from './registry'
import { localRuntime } from './runtime'
import { parseStoreModels, specFromStore, storeModelsUrl } from './storeModels'
import { parseTaskAnswer, TASK_SKILL_ID, TASK_SKILL_SYSTEM, type TaskAnswer } from './taskSkill'

export type LocalLLMPhase =
  'unavailable' | 'checking' | 'not_downloaded' | 'downloading' | 'ready' | 'loading' | 'generating' | 'error'

export interface LocalLLMState {
  phase: LocalLLMPhase
  /** Of the download while one runs; otherwise 1 when the selected model is on the phone. */
  progress: number
  error: string | null
  /** Whether the phone's model may answer chat turns and tasks. */
  active: boolean
  modelId: string
  installed: string[]
  /** Counts the catalogue's rebuilds. */
  catalog: number
  registryIssued: string
  /** The selected model's adapters that are on the phone. */
  skills: string[]
  /** The model whose download runs. */
  downloading: string | null
  /** Whether the store's last answer held phone models. */
  fromStore: boolean
}

export const localRuntimeSupported = (): boolean => localRuntime.supported

/** For code that draws nothing: `getState` and `subscribe`. */
export const localLLMStore = createStore<LocalLLMState>(() => ({
  phase: localRuntime.supported ? 'checking' : 'unavailable',
  progress: 0,
  error: null,
  active: true,
  modelId: DEFAULT_LOCAL_MODEL,
  installed: [],
  catalog: 0,
  registryIssued: BUNDLED_REGISTRY.issued,
  skills: [],
  downloading: null,
  fromStore: false,
}))

const state = localLLMStore.getState

const whole = (all: LocalLLMState): unknown => all

export function useLocalLLM(): LocalLLMState
export function useLocalLLM<T>(select: (state: LocalLLMState) => T): T
export function useLocalLLM(select = whole): unknown {
  return useStore(localLLMStore, select)
}

/** The catalogue for a screen. React's compiler would keep the first result of a plain `localModels()` for ever. */
export const useLocalModels = (): LocalModelSpec[] => useStore(localLLMStore, localModels)

// Scans, selections, downloads, removals and runs overlap. None of them sets the phase: each notes its own fact
// here, and the phase follows from all of them.
let selectedFiles: 'checking' | 'ready' | 'not_downloaded' | 'error' = 'checking'
let run: 'loading' | 'generating' | null = null
const removing = new Set<string>()
/** Counts finished downloads and removals: a look at the files that began before one of them is stale. */
let fileChanges = 0

function phaseOf({ modelId, downloading }: LocalLLMState): LocalLLMPhase {
  if (!localRuntime.supported) return 'unavailable'
  if (run) return run
  if (removing.has(modelId)) return 'checking'
  if (downloading && (downloading === modelId || selectedFiles !== 'ready')) return 'downloading'
  return selectedFiles
}

function publish(change: Partial<LocalLLMState> = {}): void {
  const next = { ...state(), ...change }
  const progress = next.downloading ? next.progress : Number(selectedFiles === 'ready')
  localLLMStore.setState({ ...next, progress, phase: phaseOf(next) })
}

function fail(failure: unknown): void {
  selectedFiles = 'error'
  publish({ error: failureText(failure) })
}

export const localLLMModel = (): LocalModelSpec => localModel(state().modelId)
export const localLLMDownloaded = (): boolean => state().phase === 'ready'
export const localLLMReady = (): boolean => localLLMDownloaded() && state().active
export const localTaskSkillReady = (): boolean => localLLMReady() && state().skills.includes(TASK_SKILL_ID)
export const setLocalLLMActive = (active: boolean): void => publish({ active })

async function lookAtFiles<T>(look: () => Promise<T>): Promise<T> {
  const before = fileChanges
  const found = await look()
  return before === fileChanges ? found : lookAtFiles(look)
}

function noteSelectedFiles(areThere: boolean, change?: Partial<LocalLLMState>): void {
  selectedFiles = areThere ? 'ready' : 'not_downloaded'
  publish(change)
  if (areThere) void syncSkills()
}

async function scanInstalled(): Promise<void> {
  const installed = await lookAtFiles(async () => {
    const models = localModels()
    const found = await Promise.all(models.map(localRuntime.modelExists))
    return models.filter((_, index) => found[index]).map(({ id }) => id)
  })
  if (state().downloading) publish({ installed })
  else noteSelectedFiles(installed.includes(localLLMModel().id), { installed })
}

let skillsSync: Promise<void> | null = null

function syncSkills(): Promise<void> {
  skillsSync ??= fetchSkills(localLLMModel()).finally(() => {
    skillsSync = null
  })
  return skillsSync
}

async function fetchSkills({ id, adapters = [] }: LocalModelSpec): Promise<void> {
  const skills: string[] = []
  for (const adapter of adapters) {
    try {
      if (!(await localRuntime.adapterExists(adapter.file)))
        await localRuntime.downloadAdapter(adapter.file, () => {})
      skills.push(adapter.id)
    } catch {
      // The model answers without this skill; the next sync tries again.
    }
  }
  if (localLLMModel().id === id && selectedFiles !== 'not_downloaded') publish({ skills })
}

/** An answer under way is finished by the model that began it. */
export async function selectLocalModel(modelId: string): Promise<void> {
  selectedFiles = 'checking'
  publish({ modelId, error: null, skills: [] })
  try {
    const isThere = await lookAtFiles(() => localRuntime.modelExists(localModel(modelId)))
    if (state().modelId === modelId) noteSelectedFiles(isThere)
  } catch (failure) {
    if (state().modelId === modelId) fail(failure)
  }
}

const canDownload = () => localRuntime.supported && !state().downloading

export async function downloadLocalModel(): Promise<void> {
  if (!canDownload()) return
  const spec = localLLMModel()
  const isSelected = () => localLLMModel().id === spec.id
  publish({ downloading: spec.id, progress: 0, error: null })
  try {
    adoptDownloadedModels(await rememberDownload(spec))
    await localRuntime.downloadModel(spec, (progress) => publish({ progress }))
  } catch (failure) {
    // Another model that was chosen meanwhile goes on answering.
    if (isSelected() || selectedFiles !== 'ready') selectedFiles = 'error'
    return publish({ downloading: null, error: failureText(failure) })
  }
  fileChanges++
  const change = { downloading: null, active: true, installed: [...new Set([...state().installed, spec.id])] }
  if (isSelected()) noteSelectedFiles(true, change)
  else publish(change)
}

export async function installLocalModel(id: string): Promise<void> {
  if (!canDownload()) return
  await selectLocalModel(id)
  if (state().modelId === id && selectedFiles !== 'ready') await downloadLocalModel()
}

/** Waits for an answer under way; meanwhile the model begins no other. */
async function remove(spec: LocalModelSpec): Promise<void> {
  const { id } = spec
  removing.add(id)
  publish()
  try {
    await localRuntime.removeModel(spec)
  } catch (failure) {
    removing.delete(id)
    publish()
    throw failure
  }
  removing.delete(id)
  fileChanges++
  const installed = state().installed.filter((one) => one !== id)
  if (localLLMModel().id === id) noteSelectedFiles(false, { installed, error: null, skills: [] })
  else publish({ installed })
}

export async function removeLocalModelById(id: string): Promise<void> {
  const spec = localModel(id)
  // For an id that the catalogue has no more, `localModel` gives the default model, which nobody asked to delete.
  if (spec.id === id && state().downloading !== id) await remove(spec)
}

export const removeLocalModel = (): Promise<void> => remove(localLLMModel())

function adopt(registry: ModelRegistry | null, memoryBytes?: number | null): void {
  if (!adoptRegistry(registry, memoryBytes)) return
  const { catalog, registryIssued } = state()
  const isNewer = registry && registry.issued > registryIssued
  publish({ catalog: catalog + 1, ...(isNewer && { registryIssued: registry.issued }) })
}

async function fetchText(url: string): Promise<string> {
  const response = await http(url)
  if (!response.ok) throw new Error(`GET ${url}: ${response.status}`)
  return response.text()
}

export async function refreshLocalModels(): Promise<void> {
  // Loaded only when needed: the code that checks a signature is large, and a build without a key cannot use it.
  const signed = settings.models.registryKeys.length > 0 ? await import('./signedRegistry') : null
  const cached = await signed?.cachedRegistry({ readCache: localRuntime.readRegistryCache })
  adopt(cached ?? null, localRuntime.totalMemory())
  await scanInstalled()
  if (!state().downloading) localRuntime.removeLeftovers(localModels())
  if (!signed) return
  const { registry } = await signed.fetchRegistry({
    fetchText,
    writeCache: localRuntime.writeRegistryCache,
    cached,
  })
  if (!registry) return
  adopt(registry)
  await scanInstalled()
}

export async function refreshStoreModels(appOrigin: string, transport = http): Promise<void> {
  try {
    const response = await transport(storeModelsUrl(appOrigin), { headers: { Accept: 'application/json' } })
    if (!response.ok) return
    const specs = parseStoreModels(await response.json()).map(specFromStore)
    const fromStore = specs.length > 0
    if (!adoptStoreModels(specs) && fromStore === state().fromStore) return
    publish({ catalog: state().catalog + 1, fromStore })
    if (localRuntime.supported) await scanInstalled()
  } catch {
    // Without the store the catalogue stays as it is.
  }
}

async function generate<T>(work: () => Promise<T>): Promise<T> {
  run = 'generating'
  publish({ error: null })
  try {
    return await work()
  } finally {
    run = null
    publish()
  }
}

/** One at a time: a second caller is refused. With `spare` the model answers even while it is not active. */
export async function localCompletion(
  messages: ChatMessage[],
  onToken: (token: string) => void,
  signal?: AbortSignal,
  { spare = false }: { spare?: boolean } = {},
): Promise<string> {
  if (!(spare ? localLLMDownloaded() : localLLMReady())) throw new Error('Local model is not ready.')
  run = 'loading'
  publish({ error: null })
  return generate(() => localRuntime.completion(localLLMModel(), messages, onToken, signal))
}

/** "none" when the message holds no task, null when the model's answer is of no use. */
export async function localTaskFromMessage(
  text: string,
  signal?: AbortSignal,
): Promise<TaskAnswer | 'none' | null> {
  const spec = localLLMModel()
  const adapter = spec.adapters?.find(({ id }) => id === TASK_SKILL_ID)
  if (!localTaskSkillReady() || !adapter) throw new Error('The task skill is not on this phone.')
  const messages: ChatMessage[] = [
    { role: 'system', content: TASK_SKILL_SYSTEM },
    { role: 'user', content: text.trim() },
  ]
  return parseTaskAnswer(
    await generate(() => localRuntime.skillCompletion(spec, adapter.file, messages, signal)),
  )
}

export const embeddingModelExists = async (): Promise<boolean> =>
  localRuntime.supported && localRuntime.modelExists(EMBEDDING_MODEL)
export const downloadEmbeddingModel = (progress: Progress) =>
  localRuntime.downloadModel(EMBEDDING_MODEL, progress)
export const removeEmbeddingModel = () => localRuntime.removeModel(EMBEDDING_MODEL)
export const embedText = (text: string) => localRuntime.embed(EMBEDDING_MODEL, text)
export const localFreeDisk = (): number | null => localRuntime.freeDiskBytes()

if (localRuntime.supported) adoptDownloadedModels(downloadedModels())
if (localRuntime.supported) refreshLocalModels().catch(fail)
else adopt(null, localRuntime.totalMemory())
