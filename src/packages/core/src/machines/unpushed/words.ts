/*
 * Turns the facts of one unpushed copy into the words and the tone shown for it: a line with a
 * long title, a chip with its action, and a confirmation after a save. The functions are pure and
 * take the copy as the runner reported it. The predicates from the copies module decide which case
 * applies, and line and chip share `isCalm` and `isLocalOnly` so that they agree with each other.
 * The cases overlap, so the order of the checks in each function matters.
 */
import { plural } from '../../text/wording'
import { calmButSaid, isDetached, isFullySaved, isLocalOnly, NO_REMOTE, type UnpushedCopy } from './copies'

/** Branches that change only through a pull request. */
export const PROTECTED_BRANCHES: readonly string[] = [
  'main',
  'master',
  'dev',
  'staging',
  'production',
  'prod',
]

export interface UnpushedLineWords {
  project: string
  label: string
  what: string
  state: string
  title: string
  tone: 'calm' | 'yellow' | 'red'
  localOnly: boolean
}

export interface UnpushedChip {
  sentence: string
  action: string
  actionTitle: string
}

const changesAre = (count: number) => `${plural(count, 'change')} ${count === 1 ? 'is' : 'are'}`
/**
 * Zero and the empty string both drop out, which lets callers write `count && words` and have no
 * stray separator.
 */
const joined = (separator: string, ...pieces: (string | 0)[]) => pieces.filter(Boolean).join(separator)
/**
 * Calm means either that a protected copy covers every change, or that it is saved well enough and
 * has waited an hour or more.
 */
const isCalm = (copy: UnpushedCopy) => isFullySaved(copy) || calmButSaid(copy)

/**
 * A reason about a missing remote is replaced by a plain sentence; others are only trimmed, so '
 * denied ' becomes 'denied' and an empty one stays empty.
 */
export function reasonWords(reason = ''): string {
  return NO_REMOTE.test(reason)
    ? 'this copy has no remote repository, so there is nowhere to push it'
    : reason.trim()
}

/**
 * Parts are cut, never rounded up: 61 gives '1h 1m', 60 gives '1h'. Days begin at 48 hours and
 * drop the rest, so 2879 is still '47h 59m' and 2880 is '2 days'.
 */
export function ageWords(minutes: number): string {
  if (minutes < 1) return 'under a minute'
  const hours = Math.floor(minutes / 60)
  const rest = Math.floor(minutes % 60)
  return hours >= 48
    ? `${Math.floor(hours / 24)} days`
    : joined(' ', hours && `${hours}h`, rest && `${rest}m`)
}

/**
 * Splits on both kinds of slash, since the path comes from the runner's system and not from this
 * one. Empty pieces are dropped, so a trailing slash does no harm; a path with no pieces left is
 * returned as it is.
 */
export const projectFolder = (path: string): string => path.split(/[/\\]/).filter(Boolean).pop() ?? path

/** The clock time of the saved copy; empty when there is none. */
function savedTime({ wipAt = '' }: UnpushedCopy): string {
  // A missing time becomes the empty string and so an invalid date, which takes the same way out
  // as unreadable text. Without the check the words 'Invalid Date' would be shown.
  const at = new Date(wipAt)
  return Number.isNaN(at.getTime()) ? '' : at.toLocaleTimeString([], { hour: '2-digit', minute: '2-digit' })
}

function stateOf(copy: UnpushedCopy): string {
  const age = ageWords(copy.ageMinutes)
  // The fully saved case comes first because it may lack a readable time, and then says 'saved in
  // wip'.
  if (isFullySaved(copy)) return `saved ${savedTime(copy) || 'in wip'}`
  if (!copy.wipAt || !copy.protected) return `no copy for ${age}`
  // An `uncovered` of 0 is a known count and is shown as such; only a missing one falls back to
  // the age.
  return copy.uncovered === undefined ? `for ${age}` : `${copy.uncovered} not in the ${savedTime(copy)} copy`
}

function explanationOf(copy: UnpushedCopy): string {
  // Tested before the failed save, because a local copy is unprotected too and would otherwise be
  // reported as a failure.
  if (isLocalOnly(copy))
    return 'It has no remote, so a push cannot protect it: connect GitHub or keep it local'
  if (!copy.protected) {
    const why = reasonWords(copy.reason)
    return `The runner could not save it to the remote${why && ` (${why})`}`
  }
  const place = `${copy.remote}/${copy.wipRef} (${savedTime(copy)})`
  if (copy.covered)
    return `Every change is saved in ${place}, so nothing lives only on this disk; the branch itself still holds none of it`
  if (!copy.wipAt) return 'The runner saves it to a wip/ branch within 15 minutes'
  // Both an unknown count and 0 leave this part out, so the sentence ends after the place.
  const newer = copy.uncovered
    ? `, but ${changesAre(copy.uncovered)} newer than it, the oldest ${ageWords(copy.ageMinutes)} ago`
    : ''
  return `A copy is saved in ${place}${newer}`
}

