import { askRecord } from '@corvane/core/approvals/asks'
import { openGate } from '@corvane/core/approvals/gates'
import {
  block,
  flag,
  list,
  maybe,
  number,
  oneOf,
  or,
  type Reader,
  record,
  rows,
  text,
} from '@corvane/core/read'
import { create } from 'zustand'
import type { GateRequest } from '../data/gates'
import { documents } from '../platform/storage/documents'
import { type StoredRecord, storedRecord } from '../platform/storage/storedRecord'
import { logFailure } from '../service/failure'
import { onOwnerChange, ownerKey } from '../session/ownerScope'
import { type ApprovalsSnapshot, enqueue, type FlushNotice, type QueuedVerdict } from './verdictQueue'

interface Kept {
  snapshot: ApprovalsSnapshot | null
  queue: readonly QueuedVerdict[]
}

interface ApprovalMemory extends Kept {
  /** Without one, the queue lasts until the app ends or the person leaves. */
  owner: string | null
  notice: FlushNotice | null
  setOwner(owner: string | null): void
  remember(snapshot: ApprovalsSnapshot): void
  push(entry: QueuedVerdict): void
  drop(keys: readonly string[]): void
  say(notice: FlushNotice | null): void
}

const EMPTY: Kept = { snapshot: null, queue: [] }

const machineOfGate = block({ nodeId: or(text, ''), machine: or(text, '') })
const gateRequest: Reader<GateRequest> = (value) => {
  const gate = openGate(value)
  return gate && { ...gate, ...machineOfGate(value) }
}

const kept = record({
  snapshot: or(record({ at: number, asks: list(askRecord), gate: list(gateRequest) }), null),
  // An entry that does not say what the person decided is never sent.
  queue: rows(
    record({
      key: text,
      kind: oneOf('ask', 'gate'),
      id: text,
      nodeId: maybe(text),
      lane: maybe(text),
      subject: or(text, ''),
      verdict: record({
        approved: flag,
        answer: maybe(text),
        choice: maybe(text),
        resolution: maybe(oneOf('done', 'delegated')),
        expectedDigest: maybe(text),
        changes: maybe(text),
        contract: maybe(text),
      }),
      at: or(number, 0),
      expiresAt: maybe(number),
    }),
  ),
})

type Change = (old: Kept) => Kept

interface OwnerFile {
  record: StoredRecord<Kept>
  /** The changes made before the file could be read; null once it has been. */
  early: Change[] | null
}

let file: OwnerFile | null = null

const report = (failure: unknown) => logFailure('approvals', failure)

// Always written whole, so that the next write makes up for one that failed.
const write = ({ record }: OwnerFile, value: Kept) => void record.update(() => value).catch(report)

async function read(from: OwnerFile): Promise<void> {
  const stored = await from.record.load()
  const { early } = from
  if (!early) return
  from.early = null
  const value = early.reduce((old, change) => change(old), stored)
  if (early.length) write(from, value)
  if (from === file) useApprovalMemory.setState(value)
}

function apply(change: Change): void {
  const { snapshot, queue } = useApprovalMemory.getState()
  const value = change({ snapshot, queue })
  if (file?.early) {
    file.early.push(change)
    read(file).catch(report)
  } else if (file) write(file, value)
  useApprovalMemory.setState(value)
}

function open(owner: string | null): void {
  useApprovalMemory.setState({ ...EMPTY, owner, notice: null })
  file = null
  if (owner === null) return
  const key = `corvane.approvals.${encodeURIComponent(owner)}.json`
  file = { record: storedRecord<Kept>({ store: documents, key, read: kept, empty: EMPTY }), early: [] }
  read(file).catch(report)
}

/** What the approvals need without a network: the last good view, and the verdicts that wait to go out. */
export const useApprovalMemory = create<ApprovalMemory>((set, get) => ({
  ...EMPTY,
  owner: null,
  notice: null,
  setOwner(owner) {
    if (owner !== get().owner) open(owner)
  },
  remember: (snapshot) => apply((old) => ({ ...old, snapshot })),
  push: (entry) => apply((old) => ({ ...old, queue: enqueue(old.queue, entry) })),
  drop: (keys) => apply((old) => ({ ...old, queue: old.queue.filter(({ key }) => !keys.includes(key)) })),
  say: (notice) => set({ notice }),
}))

// Also runs between two people without an e-mail, although the key is null for both.
onOwnerChange((owner) => open(ownerKey(owner)))
