import { create } from 'zustand'
import { localRuntimeSupported } from '../models/localLLM'
import { inSlices } from '../platform/slices'
import { storedRecord } from '../platform/storage/storedRecord'
import { knowledgeFiles } from './files'
import {
  chunkFile,
  chunksFromJson,
  MANIFEST_FILE,
  type Manifest,
  readManifest,
  unpackVectors,
  vectorFile,
} from './formats'
import type { KnowledgeDoc, KnowledgeJob, KnowledgeProblem } from './records'
import type { KnowledgeChunk } from './text/chunks'

interface KnowledgeState extends Manifest {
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

export const changeDoc = (id: string, change: Partial<KnowledgeDoc>): void =>
  setState(({ docs }) => ({ docs: docs.map((doc) => (doc.id === id ? { ...doc, ...change } : doc)) }))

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

const manifest = storedRecord<Manifest>({
  store: {
    read: (name) => knowledgeFiles().read(name),
    write: (name, text) => knowledgeFiles().write(name, text),
    remove: (name) => knowledgeFiles().remove(name),
  },
  key: MANIFEST_FILE,
  empty: { useKnowledge: true, docs: [] },
  read: readManifest,
  write: ({ useKnowledge, docs }) => ({ v: 1, useKnowledge, docs }),
})

let hasReadList = false
let switchChosen: boolean | null = null

/** Until the stored list has been read, nothing is written over it. */
export const isListRead = (): boolean => hasReadList

function adoptList(stored: Manifest): void {
  hasReadList = true
  dropIndex()
  setState(({ docs }) => ({
    docs: [...docs, ...stored.docs],
    useKnowledge: switchChosen ?? stored.useKnowledge,
  }))
}

async function readList(): Promise<void> {
  const stored = await manifest
    .load()
    .catch(() => manifest.load())
    .catch(() => null)
  if (stored) adoptList(stored)
  setState({ loaded: true, ...((!stored || manifest.isDamaged()) && { problem: 'storage' }) })
}

let reading: Promise<void> | null = null

export function loadList(): Promise<void> {
  reading ??= readList()
  return reading
}

/** Writes the list as it is now. What could not be read at the start is read first, and joins it. */
export async function saveList(): Promise<void> {
  await loadList()
  await manifest.update((stored) => {
    if (!hasReadList) adoptList(stored)
    const { useKnowledge, docs } = getState()
    return { useKnowledge, docs }
  })
}

/** For a step whose failure loses nothing: the list is written again with the next change. */
export const ignoreFailure = (): void => {}

export function setUseKnowledge(on: boolean): void {
  switchChosen = on
  setState({ useKnowledge: on })
  saveList().catch(ignoreFailure)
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
  return bytes ? unpackVectors(bytes, doc) : []
}

/** Never fails. */
export async function removeDoc(id: string): Promise<void> {
  setState(({ docs }) => ({ docs: docs.filter((doc) => doc.id !== id) }))
  chunkLists.delete(id)
  dropIndex()
  await saveList().catch(ignoreFailure)
  for (const name of [chunkFile(id), vectorFile(id)]) await knowledgeFiles().remove(name).catch(ignoreFailure)
}
