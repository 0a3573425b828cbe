import type { CompletionOptions, ContextOptions, ModelContext, ModelFiles } from '../platform/models/types'

interface FakeFile {
  size: number
  /** What a read gives; a file that only stands for its size needs none. */
  bytes?: Uint8Array
}

const fresh = () => ({
  /** The document folder's model files: fill it before, look at it after. */
  files: new Map<string, FakeFile>(),
  /** What the engine was asked, oldest first: "load a.gguf", "complete", "release a.gguf". */
  calls: [] as string[],
  memory: null as number | null,
  freeBytes: null as number | null,
  serve: (_url: string): Promise<FakeFile> => Promise.reject(new Error('Unable to download a file')),
  answer: async (_options: CompletionOptions, _onToken?: (token: string) => void) => '',
  onStop: () => {},
  embed: async (_text: string) => [1, 0],
})

/** The phone's model engine and model files. A test replaces the functions that matter to it. */
export const fakeModels = fresh()
export const resetFakeModels = () => void Object.assign(fakeModels, fresh())

const log = async (call: string) => void fakeModels.calls.push(call)

export const fakeEngine = {
  engineSupported: true,
  totalMemory: () => fakeModels.memory,
  async loadContext({ file }: ContextOptions): Promise<ModelContext> {
    await log(`load ${file}`)
    return {
      clearCache: () => log('clear'),
      complete: (options, onToken) => log('complete').then(() => fakeModels.answer(options, onToken)),
      stop: () => log('stop').then(() => fakeModels.onStop()),
      applyAdapter: (name) => log(`apply ${name}`),
      removeAdapters: () => log('remove adapters'),
      embed: (text) => fakeModels.embed(text),
      release: () => log(`release ${file}`),
    }
  },
}

export const fakeModelFiles: ModelFiles = {
  names: () => [...fakeModels.files.keys()],
  sizeOf: (name) => fakeModels.files.get(name)?.size ?? null,
  async download(url, name, onProgress) {
    fakeModels.files.set(name, { size: 0 })
    onProgress(0, -1)
    const file = await fakeModels.serve(url)
    fakeModels.files.set(name, file)
    onProgress(file.size, file.size)
  },
  open(name) {
    const bytes = fakeModels.files.get(name)?.bytes ?? new Uint8Array()
    let at = 0
    return {
      read(count) {
        at += count
        return bytes.subarray(at - count, at)
      },
      close() {},
    }
  },
  async move(from, to) {
    fakeModels.files.set(to, fakeModels.files.get(from)!)
    fakeModels.files.delete(from)
  },
  remove: (name) => void fakeModels.files.delete(name),
  freeBytes: () => fakeModels.freeBytes,
}
