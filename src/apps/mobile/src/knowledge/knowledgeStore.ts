import { create } from 'zustand'
import { localRuntimeSupported } from '../models/localLLM'
import { inSlices } from '../platform/slices'
import { documents } from '../platform/storage/documents'
import { shownRecord } from '../platform/storage/shownRecord'
import { storedRecord } from '../platform/storage/storedRecord'
import { onOwnerChange } from '../session/ownerScope'
import { currentPerson } from '../session/person'
import { knowledgeFiles } from './files'
import {
  chunkFile,
  chunksFromJson,
  MANIFEST_FILE,
  type Manifest,
  readManifest,
  unpackVectorsSteps,
  vectorFile,
} from './formats'
import type { KnowledgeDoc, KnowledgeJob, KnowledgeProblem } from './records'
import type { KnowledgeChunk } from './text/chunks'

interface KnowledgeState {
  docs: KnowledgeDoc[]
  /** Whether the chat of the person who is signed in may take passages from the library. */
  useKnowledge: boolean
  /** The list has been read, or reading it has failed. */
  loaded: boolean
  job: KnowledgeJob | null
  /** The embedding model. */
  embed: { supported: boolean; installed: boolean; downloading: boolean; progress: number }
  /** The last problem of work that no caller waits for. */
  problem: KnowledgeProblem | null
}

export const useKnowledge = create<KnowledgeState>(() => ({
  loaded: false,
  docs: [],
  useKnowledge: true,
  job: null,
  embed: { supported: localRuntimeSupported(), installed: false, downloading: false, progress: 0 },
  problem: null,
}))

const { getState, setState } = useKnowledge

export const docById = (id: string): KnowledgeDoc | null =>
  getState().docs.find((doc) => doc.id === id) ?? null

export const changeEmbed = (change: Partial<KnowledgeState['embed']>): void =>
  setState(({ embed }) => ({ embed: { ...embed, ...change } }))

const jobs = new Map<symbol, KnowledgeJob>()

/** Shows the steps of one piece of work, and with null its end. An import goes before the embedding. */
export function jobReporter(): (job: KnowledgeJob | null) => void {
  const key = Symbol()
  return (job) => {
    if (job) jobs.set(key, job)
    else jobs.delete(key)
    const running = [...jobs.values()]
    setState({ job: running.findLast(({ phase }) => phase !== 'embedding') ?? running[0] ?? null })
  }
}

const EMPTY: Manifest = { useKnowledge: true, usedBy: null, docs: [] }

let hasReadList = false

const manifest = storedRecord<Manifest>({
  store: {
    async read(name) {
      const text = await knowledgeFiles().read(name)
      hasReadList = true
      return text
    },
    write: (name, text) => knowledgeFiles().write(name, text),
    remove: (name) => knowledgeFiles().remove(name),
    ...(documents.alone && { alone: documents.alone }),
  },
  key: MANIFEST_FILE,
  empty: EMPTY,
  read: readManifest,
  write: ({ useKnowledge, usedBy, docs }) => ({ v: 1, useKnowledge, docs, usedBy }),
})

let list = EMPTY

function show(next: Manifest): void {
  list = next
  const { docs, useKnowledge, usedBy } = next
  const before = getState().docs
  if (docs.length !== before.length || docs.some(({ id }, at) => id !== before[at]!.id)) dropIndex()
  // The books are the device's. Into the requests of another person they go only once that person says so.
  setState({ docs, useKnowledge: useKnowledge && (usedBy === null || usedBy === currentPerson()) })
}

const shown = shownRecord(manifest, show)

/** Shows a change of the list at once, and ends once it is kept. What could not be kept goes with the next change. */
export const { change: changeList } = shown

export const changeDoc = (id: string, change: Partial<KnowledgeDoc>): Promise<void> =>
  changeList((old) => ({
    ...old,
    docs: old.docs.map((doc) => (doc.id === id ? { ...doc, ...change } : doc)),
  }))

async function readList(): Promise<void> {
  await shown.load().catch(shown.load).catch(ignoreFailure)
  setState({ loaded: true, ...((!hasReadList || manifest.isDamaged()) && { problem: 'storage' }) })
  followPerson()
}

let reading: Promise<void> | null = null

export function loadList(): Promise<void> {
  reading ??= readList()
  return reading
}

/** A library that does not say whose it is belongs to the first person who is seen with it. */
function followPerson(): void {
  const person = currentPerson()
  if (hasReadList && person && list.usedBy === null && list.docs.length > 0)
    changeList((old) => ({ ...old, usedBy: old.usedBy ?? person })).catch(ignoreFailure)
  else show(list)
}

onOwnerChange(followPerson)

/** For a step whose failure loses nothing: the list is written again with the next change. */
export const ignoreFailure = (): void => {}

export function setUseKnowledge(on: boolean): void {
  const person = currentPerson()
  changeList((old) => ({ ...old, useKnowledge: on, usedBy: person ?? old.usedBy })).catch(ignoreFailure)
}

export const clearKnowledgeProblem = (): void => setState({ problem: null })

let indexVersion = 0

/** An index is good only for the version at which its build began. */
export const currentIndexVersion = (): number => indexVersion
export const dropIndex = (): void => void indexVersion++

export const chunkLists = new Map<string, KnowledgeChunk[]>()

/** A missing or damaged file counts as an empty list; one that cannot be read rejects, and is tried again. */
export async function chunksOf(id: string): Promise<KnowledgeChunk[]> {
  const known = chunkLists.get(id)
  if (known) return known
  const chunks = await inSlices(chunksFromJson((await knowledgeFiles().read(chunkFile(id))) ?? ''))
  if (docById(id)) chunkLists.set(id, chunks)
  return chunks
}

export async function vectorsOf(doc: KnowledgeDoc): Promise<Float32Array[]> {
  const bytes = doc.vectors > 0 ? await knowledgeFiles().readBytes(vectorFile(doc.id)) : null
  return bytes ? inSlices(unpackVectorsSteps(bytes, doc)) : []
}

/** Never fails. */
export async function removeDoc(id: string): Promise<void> {
  chunkLists.delete(id)
  const unlist = () =>
    changeList((old) => ({ ...old, docs: old.docs.filter((doc) => doc.id !== id) })).catch(ignoreFailure)
  await unlist()
  for (const name of [chunkFile(id), vectorFile(id)]) await knowledgeFiles().remove(name).catch(ignoreFailure)
  // On a full phone only the deletion has made room for the shorter list.
  await unlist()
}
