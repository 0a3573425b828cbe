import { yieldToEventLoop } from '../platform/eventLoop'
import { inSlices } from '../platform/slices'
import { currentPerson } from '../session/person'
import { embedPending, loadKnowledge } from './embedding'
import { knowledgeFiles, readPicked } from './files'
import { chunkFile, chunksToJson, type Manifest, USED_BY_NOBODY } from './formats'
import { noteTitle } from './intents'
import { changeList, chunkLists, clearKnowledgeProblem, jobReporter, removeDoc } from './knowledgeStore'
import { KnowledgeError, type KnowledgeJob, type KnowledgeKind, type PickedFile } from './records'
import { chunkSectionsSteps, type KnowledgeSection } from './text/chunks'

export const MAX_FILE_BYTES = 30 * 1024 * 1024

const newDocId = () => `k${Date.now().toString(36)}${Math.random().toString(36).slice(2, 7)}`

/** Shows a step of an import while it runs, and turns whatever goes wrong into a `KnowledgeError`. */
async function importStep<T>(
  job: Pick<KnowledgeJob, 'docId' | 'title' | 'phase'>,
  work: () => Promise<T>,
): Promise<T> {
  const showJob = jobReporter()
  showJob({ ...job, done: 0, total: 1 })
  clearKnowledgeProblem()
  try {
    return await work()
  } catch (failure) {
    throw failure instanceof KnowledgeError ? failure : new KnowledgeError('unreadable')
  } finally {
    showJob(null)
  }
}

/** Whoever fills an empty library has nobody else's books in it. What two people have added is neither's alone. */
const userWith = ({ docs, usedBy }: Manifest, person: string | null): string | null =>
  docs.length === 0 || (usedBy ?? person) === person ? person : USED_BY_NOBODY

/** The end of every import. Gives the new document's id. By then another than `person`, who began it, may be signed in. */
export async function addSections(
  givenTitle: string,
  kind: KnowledgeKind,
  bytes: number,
  sections: readonly KnowledgeSection[],
  person = currentPerson(),
): Promise<string> {
  await loadKnowledge()
  const id = newDocId()
  const title = givenTitle.trim() || 'Untitled'
  await importStep({ docId: id, title, phase: 'indexing' }, async () => {
    await yieldToEventLoop()
    const chunks = await inSlices(chunkSectionsSteps(sections))
    if (chunks.length === 0) throw new KnowledgeError('empty')
    await knowledgeFiles()
      .writePieces(chunkFile(id), chunksToJson(chunks))
      .catch(() => Promise.reject(new KnowledgeError('storage')))

    chunkLists.set(id, chunks)
    const doc = {
      id,
      title,
      kind,
      bytes,
      chunks: chunks.length,
      vectors: 0,
      dim: 0,
      addedAt: new Date().toISOString(),
    }
    await changeList((list) => ({
      ...list,
      docs: [doc, ...list.docs],
      usedBy: userWith(list, person),
    })).catch(async () => {
      await removeDoc(id)
      throw new KnowledgeError('storage')
    })
  })
  void embedPending()
  return id
}

export async function addNote(typed: string, title?: string | null): Promise<string> {
  const text = typed.trim()
  if (!text) throw new KnowledgeError('empty')
  return addSections(title?.trim() || noteTitle(text), 'note', text.length, [{ title: '', text }])
}

export async function addPickedFile(picked: PickedFile): Promise<string> {
  const person = currentPerson()
  // Loaded only now: the chat uses this module too, to save notes, and does not need the readers of books for that.
  const { extractSteps, kindOf } = await import('./extract')
  const kind = kindOf(picked.name, picked.mimeType)
  if (kind === 'pdf') throw new KnowledgeError('pdf')
  if (!kind) throw new KnowledgeError('unsupported')
  if ((picked.size ?? 0) > MAX_FILE_BYTES) throw new KnowledgeError('tooBig')
  const name = picked.name.replace(/\.[^.]*$/, '')
  const { title, sections, size } = await importStep(
    { docId: null, title: name, phase: 'reading' },
    async () => {
      const bytes = await readPicked(picked)
      if (bytes.length > MAX_FILE_BYTES) throw new KnowledgeError('tooBig')
      await yieldToEventLoop()
      return { ...(await inSlices(extractSteps(kind, bytes))), size: bytes.length }
    },
  )
  return addSections(title || name, kind, size, sections, person)
}
