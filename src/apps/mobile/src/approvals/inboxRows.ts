/*
 * Flattens the approvals state into one list of keyed rows: asks, gate requests, an optional
 * no-lane row, then queued verdicts. The groups pass through `section`, which puts a caption on
 * top and gives nothing for an empty group.
 */
import type { GateRequest } from '../data/gates'
import type { StringKey } from '../languages/strings'
import type { Ask } from './asks'
import type { Blade } from './useBlade'
import { askKey, gateKey, type QueuedVerdict } from './verdictQueue'

export type InboxRow = { key: string } & (
  | { kind: 'caption'; text: StringKey }
  | { kind: 'ask'; ask: Ask }
  | { kind: 'gate'; request: GateRequest; index: number }
  | { kind: 'noLane' }
  | { kind: 'queued'; entry: QueuedVerdict }
)

/**
 * The caption's text doubles as its row key, so a text may head just one section.
 */
const section = (text: StringKey, rows: InboxRow[]): InboxRow[] =>
  rows.length ? [{ kind: 'caption', key: text, text }, ...rows] : []

/** The approvals screen's list, top to bottom. */
export function inboxRows({ asks, gate, queued, noLane, nodeId, offline }: Blade): InboxRow[] {
  // Any listed gate request suppresses this row, whichever machine it came from.
  const lacksLane = noLane && nodeId !== null && !offline && gate.length === 0
  return [
    ...section(
      'ht.asks',
      asks.map((ask) => ({ kind: 'ask', key: askKey(ask.id), ask })),
    ),
    ...section(
      'ht.gate',
      gate.map((request, index) => ({ kind: 'gate', key: gateKey(request), request, index })),
    ),
    ...(lacksLane ? [{ kind: 'noLane', key: 'noLane' } as const] : []),
    ...section(
      'ht.queuedCap',
      queued.map((entry) => ({ kind: 'queued', key: `queued:${entry.key}`, entry })),
    ),
  ]
}
