import * as Device from 'expo-device'
import { File, Paths } from 'expo-file-system'
import type { LlamaContext } from 'llama.rn'
import type { ContextOptions, ModelContext } from './types'

export const engineSupported: boolean = true

export const totalMemory = (): number | null => Device.totalMemory ?? null

const pathOf = (name: string) =>
  decodeURIComponent(new File(Paths.document, name).uri.replace(/^file:\/\//, ''))

/** Tokens of the context that a text must leave free: the engine adds a start and an end, and refuses a full one. */
const SPARE_TOKENS = 4

/** The text, or so much of its beginning as the context holds: of a longer one the engine would embed nothing. */
async function fitting(context: LlamaContext, text: string, nCtx: number): Promise<string> {
  const room = nCtx - SPARE_TOKENS
  const { tokens } = await context.tokenize(text)
  if (tokens.length <= room) return text
  return fitting(context, text.slice(0, Math.floor((text.length * room) / tokens.length)), nCtx)
}

/**
 * The engine passes over the words that a text shares with the beginning of the text before, because a chat model
 * still holds them. An embedding model holds nothing, and its vector would lack those words. Therefore every text
 * begins from the state that the context had before its first one.
 */
async function startEmbedding(context: LlamaContext, nCtx: number): Promise<ModelContext['embed']> {
  const untouched = pathOf('embedding-start.session')
  await context.saveSession(untouched)
  return async (text) => {
    const fitted = await fitting(context, text, nCtx)
    await context.loadSession(untouched)
    return (await context.embedding(fitted)).embedding
  }
}

/** Loads a GGUF model. The engine's libraries are large, so they too are loaded only now. */
export async function loadContext({ file, nCtx, nBatch, embedding }: ContextOptions): Promise<ModelContext> {
  const { initLlama } = await import('llama.rn')
  const context = await initLlama({
    model: pathOf(file),
    n_ctx: nCtx,
    n_batch: nBatch,
    n_gpu_layers: 99,
    use_mlock: false,
    ...(embedding && { embedding, n_ubatch: nBatch }),
  })
  const embed = embedding
    ? await startEmbedding(context, nCtx).catch(async (failure) => {
        await context.release()
        throw failure
      })
    : () => Promise.reject(new Error('The model was not loaded for embedding.'))
  return {
    clearCache: () => context.clearCache(),
    async complete({ messages, maxTokens, temperature, topP, stop }, onToken) {
      const result = await context.completion(
        {
          messages,
          jinja: true,
          enable_thinking: false,
          n_predict: maxTokens,
          temperature,
          // The engine adds the model's own to the list that it is given.
          stop: [...stop],
          ...(topP !== undefined && { top_p: topP }),
        },
        onToken && (({ token }) => onToken(token)),
      )
      return result.text
    },
    stop: async () => context.stopCompletion(),
    applyAdapter: (name) => context.applyLoraAdapters([{ path: pathOf(name), scaled: 1 }]),
    removeAdapters: () => context.removeLoraAdapters(),
    embed,
    release: () => context.release(),
  }
}
