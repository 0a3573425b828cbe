export interface ChatMessage {
  role: 'system' | 'user' | 'assistant'
  content: string
}

export interface ContextOptions {
  /** The model's file in the document folder; of a model in several files, the first. */
  file: string
  nCtx: number
  nBatch: number
  embedding: boolean
}

export interface CompletionOptions {
  messages: ChatMessage[]
  maxTokens: number
  temperature: number
  topP?: number
  stop: string[]
}

/** A model in memory. It does one thing at a time: only `stop` may be called while another call runs. */
export interface ModelContext {
  clearCache(): Promise<void>
  /** Uses the model's own chat template, with thinking off. After `stop` it gives the text so far. */
  complete(options: CompletionOptions, onToken?: (token: string) => void): Promise<string>
  stop(): Promise<void>
  applyAdapter(file: string): Promise<void>
  removeAdapters(): Promise<void>
  embed(text: string): Promise<number[]>
  release(): Promise<void>
}

/** The files of the document folder that are too large to hold in memory, by name. */
export interface ModelFiles {
  names(): string[]
  /** Null when there is no such file. */
  sizeOf(name: string): number | null
  /** Replaces a file of that name. `total` is 0 or less while it is unknown. */
  download(url: string, name: string, onProgress: (written: number, total: number) => void): Promise<void>
  open(name: string): { read(count: number): Uint8Array; close(): void }
  /** Takes the place of a file of the new name in one step. */
  move(from: string, to: string): Promise<void>
  remove(name: string): void
  freeBytes(): number | null
}

export interface Hasher {
  update(bytes: Uint8Array): void
  hex(): string
}
