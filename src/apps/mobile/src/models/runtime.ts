import { engineSupported, loadContext, totalMemory } from '../platform/models/engine'
import { modelFiles } from '../platform/models/modelFiles'
import type { ChatMessage, CompletionOptions, ModelContext } from '../platform/models/types'
import { serialQueue } from '../platform/serialQueue'
import { documents } from '../platform/storage/documents'
import { downloadVerified, isOnPhone, type Progress, partName, removeAbandonedParts } from './download'
import type { LocalModelSpec, ModelFile } from './modelSpec'
import type { SignedText } from './signedRegistry'

const REGISTRY_FILE = 'crv-models-manifest.json'
const SIGNATURE_FILE = 'crv-models-manifest.json.sig'
const STOP = ['</s>', '<|end|>', '<|eot_id|>', '<|im_end|>', '<|endoftext|>']

const isWhole = ({ files }: LocalModelSpec): boolean => files.every(isOnPhone)
const modelExists = async (spec: LocalModelSpec): Promise<boolean> => isWhole(spec)

/**
 * Deletes the files of a model that lacks one of them. It cannot run, no screen offers to delete it, and its files
 * take up the room that the next download needs.
 */
function removeIncomplete(models: LocalModelSpec[]): void {
  const incomplete = models.filter((spec) => spec.files.length > 1 && !isWhole(spec))
  for (const { name } of incomplete.flatMap(({ files }) => files)) modelFiles.remove(name)
}

/** For deletions that may fail: the file only takes up room, and the next start tries again. */
function quietly(work: () => void): void {
  try {
    work()
  } catch (failure) {
    console.warn('[models] could not delete what a download left', failure)
  }
}

/** Holds one loaded model. Its users take turns, so that it is never loaded twice or released while in use. */
function contextSlot(embedding: boolean, whenMissing: string) {
  const inTurn = serialQueue()
  let held: { id: string; context: ModelContext } | null = null

  async function release(): Promise<void> {
    const context = held?.context
    held = null
    await context?.release()
  }

  async function take(spec: LocalModelSpec): Promise<ModelContext> {
    if (held?.id === spec.id) return held.context
    await release()
    if (!(await modelExists(spec))) throw new Error(whenMissing)
    const context = await loadContext({
      file: spec.files[0].name,
      nCtx: spec.nCtx,
      nBatch: spec.nBatch,
      embedding,
    })
    held = { id: spec.id, context }
    return context
  }

  return {
    use: <T>(spec: LocalModelSpec, work: (context: ModelContext) => Promise<T>) =>
      inTurn(async () => work(await take(spec))),
    /** Runs `work` while the model is not loaded here and cannot be. */
    without: (spec: LocalModelSpec, work: () => Promise<void>) =>
      inTurn(async () => {
        if (held?.id === spec.id) await release()
        await work()
      }),
  }
}

const chatSlot = contextSlot(false, 'Local model is not downloaded.')
const embeddingSlot = contextSlot(true, 'Embedding model is not downloaded.')

async function withCleanContext(
  spec: LocalModelSpec,
  signal: AbortSignal | undefined,
  work: (context: ModelContext) => Promise<string>,
): Promise<string> {
  if (signal?.aborted) throw Object.assign(new Error('Aborted'), { name: 'AbortError' })
  return chatSlot.use(spec, async (context) => {
    await context.clearCache()
    return work(context)
  })
}

async function complete(
  context: ModelContext,
  options: Omit<CompletionOptions, 'stop'>,
  signal?: AbortSignal,
  onToken?: (token: string) => void,
): Promise<string> {
  // An abort during the load, which takes seconds, came before the listener below was there.
  if (signal?.aborted) return ''
  const stop = () => void context.stop().catch(() => {})
  signal?.addEventListener('abort', stop, { once: true })
  const take = (token: string) => {
    // The engine forgets a stop that came while it still prepared the prompt.
    if (signal?.aborted) stop()
    else if (token) onToken?.(token)
  }
  try {
    return await context.complete({ ...options, stop: STOP }, take)
  } finally {
    signal?.removeEventListener('abort', stop)
  }
}

/** The only way to model files and to the engine. */
export const localRuntime = {
  supported: engineSupported,
  totalMemory,
  modelExists,
  isWhole,
  adapterExists: async (file: ModelFile): Promise<boolean> => isOnPhone(file),
  downloadAdapter: downloadVerified,

  async downloadModel(spec: LocalModelSpec, progress: Progress): Promise<void> {
    const { files } = spec
    try {
      for (const [index, file] of files.entries())
        await downloadVerified(file, (share) => progress((index + share) / files.length))
    } catch (failure) {
      quietly(() => removeIncomplete([spec]))
      throw failure
    }
  },

  /** Deletes what downloads left that ended with the app. Call it while none of these models is downloaded. */
  removeLeftovers(models: LocalModelSpec[]): void {
    quietly(removeAbandonedParts)
    quietly(() => removeIncomplete(models))
  },

  /** Stopped by its signal, it gives the text so far; only a signal aborted beforehand makes it fail. */
  completion: (
    spec: LocalModelSpec,
    messages: ChatMessage[],
    onToken: (token: string) => void,
    signal?: AbortSignal,
  ) =>
    withCleanContext(spec, signal, (context) =>
      complete(context, { messages, maxTokens: 384, temperature: 0.72, topP: 0.9 }, signal, onToken),
    ),

  skillCompletion: (
    spec: LocalModelSpec,
    adapter: ModelFile,
    messages: ChatMessage[],
    signal?: AbortSignal,
  ) =>
    withCleanContext(spec, signal, async (context) => {
      try {
        await context.applyAdapter(adapter.name)
        return await complete(context, { messages, maxTokens: 400, temperature: 0 }, signal)
      } finally {
        await context.removeAdapters()
      }
    }),

  embed: (spec: LocalModelSpec, text: string): Promise<number[]> =>
    embeddingSlot.use(spec, (context) => context.embed(text)),

  /** Waits for what the models are doing now. */
  removeModel: (spec: LocalModelSpec): Promise<void> =>
    embeddingSlot.without(spec, () =>
      chatSlot.without(spec, async () => {
        for (const { name } of [...spec.files, ...(spec.adapters ?? []).map(({ file }) => file)]) {
          modelFiles.remove(name)
          modelFiles.remove(partName(name))
        }
      }),
    ),

  async readRegistryCache(): Promise<SignedText | null> {
    const [text, signature] = await Promise.all([
      documents.read(REGISTRY_FILE),
      documents.read(SIGNATURE_FILE),
    ])
    return text === null || signature === null ? null : { text, signature }
  },

  async writeRegistryCache(text: string, signature: string): Promise<void> {
    await documents.write(REGISTRY_FILE, text)
    await documents.write(SIGNATURE_FILE, signature)
  },

  freeDiskBytes(): number | null {
    try {
      const free = modelFiles.freeBytes()
      return free && free > 0 ? free : null
    } catch {
      return null
    }
  },
}