/**
 * The local case has to come before the last line: such a copy is unprotected, which there means
 * red. For a protected copy that is not calm the runner's level decides between red and yellow.
 */
function toneOf(copy: UnpushedCopy): UnpushedLineWords['tone'] {
  if (isCalm(copy)) return 'calm'
  if (isLocalOnly(copy)) return 'yellow'
  return copy.level === 'red' || !copy.protected ? 'red' : 'yellow'
}

export function unpushedLine(copy: UnpushedCopy, project?: string): UnpushedLineWords {
  const { ahead, dirty, behind, sameAsUpstream, upstream, head, path } = copy
  const branch = copy.branch || (head ? `detached ${head.slice(0, 7)}` : 'no commit yet')
  const what =
    joined(
      ', ',
      ahead && `${plural(ahead, 'commit')} not pushed`,
      dirty && `${plural(dirty, 'file')} not committed`,
    ) || 'work not pushed'
  const state = stateOf(copy)
  return {
    project: project || projectFolder(path),
    label: joined(' · ', what, state, branch, behind && `${behind} behind`),
    what,
    state,
    title: joined(
      ' ',
      `${what}. ${explanationOf(copy)}.`,
      sameAsUpstream &&
        `${plural(sameAsUpstream, 'more changed file')} already match ${upstream || 'the upstream branch'} and are not counted.`,
      behind &&
        `The branch is ${plural(behind, 'commit')} behind ${upstream || 'its upstream'}: not a risk, pull when convenient.`,
      `Folder: ${path}`,
    ),
    tone: toneOf(copy),
    localOnly: isLocalOnly(copy),
  }
}

function chipSentence(copy: UnpushedCopy): string {
  const total = copy.ahead + copy.dirty
  // Counts the changes newer than the saved copy, but only when a protected copy exists. With 3
  // changes in all and 1 uncovered the sentence says '1 change is'; with 0 or no saved copy it
  // speaks of all 3.
  const unsaved = copy.protected && copy.wipAt ? (copy.uncovered ?? 0) : 0
  const onlyHere = `${changesAre(unsaved > 0 ? unsaved : total)} only on this computer`
  // Returns before the branch remark is added, so a folder without a remote is not also told that
  // it is off a branch.
  if (isLocalOnly(copy)) return `${onlyHere}, and this folder is not linked to GitHub`
  const offBranch = isDetached(copy) ? ', and this folder is not on a branch' : ''
  if (isCalm(copy)) return `${changesAre(total)} backed up in the cloud as a draft${offBranch}`
  return `${onlyHere}${copy.protected ? '' : ', and the cloud backup failed'}${offBranch}`
}

const pullRequestOnly = (branch: string) => `The ${branch} branch itself changes only through a pull request.`

/**
 * Detachment is checked first, since a copy can be flagged as detached and still carry a branch
 * name. Only an ordinary branch is promised that its commits are sent; the names in
 * `PROTECTED_BRANCHES` must match exactly.
 */
function actionTitle(copy: UnpushedCopy): string {
  const backUp = 'Back up these changes to the cloud now'
  if (isDetached(copy)) return `${backUp}. This folder is not on a branch, so only the backup is saved.`
  if (PROTECTED_BRANCHES.includes(copy.branch)) return `${backUp}. ${pullRequestOnly(copy.branch)}`
  return `${backUp} and send the commits of ${copy.branch || 'this branch'} to GitHub.`
}

export const unpushedChipWords = (copy: UnpushedCopy): UnpushedChip => ({
  sentence: chipSentence(copy),
  action: isLocalOnly(copy) ? 'Connect GitHub' : 'Save to cloud',
  actionTitle: actionTitle(copy),
})

/** The confirmation after a save. */
export function unpushedSavedWords(copy: UnpushedCopy): string {
  const saved = 'Saved to the cloud.'
  if (isDetached(copy)) return `${saved} This folder is not on a branch, so only the backup was saved.`
  return PROTECTED_BRANCHES.includes(copy.branch) ? `${saved} ${pullRequestOnly(copy.branch)}` : saved
}
