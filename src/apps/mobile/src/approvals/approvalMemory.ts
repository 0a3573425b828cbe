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
import { inOneTab } from '../platform/inOneTab'
import { documents } from '../platform/storage/documents'
import { type ShownRecord, shownRecord } from '../platform/storage/shownRecord'
import { storedRecord } from '../platform/storage/storedRecord'
import { logFailure } from '../service/failure'
import { onOwnerChange, ownerKey } from '../session/ownerScope'
import {
  type Answered,
  type ApprovalsSnapshot,
  enqueue,
  type FlushNotice,
  type QueuedVerdict,
  stillLagging,
} from './verdictQueue'

interface Kept {
  snapshot: ApprovalsSnapshot | null
  queue: readonly QueuedVerdict[]
}

interface ApprovalMemory extends Kept {
  /** Null without an e-mail address: the queue is then not stored, and ends with the app or the session. */
  owner: string | null
  notice: FlushNotice | null
  /** What has been answered, and when. A list that lags behind may still hold it. */
  answered: readonly Answered[]
  /** The key of the queued verdict that is on its way and can no longer be taken back. */
  sending: string | null
  setOwner(owner: string | null): void
  /** Reads what another tab has queued, sent or cancelled since. */
  reload(): Promise<void>
  remember(snapshot: ApprovalsSnapshot): void
  /** Rejects when the device did not keep the verdict, which then goes out only if the app runs on until it can. */
  push(entry: QueuedVerdict): Promise<void>
  /** Resolves once the device has dropped them, or could not. */
  drop(keys: readonly string[]): Promise<void>
  /** Drops a verdict unless it is on its way. When another tab sends it, that is waited for. */
  cancel(key: string): void
  /** Keeps what has been answered from being shown until the lists have followed. */
  hide(verdict: Answered): void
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
      asked: maybe(text),
      tried: maybe(flag),
    }),
  ),
})

type Change = (old: Kept) => Kept

/** The owner's file; null without an owner. */
let file: ShownRecord<Kept> | null = null

const report = (failure: unknown) => logFailure('approvals', failure)

async function apply(change: Change): Promise<void> {
  if (file) return file.change(change)
  const { snapshot, queue } = useApprovalMemory.getState()
  useApprovalMemory.setState(change({ snapshot, queue }))
}

function open(owner: string | null): void {
  useApprovalMemory.setState({ ...EMPTY, owner, notice: null, answered: [], sending: null })
  file = null
  if (owner === null) return
  const key = `corvane.approvals.${encodeURIComponent(owner)}.json`
  const record = storedRecord<Kept>({ store: documents, key, read: kept, empty: EMPTY })
  const opened = shownRecord(record, (value) => {
    if (file === opened) useApprovalMemory.setState(value)
  })
  file = opened
  opened.load().catch(report)
}

/** What the approvals need without a network: the last good view, and the verdicts that wait to go out. */
export const useApprovalMemory = create<ApprovalMemory>((set, get) => ({
  ...EMPTY,
  owner: null,
  notice: null,
  answered: [],
  sending: null,
  setOwner(owner) {
    if (owner !== get().owner) open(owner)
  },
  reload: async () => file?.load(),
  remember: (snapshot) => void apply((old) => ({ ...old, snapshot })).catch(report),
  push: (entry) => apply((old) => ({ ...old, queue: enqueue(old.queue, entry) })),
  drop: (keys) =>
    apply((old) => ({ ...old, queue: old.queue.filter(({ key }) => !keys.includes(key)) })).catch(report),
  cancel(key) {
    if (key !== get().sending) void inOneTab(key, () => get().drop([key]))
  },
  hide({ key, subject, asked }) {
    const at = Date.now()
    set({ answered: [...stillLagging(get().answered, at), { key, subject, asked, at }] })
  },
  say: (notice) => set({ notice }),
}))

// Two people without an e-mail address have the same key, null: `setOwner` alone would take them for one.
onOwnerChange((owner) => open(ownerKey(owner)))
open(ownerKey())
