import { isTrue, mapped, maybe, number, or, type Read, record, rows, text } from '../../read'

// A runner watches for work that exists only on its disk, and saves it to a "wip/" branch of the copy's remote.

const words = or(text, '')
const count = or(number, 0)

export const unpushedCopy = record(
  {
    path: text,
    branch: words,
    /** Empty before the first commit. */
    head: words,
    detached: isTrue,
    /** Commits not pushed. */
    ahead: count,
    /** Files not committed. */
    dirty: count,
    behind: count,
    upstream: words,
    /** Changed files that match the upstream already, and are not counted. */
    sameAsUpstream: count,
    /** The runner can save this copy to its remote. */
    protected: isTrue,
    remote: words,
    wipRef: words,
    /** When the saved copy was made. */
    wipAt: maybe(text),
    /** Every change is in the saved copy. */
    covered: isTrue,
    /** Changes newer than the saved copy. */
    uncovered: maybe(number),
    /** Why the runner failed to save it. */
    reason: words,
    level: words,
    /** Of the oldest change at risk. */
    ageMinutes: count,
    sinceMinutes: maybe(number),
  },
  { keepRest: true },
)
export type UnpushedCopy = Read<typeof unpushedCopy>

export const unpushedReport = mapped(
  record({
    at: words,
    everyMinutes: count,
    copies: rows(unpushedCopy),
    worst: or(text, 'ok'),
    atRisk: count,
    unprotected: count,
  }),
  (sent) => ({ enabled: true, reason: '', ...sent }),
)
export type UnpushedReport = Read<typeof unpushedReport>

export const unpushedOff = (reason: string): UnpushedReport => ({
  enabled: false,
  reason,
  at: '',
  everyMinutes: 0,
  copies: [],
  worst: 'ok',
  atRisk: 0,
  unprotected: 0,
})

export const NO_REMOTE = /no remote|нет удал[её]нного репозитория/i
const SAID_AFTER_MINUTES = 60

export const atRisk = (copy: UnpushedCopy): boolean => copy.ahead > 0 || copy.dirty > 0

export const hasNoRemote = (copy: UnpushedCopy): boolean => !copy.remote || NO_REMOTE.test(copy.reason)

export const isLocalOnly = (copy: UnpushedCopy): boolean => !copy.protected && hasNoRemote(copy)

export const isFullySaved = (copy: UnpushedCopy): boolean => copy.protected && copy.covered

export const isDetached = (copy: UnpushedCopy): boolean => copy.detached || Boolean(!copy.branch && copy.head)

const isSaved = (copy: UnpushedCopy) =>
  copy.covered || (Boolean(copy.wipAt) && copy.uncovered !== undefined && copy.level === 'ok')

const waited = (copy: UnpushedCopy) => copy.sinceMinutes ?? 0

/** Safe in its backup, but unpushed for long enough to be mentioned. */
export const calmButSaid = (copy: UnpushedCopy): boolean =>
  atRisk(copy) && copy.protected && isSaved(copy) && waited(copy) >= SAID_AFTER_MINUTES

export const needsAttention = (copy?: UnpushedCopy | null): boolean =>
  copy != null && (copy.level !== 'ok' || !copy.protected)

const copiesOf = (report?: UnpushedReport | null) => (report?.enabled ? report.copies : [])

/** Of the copies at risk: one that cannot be saved before any that can, then the oldest. */
export function worstCopy(report?: UnpushedReport | null): UnpushedCopy | null {
  const byDanger = (a: UnpushedCopy, b: UnpushedCopy) =>
    Number(a.protected) - Number(b.protected) || b.ageMinutes - a.ageMinutes
  return copiesOf(report).filter(atRisk).sort(byDanger)[0] ?? null
}

/** The one copy that a status strip shows. */
export function stripCopy(report?: UnpushedReport | null): UnpushedCopy | null {
  const worst = worstCopy(report)
  if (needsAttention(worst)) return worst
  const calm = copiesOf(report).filter(calmButSaid)
  return calm.sort((a, b) => waited(b) - waited(a))[0] ?? null
}
