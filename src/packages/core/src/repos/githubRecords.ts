/*
 * Turns loosely typed GitHub records into records with dependable fields, and words and ranks
 * notifications. The mappers are built from a few shared readers, and each exported record type is
 * derived from its mapper, so a field changed in a mapper changes the type with it.
 */
import { asSent, block, isTrue, maybe, number, oneOf, or, type Read, rows, text } from '../read'

const words = or(text, '')
const count = or(number, 0)
/**
 * For values passed on unchecked: a missing one leaves no property behind, so `mapHubPull({})` has
 * no `checks` at all.
 */
const kept = maybe(asSent<unknown>)

export const mapHubPull = block({
  number: maybe(number),
  title: words,
  state: or(text, 'open'),
  draft: isTrue,
  url: words,
  /** The branch that is to be merged. */
  head: words,
  base: words,
  author: words,
  updatedAt: words,
  checks: kept,
  headSha: kept,
  reviewState: or(text, 'none'),
  mergeable: or(text, 'unknown'),
  comments: count,
  headRepo: kept,
  reviewRequested: isTrue,
})
export type HubPull = Read<typeof mapHubPull>

export const mapIssue = block({
  number: maybe(number),
  title: words,
  state: or(text, 'open'),
  url: words,
  author: words,
  updatedAt: words,
  labels: rows(asSent),
  assignees: rows(asSent),
  comments: count,
  body: kept,
})
export type HubIssue = Read<typeof mapIssue>

const outcome = { name: words, status: words, conclusion: words }

/** One run of a workflow. */
export const mapHubRun = block({
  id: maybe(number),
  number: count,
  ...outcome,
  branch: words,
  sha: words,
  event: words,
  actor: words,
  title: words,
  url: words,
  startedAt: words,
  updatedAt: words,
})
export type HubRun = Read<typeof mapHubRun>

const timedOutcome = { ...outcome, startedAt: words, completedAt: words, url: words }

export const mapHubJob = block({
  id: maybe(number),
  ...timedOutcome,
  steps: rows(block({ number: count, ...outcome })),
})
export type HubJob = Read<typeof mapHubJob>

/**
 * `kind` must match exactly: `Status` with a capital falls back to `check`, and `hasLog: 'yes'`
 * reads as false.
 */
export const mapHubCheck = block({
  id: count,
  kind: or(oneOf('status', 'check'), 'check'),
  ...timedOutcome,
  app: words,
  summary: words,
  hasLog: isTrue,
})
export type HubCheck = Read<typeof mapHubCheck>

export interface HubNotification {
  reason?: string
  kind?: string
  title?: string
}

/**
 * A `Map` has no inherited keys to trip over, so the reason `constructor` finds no label and is
 * shown as it stands.
 */
const LABELS = new Map([
  ['review_requested', 'Review requested'],
  ['mention', 'You were mentioned'],
  ['assign', 'Assigned to you'],
  ['comment', 'New comment'],
  ['author', 'Activity on your thread'],
  ['state_change', 'State changed'],
  ['team_mention', 'Your team was mentioned'],
])

export function notificationLabel({ reason = '', kind }: HubNotification): string {
  if (reason === 'ci_activity') return kind === 'CheckSuite' ? 'Checks finished' : 'CI activity'
  return LABELS.get(reason) ?? reason.replaceAll('_', ' ')
}

/**
 * CI activity warns only when its title tells of a failure, in any letter case: `Build Failed`
 * gives `warning`, `Passed` gives `info`.
 */
export function notificationLevel({ reason = '', title = '' }: HubNotification): 'warning' | 'info' {
  const hasFailed = reason === 'ci_activity' && /fail|cancel|error/i.test(title)
  return hasFailed || ['review_requested', 'mention', 'assign'].includes(reason) ? 'warning' : 'info'
}
