import { create } from 'zustand'
import { localRuntimeSupported } from '../models/localLLM'
import { inSlices } from '../platform/slices'
import { storedRecord } from '../platform/storage/storedRecord'
import { onOwnerChange } from '../session/ownerScope'
import { storedPerson } from '../session/storedPerson'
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

const manifest = storedRecord<Manifest>({
  store: {
    read: (name) => knowledgeFiles().read(name),
    write: (name, text) => knowledgeFiles().write(name, text),
    remove: (name) => knowledgeFiles().remove(name),
  },
  key: MANIFEST_FILE,
  empty: EMPTY,
  read: readManifest,
  write: ({ useKnowledge, usedBy, docs }) => ({ v: 1, useKnowledge, docs, usedBy }),
})

/** May be applied again to its own result, and must then change nothing. */
type ListChange = (list: Manifest) => Manifest

const applied = (changes: readonly ListChange[], list: Manifest) =>
  changes.reduce((before, change) => change(before), list)

/** The stored switch, and the person for whom it counts. */
let choice: Omit<Manifest, 'docs'> = EMPTY
/** What the next write adds to the stored list, which another tab may have changed meanwhile. */
let unsaved: ListChange[] = []
let hasReadList = false

/** Until the stored list has been read, nothing is written over it. */
export const isListRead = (): boolean => hasReadList

function show({ docs, ...its }: Manifest): void {
  choice = its
  const before = getState().docs
  if (docs.length !== before.length || docs.some(({ id }, at) => id !== before[at]!.id)) dropIndex()
  // The books are the device's. Into the requests of another person they go only once that person says so.
  const isTheirs = its.usedBy === null || its.usedBy === storedPerson()
  setState({ docs, useKnowledge: its.useKnowledge && isTheirs })
}

/** Shows the change at once; `saveList` keeps it. */
export function changeList(change: ListChange): void {
  unsaved = [...unsaved, change]
  show(change({ ...choice, docs: getState().docs }))
}

export const changeDoc = (id: string, change: Partial<KnowledgeDoc>): void =>
  changeList((list) => ({
    ...list,
    docs: list.docs.map((doc) => (doc.id === id ? { ...doc, ...change } : doc)),
  }))

function adoptList(stored: Manifest): void {
  hasReadList = true
  show(applied(unsaved, stored))
}

async function readList(): Promise<void> {
  const stored = await manifest
    .load()
    .catch(() => manifest.load())
    .catch(() => null)
  if (stored) adoptList(stored)
  setState({ loaded: true, ...((!stored || manifest.isDamaged()) && { problem: 'storage' }) })
  followPerson()
}

let reading: Promise<void> | null = null

export function loadList(): Promise<void> {
  reading ??= readList()
  return reading
}

/** Adds the changes to the stored list. What could not be read at the start is read first, and joins them. */
export async function saveList(): Promise<void> {
  await loadList()
  const saving = unsaved
  const stored = await manifest.update((list) => applied(saving, list))
  unsaved = unsaved.filter((change) => !saving.includes(change))
  adoptList(stored)
}

/** A library that does not say whose it is belongs to the first person who is seen with it. */
function followPerson(): void {
  const person = storedPerson()
  if (hasReadList && person && choice.usedBy === null && getState().docs.length > 0) {
    changeList((list) => ({ ...list, usedBy: list.usedBy ?? person }))
    saveList().catch(ignoreFailure)
  } else show({ ...choice, docs: getState().docs })
}

onOwnerChange(followPerson)

/** For a step whose failure loses nothing: the list is written again with the next change. */
export const ignoreFailure = (): void => {}

export function setUseKnowledge(on: boolean): void {
  const person = storedPerson()
  changeList((list) => ({ ...list, useKnowledge: on, usedBy: person ?? list.usedBy }))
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
  return bytes ? inSlices(unpackVectorsSteps(bytes, doc)) : []
}

/** Never fails. */
export async function removeDoc(id: string): Promise<void> {
  changeList((list) => ({ ...list, docs: list.docs.filter((doc) => doc.id !== id) }))
  chunkLists.delete(id)
  await saveList().catch(ignoreFailure)
  for (const name of [chunkFile(id), vectorFile(id)]) await knowledgeFiles().remove(name).catch(ignoreFailure)
}
