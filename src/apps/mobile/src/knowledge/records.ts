export type KnowledgeKind = 'epub' | 'md' | 'txt' | 'note'

export interface KnowledgeDoc {
  id: string
  title: string
  kind: KnowledgeKind
  /** Of the imported file; for a note, its characters. */
  bytes: number
  chunks: number
  /** So many passages, from the first, have a vector. */
  vectors: number
  /** The length of each vector; 0 while there is none. */
  dim: number
  addedAt: string
  /** The `EMBEDDING_VERSION` that made the vectors. */
  embedding?: number
}

export interface KnowledgeJob {
  /** Null while a picked file is still being read. */
  docId: string | null
  title: string
  phase: 'reading' | 'indexing' | 'embedding'
  done: number
  total: number
}

export type KnowledgeProblem =
  'empty' | 'storage' | 'unreadable' | 'pdf' | 'unsupported' | 'tooBig' | 'embedFailed'

export class KnowledgeError extends Error {
  readonly problem: KnowledgeProblem

  constructor(problem: KnowledgeProblem) {
    super(problem)
    this.name = 'KnowledgeError'
    this.problem = problem
  }
}

/** What a chat turn keeps of a passage that it cites. */
export interface SourceRef {
  docId: string
  ord: number
  title: string
  label: string
}

export interface KnowledgeHit extends SourceRef {
  text: string
}

export interface KnowledgePassage {
  title: string
  label: string
  text: string
  before: string
  after: string
}

export interface PickedFile {
  name: string
  uri: string
  size?: number | null
  mimeType?: string | null
  /** Where the platform gives the content instead of a path. */
  file?: Blob | null
}
