import * as Device from 'expo-device'
import { File, Paths } from 'expo-file-system'
import type { ContextOptions, ModelContext } from './types'

export const engineSupported: boolean = true

export const totalMemory = (): number | null => Device.totalMemory ?? null

const pathOf = (name: string) =>
  decodeURIComponent(new File(Paths.document, name).uri.replace(/^file:\/\//, ''))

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
          stop,
          ...(topP !== undefined && { top_p: topP }),
        },
        onToken && (({ token }) => onToken(token)),
      )
      return result.text
    },
    stop: async () => context.stopCompletion(),
    applyAdapter: (name) => context.applyLoraAdapters([{ path: pathOf(name), scaled: 1 }]),
    removeAdapters: () => context.removeLoraAdapters(),
    embed: async (text) => (await context.embedding(text)).embedding,
    release: () => context.release(),
  }
}
